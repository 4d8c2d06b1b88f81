#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>

#include "editors/CodeEditor.h"
#include "PageFixture.h"
#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/SpreadMembers.h"
#include "quotetable/files/MarketFiles.h"
#include "quotetable/menus/SectorCommands.h"
#include "spreads/QYManager.h"
#include "support/InputMethod.h"
#include "support/ModalWindow.h"
#include "support/NotingDialogs.h"

using namespace quotetable;
using spreads::TTLItem;

namespace {

/// Tests the editor with a quote table that shows "自选". This class replaces the main window.
class SpreadEditorTest : public TQuotePageTest, private datacenter::IMarketDataListener {
protected:
    SpreadEditorTest() : book_(Services(), *this), page_(Open(QStringLiteral("自选"))) {}

    static void Click(const QWidget& window, const QString& caption) {
        for (QPushButton* button : window.findChildren<QPushButton*>())
            if (button->text() == caption) return button->click();
        FAIL() << caption.toStdString();
    }
    static void EnterName(const QString& name) {
        WhenModal([name](QWidget& info) {
            info.findChild<QLineEdit*>()->setText(name);
            Click(info, QStringLiteral("确定"));
        });
    }
    static void SetContract(const QWidget& editor, const TPriceCode& code) {
        QString error;
        EXPECT_TRUE(editor.findChild<TSpreadMembers*>()->SetCurrentCode(code.Code, &error))
            << error.toStdString();
    }
    static void Type(const QWidget& editor, const QString& formula) {
        editor.findChild<editors::TCodeEditor*>()->ReplaceText(formula);
    }
    template <typename TAction>
    void Edit(TAction action) {
        WhenModal(action);
        EditSpreadInstruments(page_);
        Settle();
    }
    /// Makes a spread with the editor.
    void Make(const QString& name, const QString& formula) {
        Edit([&](QWidget& editor) {
            EnterName(name);
            Click(editor, QStringLiteral("+"));
            SetContract(editor, Code(1, "c01"));
            Type(editor, formula);
            Click(editor, QStringLiteral("确认"));
        });
    }
    std::string SectorCodes(int id, const QString& name) {
        return Texts(page_.Model().Markets().FindMarketRecord(id, name)->Codes);
    }
    std::string Spreads() { return SectorCodes(ArbitrageSector, QStringLiteral("套利")); }

    TNotingDialogs dialogs_;

private:
    void OnRealHQ(const datacenter::TDailyHQ&) override {}
    void OnQuotesUpdated() override {}
    void OnHisData(const datacenter::THisEventParam&) override {}
    void CodeReset(const datacenter::TQuoteCode&) override {}
    void CodeTablesReloaded() override {
        book_.RegisterCodes();
        page_.ReloadMarkets();
    }

    spreads::TQYManager book_;

protected:
    TZorvanPriceManager& page_;
};

const QString Name = QStringLiteral("价差");

}  // namespace

TEST_F(SpreadEditorTest, WhatIsSavedIsQuotedAtOnceAndFollowsItsName) {
    Make(Name, QStringLiteral("A6\n*2"));
    EXPECT_EQ(dialogs_.Shown, QStringList());
    const std::string code = spreads::SpreadCode(Name).Code.toStdString();
    EXPECT_EQ(Spreads(), code);
    EXPECT_EQ(SectorCodes(CommonSector, QStringLiteral("自选")), code);
    EXPECT_EQ(Rows(page_.Grid()), code);
    EXPECT_EQ(spreads::LoadSpreadFile().Items.at(0).Formulas.begin()->second, QStringLiteral("A6 *2"));

    TMarketInfo& sector = *page_.Model().Markets().FindMarketRecord(CommonSector, QStringLiteral("自选"));
    sector.Types.Codes = sector.Codes;
    sector.Types.RootMarkets = {{0, false, 1}};
    const QString other = QStringLiteral("另一个"), closed = QStringLiteral("没有打开");
    TMarketInfo copy;  // a sector that only another desktop shows
    copy.Name = closed;
    copy.Id = CommonSector;
    copy.Codes = sector.Codes;
    copy.TitleModes = sector.TitleModes;
    WriteFile(SectorFolder(page_.Model()).mid(Path({}).size()) + closed + QStringLiteral(".BK2"),
              WriteMarketFile(copy));
    Edit([&](QWidget& editor) {
        auto* tree = editor.findChild<QTreeWidget*>();
        EnterName(other);
        tree->actions().first()->trigger();
        Click(editor, QStringLiteral("确认"));
    });
    EXPECT_EQ(Spreads(), spreads::SpreadCode(other).Code.toStdString());
    EXPECT_EQ(Texts(sector.Types.Codes), Spreads());
    EXPECT_EQ(SectorCodes(CommonSector, closed), Spreads());
    EXPECT_EQ(Rows(page_.Grid()), Spreads());

    Edit([](QWidget& editor) { Click(editor, QStringLiteral("－")); });
    EXPECT_EQ(dialogs_.Shown.last(), QStringLiteral("删除成功"));
    EXPECT_EQ(Spreads(), "");
    EXPECT_EQ(Rows(page_.Grid()), "");
    EXPECT_TRUE(spreads::LoadSpreadFile().Items.empty());
}

TEST_F(SpreadEditorTest, ASpreadStaysInItsSectorWhenMarketsAreTickedThere) {
    Make(Name, QStringLiteral("A6*2"));
    WhenModal([](QWidget& sectors) {
        auto* markets = sectors.findChild<QTreeWidget*>();
        markets->setCurrentItem(markets->topLevelItem(0));
        QTest::keyClick(markets, Qt::Key_Space);
        Settle();
        Click(sectors, QStringLiteral("确定"));
    });
    EditSectors(page_);
    Settle();
    EXPECT_EQ(page_.Grid().GetAllCodes().size(), names_.size() + 1);
    EXPECT_EQ(SectorCodes(CommonSector, QStringLiteral("自选")),
              spreads::SpreadCode(Name).Code.toStdString());
}

TEST_F(SpreadEditorTest, LettersOfContractsAreTypedWithoutAnInputMethod) {
    Make(Name, QStringLiteral("A6"));
    Edit([](QWidget& editor) {
        auto& members = *editor.findChild<TSpreadMembers*>();
        members.editItem(members.item(0, 0));
        EXPECT_FALSE(TakesInputMethod(*members.findChild<QLineEdit*>()));
        Click(editor, QStringLiteral("确认"));
    });
}

TEST_F(SpreadEditorTest, ChartsLeaveADeletedSpread) {
    const QString other = QStringLiteral("另一个");
    Make(Name, QStringLiteral("A6"));
    Make(other, QStringLiteral("A6"));
    TPriceGrid& grid = page_.Grid();
    grid.ChooseRow(grid.RowOfCode({spreads::SpreadCode(other), 0}));
    Edit([](QWidget& editor) { Click(editor, QStringLiteral("－")); });
    EXPECT_EQ(Rows(grid), spreads::SpreadCode(Name).Code.toStdString());
    EXPECT_EQ(grid.GetChosenCode(), spreads::SpreadCode(Name));
}

TEST_F(SpreadEditorTest, OfTwoWithOneNameTheFirstKeepsItsPlaces) {
    Make(Name, QStringLiteral("A6"));
    TTLItem twin = spreads::LoadSpreadFile().Items.at(0);
    twin.Formulas.begin()->second = QStringLiteral("A6*2");
    QString error;
    ASSERT_TRUE(spreads::StoreSpread(
        nullptr, twin, [](int) { return QStringLiteral("title"); }, &error));
    const QString other = QStringLiteral("另一个");
    Edit([&](QWidget& editor) {
        auto* tree = editor.findChild<QTreeWidget*>();
        tree->setCurrentItem(tree->topLevelItem(0)->child(1));
        EnterName(other);
        tree->actions().first()->trigger();
        Click(editor, QStringLiteral("确认"));
    });
    EXPECT_EQ(Spreads(),
              (spreads::SpreadCode(Name).Code + u' ' + spreads::SpreadCode(other).Code).toStdString());
    EXPECT_EQ(spreads::LoadSpreadFile().Items.at(0).Name, Name);

    // When the first spread is renamed, the second one gets quotes and a place in the lists too.
    ASSERT_TRUE(spreads::StoreSpread(
        nullptr, twin, [](int) { return QStringLiteral("title"); }, &error));
    const QString third = QStringLiteral("3");
    Edit([&](QWidget& editor) {
        EnterName(third);
        editor.findChild<QTreeWidget*>()->actions().first()->trigger();
        Click(editor, QStringLiteral("确认"));
    });
    EXPECT_EQ(Spreads(), (spreads::SpreadCode(third).Code + u' ' + spreads::SpreadCode(other).Code + u' ' +
                          spreads::SpreadCode(Name).Code)
                             .toStdString());
}

TEST_F(SpreadEditorTest, NothingTypedIsDroppedWithoutAQuestion) {
    Make(Name, QStringLiteral("A6"));
    Make(QStringLiteral("2"), QStringLiteral("A6+1"));
    Edit([this](QWidget& editor) {
        auto* tree = editor.findChild<QTreeWidget*>();
        QTreeWidgetItem* second = tree->topLevelItem(0)->child(1);
        Type(editor, QStringLiteral("A6+3"));
        dialogs_.Answer = false;
        tree->setCurrentItem(second);
        Settle();
        EXPECT_EQ(dialogs_.Shown.size(), 1);
        EXPECT_EQ(editor.findChild<editors::TCodeEditor*>()->GetText(), QStringLiteral("A6+3"));
        EXPECT_NE(tree->currentItem(), second);
        editor.close();
        EXPECT_TRUE(editor.isVisible());
        dialogs_.Answer = true;
        tree->setCurrentItem(second);
        EXPECT_EQ(editor.findChild<editors::TCodeEditor*>()->GetText(), QStringLiteral("A6+1"));
    });
    EXPECT_EQ(spreads::LoadSpreadFile().Items[0].Formulas.begin()->second, QStringLiteral("A6"));

    page_.Grid().ChooseRow(page_.Grid().RowOfCode({spreads::SpreadCode(QStringLiteral("2")), 0}));
    Settle();
    Edit([](QWidget& editor) {
        EXPECT_EQ(editor.findChild<QTreeWidget*>()->currentItem()->text(0), u"2") << "the one of the row";
    });
}

TEST_F(SpreadEditorTest, WhatCannotBeSavedChangesNothing) {
    Make(Name, QStringLiteral("A6"));
    const QString file = QStringLiteral("User/TL.XML");
    const QByteArray before = platform::ReadWholeFile(Path(file));
    Edit([](QWidget& editor) {
        Type(editor, QStringLiteral("A6+B6"));  // there is no contract B
        Click(editor, QStringLiteral("确认"));
        Type(editor, {});
        Click(editor, QStringLiteral("确认"));
    });
    EXPECT_TRUE(dialogs_.Shown.value(0).startsWith(QStringLiteral("您输入的公式错误")));
    EXPECT_EQ(dialogs_.Shown.value(1), QStringLiteral("请先设置至少一个公式！"));
    EXPECT_EQ(platform::ReadWholeFile(Path(file)), before);

    // The file is damaged while the terminal runs. The codes have to stay in the sectors, whatever the user
    // does.
    const std::string codes = Spreads();
    platform::WriteFileSafely(Path(file), "<root>");
    Make(QStringLiteral("2"), QStringLiteral("A6"));
    EXPECT_EQ(platform::ReadWholeFile(Path(file)), "<root>");
    EXPECT_EQ(Spreads(), codes);
    platform::WriteFileSafely(Path(file), before);
    Make(QStringLiteral("2"), QStringLiteral("A6"));
    EXPECT_EQ(Spreads(), codes + " " + spreads::SpreadCode(QStringLiteral("2")).Code.toStdString());
}
