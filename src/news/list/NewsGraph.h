#pragma once

#include "news/list/NewsSource.h"
#include "pages/PageInterfaces.h"

class QButtonGroup;
class QLabel;
class QLineEdit;
class QPushButton;
class QStackedWidget;

namespace news {

class TNewsTable;

/// The desktop page that lists news titles: categories, pages of fifty, a search for words. A double click
/// opens the item.
class TNewsGraph_new : public QWidget, public pages::TPageComponent, public pages::INotification {
    Q_OBJECT
public:
    TNewsGraph_new(datacenter::TMarketServices& services, QWidget* parent = nullptr);

    /// The newest titles of what was last asked for; at first, all news.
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
    void TurnPage(EStep step);
    void QueryKeyword();
    enum class ELoad { Told, Quiet };
    void Request(const TNewsWish& wish, ELoad load = ELoad::Told);
    /// Whether the list that is wanted is the one in view.
    bool IsShownList() const;
    void ClearTitles();
    void TakeFailure(const QString& reason);
    void TakeTitles(const TNewsWish& wish, const TNewsTitles& titles);
    void ApplyNewsColors(const QString& path, bool keep);
    void ShowForMode();
    int PageCount() const { return total_ / TitlesPerPage + 1; }

    TNewsSource source_;
    TNewsWish wish_;   // asked for last
    TNewsWish shown_;  // of the rows on the screen
    int total_ = -1;   // none yet
    datacenter::TQuoteCode code_;
    bool isForCode_ = false;  // the reload that comes next: another code has no other news
    bool wasAway_ = false;
    bool miniMode_ = false;
    bool httpMode_ = true;
    QString miniType_;

    QButtonGroup *categories_, *parts_;
    QStackedWidget* partColumn_;
    QList<QWidget*> search_;  // label, edit and button
    QLabel* lbPage;
    QLabel* failure_;  // above rows that stay
    QLineEdit* FedtKey;
    QPushButton* TitleMini;
    TNewsTable* table_;
};

}  // namespace news
