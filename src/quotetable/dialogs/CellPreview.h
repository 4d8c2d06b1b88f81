#pragma once

#include <QAbstractButton>

#include "controls/grid/GridDisplayOptions.h"

namespace quotetable {

/// A button with a sample cell, drawn as by a grid with these options. A click on it lets the user choose the
/// font.
class TCellPreview : public QAbstractButton {
    Q_OBJECT

public:
    enum TKind { Title, Price };

    explicit TCellPreview(TKind kind, QWidget* parent = nullptr);

    void SetOptions(const controls::TGridDisplayOptions& options);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    TKind kind_;
    controls::TGridDisplayOptions options_;
};

}  // namespace quotetable
