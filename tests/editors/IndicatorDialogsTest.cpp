#include "CatalogueFixture.h"

#include "dialogs/ColorBox.h"
#include "editors/IndicatorCatalogue.h"
#include "editors/IndicatorSettings.h"

#include <QLineEdit>
#include <QListWidget>
#include <QSignalSpy>
#include <QSpinBox>
#include <QTest>

namespace editors {

using IndicatorSettings = TCatalogueTest;
using IndicatorCatalogue = TCatalogueTest;

TEST_F(IndicatorSettings, ChangeOneAttributeOfTheUsersText) {
    const QString text = formula::ReadIndicator(Entry()).Formula;
    TFrmNewParseSet form(Catalogue, QStringLiteral("均线"), nullptr);
    form.show();
    QSignalSpy applied(&form, &TFrmNewParseSet::Applied);
    form.SelectLine(QStringLiteral("M1"));
    auto* color = form.findChild<dialogs::TColorBox*>();
    ASSERT_EQ(color->GetColor(), QColor(Qt::blue));
    Q_EMIT color->ColorChosen(QColor(255, 0, 0));
    form.findChild<QListWidget*>()->item(1)->setCheckState(Qt::Unchecked);
    form.findChild<QSpinBox*>(QStringLiteral("N"))->setValue(8);
    Click(form, "str201");
    EXPECT_EQ(applied.size(), 1);

    Catalogue.Load();
    const formula::TIndicator saved = formula::ReadIndicator(Entry());
    EXPECT_EQ(saved.Formula, QString(text).replace(QStringLiteral("FF0000"), QStringLiteral("0000FF")));
    EXPECT_EQ(saved.Params[0].Value, QStringLiteral("8"));
    EXPECT_TRUE(formula::IsLineVisible(Entry(), QStringLiteral("m1")));
    EXPECT_FALSE(formula::IsLineVisible(Entry(), QStringLiteral("m2")));
}

/// The parameter changes the title from "ma5" to "ma8". Candles can't be hidden.
TEST_F(IndicatorSettings, AHiddenLineStaysHiddenUnderItsNewTitle) {
    formula::TIndicator indicator = formula::ReadIndicator(Entry());
    indicator.Formula = QStringLiteral("M1:ma(close,N),MANAME;M2:close;DRAWKLINE('K',KLINE);");
    formula::WriteIndicator(Entry(), indicator);
    TFrmNewParseSet form(Catalogue, QStringLiteral("均线"), nullptr);
    form.show();
    auto* list = form.findChild<QListWidget*>();
    ASSERT_EQ(list->count(), 3);
    EXPECT_FALSE(list->item(2)->flags().testFlag(Qt::ItemIsUserCheckable));
    // The colours of the chart: yellow, then lime.
    EXPECT_EQ(form.findChild<dialogs::TColorBox*>()->GetColor(), QColor(255, 255, 0));
    list->item(0)->setCheckState(Qt::Unchecked);
    form.findChild<QSpinBox*>(QStringLiteral("N"))->setValue(8);
    Click(form, "str201");
    EXPECT_EQ(list->item(0)->text(), QStringLiteral("ma8"));
    EXPECT_EQ(list->item(0)->checkState(), Qt::Unchecked);
    EXPECT_FALSE(formula::IsLineVisible(Entry(), QStringLiteral("ma8")));
}

TEST_F(IndicatorSettings, AFractionIsNoOtherNumber) {
    TFrmNewParseSet form(Catalogue, QStringLiteral("均线"), nullptr);
    auto* value = form.findChild<QSpinBox*>(QStringLiteral("N"));
    value->selectAll();
    QTest::keyClicks(value, QStringLiteral("3.5"));
    QTest::keyClick(value, Qt::Key_Return);
    EXPECT_EQ(value->value(), 3);
    EXPECT_EQ(value->text(), QStringLiteral("3"));
}

TEST_F(IndicatorSettings, ANumberOutsideItsLimitsIsRefused) {
    TFrmNewParseSet form(Catalogue, QStringLiteral("均线"), nullptr);
    form.show();
    form.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    auto* value = form.findChild<QSpinBox*>(QStringLiteral("N"));
    value->setFocus();
    value->selectAll();
    QTest::keyClicks(value, QStringLiteral("500"));
    QTest::keyClick(value, Qt::Key_Return);
    EXPECT_EQ(Dialogs.Shown, QStringList{QStringLiteral("请输入 2 到 90 的整数")});
    form.SelectLine(QStringLiteral("M1"));  // on the other tab
    Click(form, "str200");
    EXPECT_EQ(Dialogs.Shown.size(), 2);
    EXPECT_TRUE(form.isVisible());
    EXPECT_TRUE(value->hasFocus());
    EXPECT_EQ(value->text(), QStringLiteral("500"));
    EXPECT_EQ(formula::ReadIndicator(Entry()).Params[0].Value, QStringLiteral("5"));

    QTest::keyClick(value, Qt::Key_Up);
    QTest::keyClick(value, Qt::Key_Return);
    EXPECT_FALSE(form.isVisible());
}

TEST_F(IndicatorSettings, EscapePutsEverythingBack) {
    const QByteArray before = platform::XmlToBytes(Catalogue.GetRoot().ownerDocument());
    TFrmNewParseSet form(Catalogue, QStringLiteral("均线"), nullptr);
    form.show();
    auto* value = form.findChild<QSpinBox*>(QStringLiteral("N"));
    value->setValue(8);
    Click(form, "str201");
    EXPECT_NE(platform::XmlToBytes(Catalogue.GetRoot().ownerDocument()), before);
    value->setValue(9);
    Dialogs.Answer = false;
    form.reject();
    EXPECT_TRUE(form.isVisible());
    Dialogs.Answer = true;
    form.reject();
    EXPECT_FALSE(form.isVisible());
    EXPECT_EQ(platform::XmlToBytes(Catalogue.GetRoot().ownerDocument()), before);
}

TEST_F(IndicatorSettings, LeaveAFormulaThatDoesNotCompile) {
    formula::TIndicator indicator = formula::ReadIndicator(Entry());
    indicator.Formula = QStringLiteral("a:(;");
    formula::WriteIndicator(Entry(), indicator);
    TFrmNewParseSet form(Catalogue, QStringLiteral("均线"), nullptr);
    form.show();
    form.findChild<QSpinBox*>(QStringLiteral("N"))->setValue(8);
    Click(form, "str201");
    EXPECT_EQ(formula::ReadIndicator(Entry()).Formula, indicator.Formula);
    EXPECT_EQ(formula::ReadIndicator(Entry()).Params[0].Value, QStringLiteral("8"));
}

TEST_F(IndicatorCatalogue, KeepsEveryChange) {
    TFrmSelZB form(Catalogue, *Services, nullptr);
    form.show();
    const auto answerGroup = [](const QString& name) {
        WhenModal([name](QWidget& window) {
            window.findChildren<QLineEdit*>().front()->setText(name);
            Click(window, "str55");
        });
    };
    answerGroup(QStringLiteral("趋势"));
    Click(form, "str69");
    EXPECT_EQ(Dialogs.Shown.last(), foundation::K("StrConst839"));
    answerGroup(QStringLiteral("自编"));
    Click(form, "str69");

    form.SelectIndicator(QStringLiteral("MACD"));
    Click(form, "str74");
    Click(form, "str74");
    EXPECT_EQ(form.findChild<QTreeWidget*>(QStringLiteral("common"))->topLevelItemCount(), 1);
    form.SelectIndicator(QStringLiteral("均线"));
    Click(form, "str75");
    form.findChild<QTreeWidget*>(QStringLiteral("all"))
        ->setCurrentItem(form.findChild<QTreeWidget*>(QStringLiteral("all"))->topLevelItem(0));
    Click(form, "str70");
    EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("还有指标")));
    answerGroup(QStringLiteral("自编"));
    Click(form, "str71");
    EXPECT_EQ(Dialogs.Shown.last(), foundation::K("StrConst839"));

    Catalogue.Load();
    EXPECT_TRUE(Entry().isNull());
    EXPECT_TRUE(formula::ReadFlag(Catalogue.FindByName(QStringLiteral("MACD")), QStringLiteral("DefZB")));
    EXPECT_EQ(TCatalogueTree::GroupName(Catalogue.GetRoot().lastChildElement()), QStringLiteral("自编"));
}

/// The delete button of the editor removes the entry permanently.
TEST_F(IndicatorCatalogue, DropsWhatTheEditorDeleted) {
    TFrmSelZB form(Catalogue, *Services, nullptr);
    form.show();
    form.SelectIndicator(QStringLiteral("均线"));
    WhenModal([](QWidget& window) { Click(window, "str217"); });
    Click(form, "str73");
    form.SelectIndicator(QStringLiteral("均线"));
    EXPECT_EQ(form.findChild<QTreeWidget*>(QStringLiteral("all"))->topLevelItem(0)->childCount(), 1);
    Catalogue.Load();
    EXPECT_TRUE(Entry().isNull());
}

}  // namespace editors
