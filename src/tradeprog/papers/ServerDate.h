#pragma once

#include <QTimer>

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::papers {

/// Shows the exchange's date in the title of the main window. On a new day, contracts and lists are loaded
/// again.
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
