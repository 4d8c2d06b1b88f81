#pragma once

#include "quotetable/group/PriceGroup.h"

namespace quotetable {

/// A price group that hears of changes in the shared model and keeps its settings.
class TZorvanPriceGroup : public TPriceGroup, public IPriceViewer {
    Q_OBJECT

public:
    explicit TZorvanPriceGroup(datacenter::TMarketServices& services, QWidget* parent = nullptr);
    ~TZorvanPriceGroup() override;

    /// This group gets what is meant for the quote table in use.
    void MakeActiveViewer() { Model().SetActiveViewer(this); }

    void LoadSettings(const QDomElement& node);
    void SaveSettings(QDomElement node);
    /// Fonts, colours and lines alone.
    void LoadLook(const QDomElement& node);

    void InvalidateCode(const TPriceCode* code) override;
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
