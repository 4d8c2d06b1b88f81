#pragma once

#include <QAbstractButton>

namespace dialogs {

/// A flat button in the caption bar of a window.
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
