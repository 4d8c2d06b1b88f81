#pragma once

#include <QTimer>

#include "pages/PageInterfaces.h"
#include "pages/TypedCode.h"
#include "quotetable/group/ZorvanPriceGroup.h"

namespace quotetable {

/// The quote table as a page of a desktop.
class TZorvanPriceManager : public TZorvanPriceGroup,
                            public pages::TPageComponent,
                            public pages::IPriceManagerPage,
                            public pages::IGridCodes,
                            public pages::ITypedCode {
    Q_OBJECT

public:
    explicit TZorvanPriceManager(datacenter::TMarketServices& services, QWidget* parent = nullptr);

    void ReloadMarkets() override;
    QList<datacenter::TQuoteCode> GetGridCodes() override;

    QList<datacenter::TQuoteCode> GetCodes() override;
    /// Of several quote tables in view only the one used last takes a code. One that the desk hands out is
    /// marked where it is shown; one that the user typed gets a row where there is none.
    void SetCode(const datacenter::TQuoteCode& code) override;
    void TakeTypedCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return Grid().GetSelectedCode(); }
    void OnRealHQ(const datacenter::TDailyHQ& change) override {
        if (change.Derived.Code.isEmpty()) Grid().ApplyRealHQ(change);
    }
    void OnQuotesUpdated() override { Grid().QuotesUpdated(); }
    void LoadSettings(QDomElement node) override;
    void Reload() override { Grid().RequestRefresh(true, true); }
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return styleFile_; }
    void SetActive(bool active) override;
    void SetUseSelfCode(bool) override {}  // the table always listens to the desk

private:
    bool IsOthersTurn() const;
    /// On every page that shows the former code.
    void ReplaceCode(const datacenter::TQuoteCode& former, const datacenter::TQuoteCode& code);

    QTimer repaintTimer_;
    QString style_;
    QString styleFile_;
    QString savedStyle_;  // the settings hold the user's changes to this one
};

}  // namespace quotetable
