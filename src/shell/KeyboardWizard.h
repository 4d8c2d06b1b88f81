#pragma once

#include <QPointer>
#include <QWidget>

#include "shell/CodeSearch.h"

class QLabel;
class QLineEdit;
class QTreeWidget;

namespace shell {

/// The list that opens when the user types anywhere in the main window: codes and pages that match.
class TKeyboardWizard : public QWidget {
    Q_OBJECT
public:
    TKeyboardWizard(TCodeSearch& search, QWidget* mainForm);

    /// Opens the list in the lower right corner of the main window, with the text typed so far.
    void Open(const QString& text, const QStringList& pages);

Q_SIGNALS:
    void CodeChosen(const datacenter::TQuoteCode& code);
    void PageChosen(const QString& page);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void ShowMatches(const QString& text);
    void Choose();
    void Close();

    TCodeSearch& search_;
    QLineEdit* edit_;
    QLabel* nothing_;
    QTreeWidget* list_;
    std::vector<TSearchHit> hits_;
    QPointer<QWidget> focusBefore_;
};

}  // namespace shell
