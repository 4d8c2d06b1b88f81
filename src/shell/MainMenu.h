#pragma once

#include <QMenu>

namespace shell {

class TfrmMarketMain;

/// The commands of the main window. Only those whose parts exist are listed.
class TMainMenu : public QMenu {
    Q_OBJECT
public:
    explicit TMainMenu(TfrmMarketMain& mainForm);

    /// The commands of the program's parts stand in front of it.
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
