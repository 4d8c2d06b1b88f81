#pragma once

#include <QDomElement>
#include <QList>
#include <QStringList>
#include <QWidget>

#include <functional>

#include "datacenter/DataCenter.h"
#include "pages/Notifications.h"

/// The interfaces between the desktop and its pages. Use dynamic_cast to find out whether an object has one
/// of them. User-interface thread.
namespace pages {

/// A line of the news ticker. `Key` identifies the news item that it opens.
struct TTickerLine {
    QString Text;
    QString Key = {};

    bool operator==(const TTickerLine&) const = default;
};

/// The functions of the main window for pages.
class IMainFormV3 {
public:
    virtual ~IMainFormV3() = default;

    /// The pages of all desktops, and the services that listen like pages, in the order of their creation.
    virtual QList<QObject*> GetComponentList() = 0;
    /// To be called when codes that were unknown may have become valid, so that pages get their quotes.
    virtual void RefreshCodeViews() = 0;
    /// Selects the page that receives the codes typed on the keyboard. Called on every mouse press in a page.
    virtual void SetActiveComponent(QObject* page) = 0;
    /// Shows the next (1) or previous (any other value) code in the quote table of the desktop. Continues at
    /// the other end.
    virtual void StepCode(QObject* page, int direction) = 0;
    /// Shows the code in the page that the component's attribute DBClickPage names.
    virtual void OpenCodeInView(QObject* component, const datacenter::TQuoteCode& code) = 0;
    /// Called when the user chooses a code in a quote table. The pages that he opens next will show it.
    virtual void ChooseCode(QObject* component, const datacenter::TQuoteCode& code) = 0;
    virtual void MaximizeComponent(QWidget* page, bool on) = 0;
    virtual bool AskYesNo(const QString& text, const QString& title = {}, const QString& yes = {},
                          const QString& no = {}) = 0;
    virtual QString GetLangText(const QString& key, const QString& builtIn) = 0;
    virtual void ApplyUIFont(QWidget* widget) = 0;
    virtual QList<QWidget*> GetAllControls() = 0;
    virtual bool GetNewsBig5() = 0;
    virtual void AddNetLog(const QString& text) = 0;
    /// `open` is called with the key of the line that the user clicks.
    virtual void SetTicker(const QList<TTickerLine>& lines,
                           std::function<void(const QString& key)> open = {}) = 0;
    virtual void ShowInfo(const QString& text) = 0;
    virtual QString GetLoginUser() = 0;
    virtual bool HasRight(const QString& name) = 0;
    /// Sends a notification to the target or, without one, to all components that listen, last to first. An
    /// exception in one of them doesn't affect the others.
    virtual void BroadcastNotification(QObject* target, int code, quintptr data, quintptr param) = 0;
    /// Sends a notification with values of the right types to all components that listen.
    template <typename TData, typename TParam>
    void Broadcast(const TNotice<TData, TParam>& notice, std::type_identity_t<TData> data = {},
                   std::type_identity_t<TParam> param = {}) {
        BroadcastNotification(nullptr, notice, notice.Pack(data), notice.Pack(param));
    }
};

/// Implemented by every page of a desktop.
class IPageComponent {
public:
    virtual ~IPageComponent() = default;

    virtual void SetMainForm(IMainFormV3* mainForm) = 0;
    virtual IMainFormV3* GetMainForm() = 0;
    /// The codes on screen. Called every 500 ms to subscribe to them; invalid codes are ignored.
    virtual QList<datacenter::TQuoteCode> GetCodes() = 0;
    virtual void SetCode(const datacenter::TQuoteCode& code) = 0;
    virtual datacenter::TQuoteCode GetCode() = 0;
    virtual void OnRealHQ(const datacenter::TDailyHQ& change) = 0;
    virtual void OnQuotesUpdated() = 0;
    virtual void OnHisData(const datacenter::THisEventParam& answer) = 0;
    /// `node` may be null.
    virtual void LoadSettings(QDomElement node) = 0;
    virtual void Reload() = 0;
    virtual void SaveSettings(QDomElement node) = 0;
    /// `style` is a folder name under NewPages_Css.
    virtual void SetStyle(const QString& style) = 0;
    virtual QString GetStyleFile() = 0;
    /// Whether this is the page of the desktop that the user used last.
    virtual void SetActive(bool active) = 0;
    /// Whether the page keeps a code of its own, instead of following the desktop's.
    virtual void SetUseSelfCode(bool on) = 0;
    virtual bool GetUseSelfCode() = 0;
};

/// Base class for pages. It stores the main window and the own-code switch; all other functions do nothing.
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

/// For pages that show history.
class ICodeReset {
public:
    virtual ~ICodeReset() = default;
    /// The stored history of this code is out of date, and has to be loaded again.
    virtual void CodeReset(const datacenter::TQuoteCode& code) = 0;
};

/// For components with lists of markets or codes.
class IPriceManagerPage {
public:
    virtual ~IPriceManagerPage() = default;
    /// Called after the code tables or the market list have changed.
    virtual void ReloadMarkets() = 0;
};

/// A quote table, for stepping through its codes.
class IGridCodes {
public:
    virtual ~IGridCodes() = default;
    /// The codes of its rows, in order.
    virtual QList<datacenter::TQuoteCode> GetGridCodes() = 0;
};

/// A control that saves its own properties in the page file.
class IPanelProperties {
public:
    virtual ~IPanelProperties() = default;
    /// Adds "name=value" lines, which become attributes of the element Class.
    virtual void AddProperties(QStringList& nameValue) = 0;
    virtual QObject* Object() = 0;
    virtual void Write(QDomElement child) = 0;
    virtual void Read(QDomElement firstChild) = 0;
};

}  // namespace pages
