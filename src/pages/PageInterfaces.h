#pragma once

#include <QDomElement>
#include <QList>
#include <QStringList>
#include <QWidget>

#include <functional>

#include "datacenter/DataCenter.h"
#include "pages/Notifications.h"

/// The contract between the desktop and its pages. Ask for an interface with dynamic_cast. User-interface
/// thread.
namespace pages {

/// A line of the news ticker. The key names the item that it opens.
struct TTickerLine {
    QString Text;
    QString Key = {};

    bool operator==(const TTickerLine&) const = default;
};

/// What pages see of the main window.
class IMainFormV3 {
public:
    virtual ~IMainFormV3() = default;

    /// Every page of every desktop and the services that listen like pages, in creation order.
    virtual QList<QObject*> GetComponentList() = 0;
    virtual void RefreshCodeViews() = 0;
    /// This page gets the codes typed on the keyboard; called on every mouse press in a page.
    virtual void SetActiveComponent(QObject* page) = 0;
    /// 1 next, other values previous code of the desk's quote table, wrapping.
    virtual void StepCode(QObject* page, int direction) = 0;
    /// Shows the code in the page that the component's DBClickPage names.
    virtual void OpenCodeInView(QObject* component, const datacenter::TQuoteCode& code) = 0;
    /// The user chose this code in a quote table: the pages that he turns to show it.
    virtual void ChooseCode(QObject* component, const datacenter::TQuoteCode& code) = 0;
    virtual void MaximizeComponent(QWidget* page, bool on) = 0;
    virtual bool AskYesNo(const QString& text, const QString& title = {}, const QString& yes = {},
                          const QString& no = {}) = 0;
    virtual QString GetLangText(const QString& key, const QString& builtIn) = 0;
    virtual void ApplyUIFont(QWidget* widget) = 0;
    virtual QList<QWidget*> GetAllControls() = 0;
    virtual bool GetNewsBig5() = 0;
    virtual void AddNetLog(const QString& text) = 0;
    /// `open` gets the key of a line that the user clicks.
    virtual void SetTicker(const QList<TTickerLine>& lines,
                           std::function<void(const QString& key)> open = {}) = 0;
    virtual void ShowInfo(const QString& text) = 0;
    virtual QString GetLoginUser() = 0;
    virtual bool HasRight(const QString& name) = 0;
    /// To the target alone, else to every component that listens, last to first, each call guarded.
    virtual void BroadcastNotification(QObject* target, int code, quintptr data, quintptr param) = 0;
    /// The same with values of the code's own types, to everyone.
    template <typename TData, typename TParam>
    void Broadcast(const TNotice<TData, TParam>& notice, std::type_identity_t<TData> data = {},
                   std::type_identity_t<TParam> param = {}) {
        BroadcastNotification(nullptr, notice, notice.Pack(data), notice.Pack(param));
    }
};

/// Every page of a desktop.
class IPageComponent {
public:
    virtual ~IPageComponent() = default;

    virtual void SetMainForm(IMainFormV3* mainForm) = 0;
    virtual IMainFormV3* GetMainForm() = 0;
    /// Codes on screen, read every 500 ms for the subscription; may hold invalid ones.
    virtual QList<datacenter::TQuoteCode> GetCodes() = 0;
    virtual void SetCode(const datacenter::TQuoteCode& code) = 0;
    virtual datacenter::TQuoteCode GetCode() = 0;
    virtual void OnRealHQ(const datacenter::TDailyHQ& change) = 0;
    virtual void OnQuotesUpdated() = 0;
    virtual void OnHisData(const datacenter::THisEventParam& answer) = 0;
    /// The node may be null.
    virtual void LoadSettings(QDomElement node) = 0;
    virtual void Reload() = 0;
    virtual void SaveSettings(QDomElement node) = 0;
    /// Folder name under NewPages_Css.
    virtual void SetStyle(const QString& style) = 0;
    virtual QString GetStyleFile() = 0;
    virtual void SetActive(bool active) = 0;
    virtual void SetUseSelfCode(bool on) = 0;
    virtual bool GetUseSelfCode() = 0;
};

/// A page's beginning: keeps the main window and the own-code switch, and leaves everything else alone.
class TPageComponent : public IPageComponent {
public:
    void SetMainForm(IMainFormV3* mainForm) override { mainForm_ = mainForm; }
    IMainFormV3* GetMainForm() override { return mainForm_; }
    QList<datacenter::TQuoteCode> GetCodes() override { return {}; }
    void SetCode(const datacenter::TQuoteCode&) override {}
    datacenter::TQuoteCode GetCode() override { return {}; }
    void OnRealHQ(const datacenter::TDailyHQ&) override {}
    void OnQuotesUpdated() override {}
    void OnHisData(const datacenter::THisEventParam&) override {}
    void LoadSettings(QDomElement) override {}
    void Reload() override {}
    void SaveSettings(QDomElement) override {}
    void SetStyle(const QString&) override {}
    QString GetStyleFile() override { return {}; }
    void SetActive(bool) override {}
    void SetUseSelfCode(bool on) override { useSelfCode_ = on; }
    bool GetUseSelfCode() override { return useSelfCode_; }

private:
    IMainFormV3* mainForm_ = nullptr;
    bool useSelfCode_ = false;
};

class ICodeReset {
public:
    virtual ~ICodeReset() = default;
    virtual void CodeReset(const datacenter::TQuoteCode& code) = 0;
};

class IPriceManagerPage {
public:
    virtual ~IPriceManagerPage() = default;
    virtual void ReloadMarkets() = 0;
};

/// A quote table, for stepping through its codes.
class IGridCodes {
public:
    virtual ~IGridCodes() = default;
    /// Codes of its rows in order.
    virtual QList<datacenter::TQuoteCode> GetGridCodes() = 0;
};

/// Controls that keep their own properties in the page file.
class IPanelProperties {
public:
    virtual ~IPanelProperties() = default;
    /// "name=value" lines that become attributes of the Class element.
    virtual void AddProperties(QStringList& nameValue) = 0;
    virtual QObject* Object() = 0;
    virtual void Write(QDomElement child) = 0;
    virtual void Read(QDomElement firstChild) = 0;
};

}  // namespace pages
