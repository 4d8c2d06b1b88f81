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
    /// `SetCode` marks the row of the desktop's code, if there is one. `TakeTypedCode` also inserts a row for
    /// a code that the user has typed. If several quote tables are visible, only the one used last reacts.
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
    void SetUseSelfCode(bool) override {}  // the table always follows the desktop's code

private:
    bool IsOthersTurn() const;
    /// Replaces the code of a renamed spread on all pages that show it.
    void ReplaceCode(const datacenter::TQuoteCode& former, const datacenter::TQuoteCode& code);

    QTimer repaintTimer_;
    QString style_;
    QString styleFile_;
    QString savedStyle_;  // the style that the loaded settings were saved with
};

}  // namespace quotetable
