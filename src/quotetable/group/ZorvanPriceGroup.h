#pragma once

#include "quotetable/group/PriceGroup.h"

namespace quotetable {

/// A price group that reacts to changes of the shared model, and loads and saves its settings.
class TZorvanPriceGroup : public TPriceGroup, public IPriceViewer {
    Q_OBJECT

public:
    explicit TZorvanPriceGroup(datacenter::TMarketServices& services, QWidget* parent = nullptr);
    ~TZorvanPriceGroup() override;

    /// Makes this group the quote table in use, which commands for the quote table go to.
    void MakeActiveViewer() { Model().SetActiveViewer(this); }

    void LoadSettings(const QDomElement& node);
    void SaveSettings(QDomElement node);
    /// Loads only fonts, colours and lines.
    void LoadLook(const QDomElement& node);

    void RefreshVisibleCodes(const TPriceCode* code) override;
    void Notify(TMarketHandle market, EPriceNotice notice) override;
    void ShowMarket(int marketId, const QString& name) override;
    bool IsMainViewer() override { return true; }

private:
    void SaveLook(QDomElement node);
    void LoadPosition(const QDomElement& grid);

    bool acceptSetPage_ = true;  // kept for older installations, like the next one
    bool hasMax_ = true;
};

}  // namespace quotetable
