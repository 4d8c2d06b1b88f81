#pragma once

#include <QPointer>
#include <QWidget>

#include "pages/PageRegistry.h"

namespace shell {

/// A page that records the calls of its functions: "SetCode 0101", "Reload" and so on.
class TFakePage : public QWidget, public pages::TPageComponent, public pages::INotification {
public:
    using QWidget::QWidget;

    QList<datacenter::TQuoteCode> GetCodes() override { return Shown; }
    void SetCode(const datacenter::TQuoteCode& code) override {
        Calls.append(QStringLiteral("SetCode ") + code.Code);
        Code = code;
    }
    datacenter::TQuoteCode GetCode() override { return ForgetsCode ? std::exchange(Code, {}) : Code; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override { Changes.push_back(change); }
    void OnQuotesUpdated() override { Calls.append(QStringLiteral("OnQuotesUpdated")); }
    void OnHisData(const datacenter::THisEventParam&) override { Calls.append(QStringLiteral("OnHisData")); }
    void LoadSettings(QDomElement node) override { Setting = node.attribute(QStringLiteral("setting")); }
    void Reload() override { Calls.append(QStringLiteral("Reload")); }
    void SaveSettings(QDomElement node) override { node.setAttribute(QStringLiteral("setting"), Setting); }
    void SetStyle(const QString& style) override { Style = style; }
    void SetActive(bool active) override {
        Calls.append(active ? QStringLiteral("in") : QStringLiteral("out"));
    }
    qintptr Notify(QObject*, int code, quintptr data, quintptr) override {
        Notifications.append(code);
        if (code == pages::NC_ADD_TOOLS && Tool != nullptr) pages::NC_ADD_TOOLS.Data(data)->append(Tool);
        return 0;
    }

    QStringList Calls;
    QList<int> Notifications;
    QList<datacenter::TQuoteCode> Shown;
    std::vector<datacenter::TDailyHQ> Changes;
    datacenter::TQuoteCode Code;
    bool ForgetsCode = false;
    QString Setting, Style;
    QPointer<QWidget> Tool;
};

class TFakeTable : public TFakePage, public pages::IGridCodes {
public:
    using TFakePage::TFakePage;
    QList<datacenter::TQuoteCode> GetGridCodes() override { return Rows; }

    QList<datacenter::TQuoteCode> Rows;
};

template <typename TPage>
pages::TPageClass FakePageClass(const QString& settingsFile = {}) {
    pages::TPageClass pageClass;
    pageClass.Create = [](QWidget* parent, datacenter::TMarketServices&) { return new TPage(parent); };
    pageClass.SettingsFile = settingsFile;
    return pageClass;
}

}  // namespace shell
