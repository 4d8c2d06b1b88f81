#pragma once

#include <algorithm>

#include "news/list/NewsSource.h"
#include "pages/PageInterfaces.h"

class QButtonGroup;
class QLabel;
class QLineEdit;
class QPushButton;
class QStackedWidget;

namespace news {

class TNewsTable;

/// The desktop page that lists news titles, fifty at a time, by category or for a keyword. A double click
/// opens the item.
class TNewsGraph_new : public QWidget, public pages::TPageComponent, public pages::INotification {
    Q_OBJECT
public:
    TNewsGraph_new(datacenter::TMarketServices& services, QWidget* parent = nullptr);

    /// Loads the newest titles of the category or keyword chosen last; at first, of all news.
    void Reload() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    void LoadSettings(QDomElement node) override;
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;

protected:
    void hideEvent(QHideEvent* event) override;

private:
    enum EStep { First, Previous, Next, Last };

    QWidget* BuildCategoryBar();
    QWidget* BuildPageBar();
    QWidget* BuildPartColumn();
    void ChooseCategory(int category);
    /// Shows the buttons for the parts of a category, if it has any.
    void ShowParts(int category);
    void TurnPage(EStep step);
    /// Whether titles are shown in traditional characters.
    bool IsTraditional();
    void QueryKeyword();
    enum class ELoad { Told, Quiet };  // `Told` shows a message until the answer comes
    void Request(const TNewsWish& wish, ELoad load = ELoad::Told);
    /// Whether the rows on the screen belong to the category and keyword of `wish_`.
    bool IsShownList() const;
    void ClearTitles();
    void TakeFailure(const QString& reason);
    void TakeTitles(const TNewsWish& wish, const TNewsTitles& titles);
    void ApplyNewsColors(const QString& path, bool keep);
    void ShowForMode();
    int PageCount() const { return std::max(1, (total_ + TitlesPerPage - 1) / TitlesPerPage); }

    TNewsSource source_;
    TNewsWish wish_;   // the latest request
    TNewsWish shown_;  // the request whose answer is on the screen
    int total_ = -1;   // -1: no answer yet
    datacenter::TQuoteCode code_;
    bool isForCode_ = false;  // the next `Reload` is for another code, which has the same news
    bool wasAway_ = false;    // the page was hidden, so its titles may be old
    bool miniMode_ = false;   // a small page with one kind of news only, and a title that the user can change
    bool httpMode_ = true;    // false: only news of the user's own server
    QString miniType_;        // the kind of news in mini mode, as the news list service names it

    QButtonGroup *categories_, *parts_;
    QStackedWidget* partColumn_;
    QList<QWidget*> search_;  // label, edit and button
    QLabel* lbPage;
    QLabel* failure_;  // message above the old rows when a request has failed
    QLineEdit* FedtKey;
    QPushButton* TitleMini;
    TNewsTable* table_;
};

}  // namespace news
