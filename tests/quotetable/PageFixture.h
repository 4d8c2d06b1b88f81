#pragma once

#include <QApplication>
#include <QDomDocument>
#include <QSignalSpy>
#include <QTest>

#include "quotetable/group/PriceManager.h"
#include "quotetable/ModelFixture.h"

namespace quotetable {

/// Visible quote tables for market 1, with the codes c00 to c39. The last ten are in sub-market 3.
class TQuotePageTest : public TQuoteTableTest {
protected:
    TQuotePageTest() { LoadNumberedCodes(40); }
    ~TQuotePageTest() override { pages_.clear(); }

    void LoadNumberedCodes(int count) {
        names_.clear();
        std::vector<TCode> codes;
        for (int i = 0; i < count; ++i)
            names_.push_back(QString::asprintf("c%02d", i).toStdString());
        for (int i = 0; i < count; ++i)
            codes.push_back({1, names_[size_t(i)].c_str(), {}, i < 30 ? 0 : 3});
        LoadCodes(codes);
    }

    /// Returns a settings element of a page, with this content and these attributes.
    static QDomElement Node(const QString& content, const QString& attributes = {}) {
        static QDomDocument document;
        document.setContent(QStringLiteral("<Page %1>%2</Page>").arg(attributes, content));
        return document.documentElement();
    }
    /// Opens a page that shows a market ("沪市=1") or a sector (its name).
    TZorvanPriceManager& Open(const QString& market, int rows = 10) {
        auto page = std::make_unique<TZorvanPriceManager>(Services());
        page->LoadSettings(
            Node(QStringLiteral("<VisibleMarkets value='沪市=1,%1'/><PriceGrid DefaultMarket='%1'/>")
                     .arg(market)));
        return Show(std::move(page), rows);
    }
    TZorvanPriceManager& Show(std::unique_ptr<TZorvanPriceManager> page, int rows = 10) {
        page->resize(900, 400);
        page->show();
        Settle();
        TPriceGrid& grid = page->Grid();
        page->resize(900, 400 + (rows + 1) * (grid.DefaultRowHeight() + 1) - grid.viewport()->height());
        Settle();
        pages_.push_back(std::move(page));
        return *pages_.back();
    }
    /// Runs the event loop until no delayed work is left.
    static void Settle() {
        for (int i = 0; i < 10; ++i)
            QApplication::processEvents();
    }

    static std::string Rows(const TPriceGrid& grid) { return Texts(grid.GetAllCodes()); }
    static QPoint At(const TPriceGrid& grid, int column, int row) {
        return grid.CellBounds(grid.PositionOfColumn(column), row).center();
    }
    static void DoubleClickTitle(TPriceGrid& grid, int column) {
        QTest::mouseDClick(grid.viewport(), Qt::LeftButton, {}, At(grid, column, 0));
        Settle();
    }
    static datacenter::TDailyHQ Change(const char* code, int field, int market = 1) {
        datacenter::TDailyHQ change;
        change.Code = Code(market, code).Code;
        change.Field = quint8(field);
        return change;
    }

    std::vector<std::string> names_;
    std::vector<std::unique_ptr<TZorvanPriceManager>> pages_;
};

}  // namespace quotetable
