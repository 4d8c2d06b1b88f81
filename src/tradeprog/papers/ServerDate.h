#pragma once

#include <QTimer>

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::papers {

/// The exchange's date in the caption of the main window. On a new day contracts and lists are asked for
/// anew.
class TServerDate : public QObject {
public:
    explicit TServerDate(TMainForm& form);

private:
    void Look();
    void Ask();
    void Take(int served);

    TMainForm& form_;
    QTimer look_;
    int today_, served_ = 0;
};

}  // namespace tradeprog::papers
