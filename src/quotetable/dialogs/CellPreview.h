#pragma once

#include <QAbstractButton>

#include "controls/grid/GridDisplayOptions.h"

namespace quotetable {

/// A sample cell as a grid with these options draws it; a click on it is for choosing its font.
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
