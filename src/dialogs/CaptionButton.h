#pragma once

#include <QAbstractButton>

namespace dialogs {

/// A flat button of a caption bar, its sign drawn for the pixel ratio at hand.
class TCaptionButton : public QAbstractButton {
    Q_OBJECT
public:
    enum class TSign { Minimise, Maximise, Restore, Close };

    explicit TCaptionButton(TSign sign, QWidget* parent = nullptr);
    void SetSign(TSign sign);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    TSign sign_;
};

}  // namespace dialogs
