#pragma once

#include <QMenu>

namespace shell {

class TfrmMarketMain;

/// The menu of the main window, which also has the commands of the program's parts.
class TMainMenu : public QMenu {
    Q_OBJECT
public:
    explicit TMainMenu(TfrmMarketMain& mainForm);

    /// The separator below the commands of the program's parts.
    QAction* GetPartsEnd() const { return partsEnd_; }

private:
    void AddCommand(const QString& text, const QKeySequence& keys, std::function<void()> command);
    void FillClosedDesktops(QMenu* menu);
    void FillStyles(QMenu* menu);
    void EditPage();
    void EditProxy();

    TfrmMarketMain& mainForm_;
    QAction* partsEnd_;
};

}  // namespace shell
