#pragma once

#include "news/web/F10Server.h"
#include "news/web/Retry.h"
#include "pages/PageInterfaces.h"
#include "platform/Background.h"

class QButtonGroup;
class QGridLayout;
class QLabel;

namespace news {

class TWebPane;

/// The desktop page with the company or product information of a code: topics above, their page below.
class TNewsF10 : public QWidget, public pages::TPageComponent {
    Q_OBJECT
public:
    TNewsF10(datacenter::TMarketServices& services, QWidget* parent = nullptr);

    /// If the code is the same as before, repeats what has failed.
    void SetCode(const datacenter::TQuoteCode& code) override;
    bool IsAsking() const { return task_.IsRunning(); }

private:
    QString TitleOf(const datacenter::TQuoteCode& code) const;
    void AskTopics();
    void FetchTopics();
    void ShowTopics(const QList<TF10Topic>& topics);
    void ShowTopic(const QString& key);
    void ShowLocalPage();

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    TF10Server server_;
    QList<TF10Topic> topics_;
    bool isComplete_ = false;   // whether the topics have been loaded
    bool isPageShown_ = false;  // whether a page of this code was requested
    platform::TBackgroundTask task_;
    TRetry retry_;
    QLabel* title_;
    QGridLayout* topicRows_;
    QButtonGroup* buttons_;
    TWebPane* page_;
};

}  // namespace news
