#pragma once

#include "pages/PageRegistry.h"

namespace pages {

/// A coloured page that names itself with the time of its creation: for trying out a desktop's layout. Its
/// colour is kept in the page file.
class TTestPanel : public QWidget, public IPageComponent, public IPanelProperties {
public:
    explicit TTestPanel(QWidget* parent = nullptr);

    QColor GetColor() const { return color_; }

    void AddProperties(QStringList& nameValue) override;
    QObject* Object() override { return this; }
    void Write(QDomElement child) override;
    void Read(QDomElement firstChild) override;

    void SetMainForm(IMainFormV3* mainForm) override { mainForm_ = mainForm; }
    IMainFormV3* GetMainForm() override { return mainForm_; }
    // It shows no code and no market data.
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

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    IMainFormV3* mainForm_ = nullptr;
    bool useSelfCode_ = false;
    QString caption_;
    QColor color_;
};

void RegisterTestPanel(TPageRegistry& registry);

}  // namespace pages
