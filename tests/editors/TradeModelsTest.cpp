#include "CatalogueFixture.h"

#include "controls/grid/ReportList.h"
#include "editors/FormulaPicker.h"
#include "editors/TradeModelManager.h"
#include "formula/IndicatorEntry.h"
#include "platform/XmlFile.h"
#include "support/WaitFor.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTest>
#include <QTreeWidget>

namespace editors {

namespace {

const datacenter::TQuoteCode Cu{1, QStringLiteral("cu03")}, Ap{2, QStringLiteral("ap05")};

TTradeModel Model(const QStringList& conditions) {
    TTradeModel model;
    model.IsEnabled = true;
    model.Contract = Cu;
    model.Name = QStringLiteral("模型");
    model.BS = model.KP = model.HD = QStringLiteral("0");
    model.Amount = 2;
    model.Conditions = conditions;
    return model;
}

std::vector<TModelInput> Bars(std::initializer_list<double> closes) {
    std::vector<TModelInput> inputs;
    for (const char* name : {"open", "o", "high", "h", "low", "l", "close", "c", "vol", "accept", "time"})
        inputs.emplace_back(QString::fromLatin1(name), script::TSeries(closes));
    return inputs;
}

class TradeModelsTest : public TCatalogueTest {
protected:
    QString File() const { return platform::GetUserFolder() + QStringLiteral("TrList.xml"); }
};

}  // namespace

TEST_F(TradeModelsTest, SurviveTheFile) {
    TTradeModels models;
    TTradeModel model = Model({QStringLiteral("close>13"), QString(), QStringLiteral("m1<20;")});
    model.Reference = QStringLiteral("均线");
    model.ReferenceFormula = QStringLiteral("m1:ma(close,n);\nresult:c; // res0:");
    model.Params = QStringList{QStringLiteral("n=5")};
    model.StopPrice = 12.5;
    EXPECT_FALSE(CheckFormula(model));
    models.Add(model);
    for (int i = 0; i < 12; ++i)
        model.Conditions += QStringLiteral("close>%1").arg(i);
    model.IsEnabled = false;
    models.Add(model);
    ASSERT_TRUE(models.Save());
    EXPECT_TRUE(platform::ReadWholeFile(File()).contains("UTF-8"));

    const TTradeModels loaded;
    ASSERT_EQ(loaded.Items().size(), 2u);
    const TTradeModel& first = loaded.Items()[0]->Model;
    EXPECT_TRUE(first.IsEnabled);
    EXPECT_EQ(first.Contract, Cu);
    EXPECT_EQ(first.StopPrice, 12.5);
    EXPECT_EQ(first.Params, model.Params);
    EXPECT_EQ(first.Conditions, (QStringList{"close>13;", "m1<20;"}));
    EXPECT_EQ(first.ReferenceFormula.trimmed(), model.ReferenceFormula);
    EXPECT_FALSE(loaded.Items()[1]->Model.IsEnabled);
    EXPECT_EQ(loaded.Items()[1]->Model.Conditions.size(), 14);
}

TEST_F(TradeModelsTest, CommentsAndMissingSemicolonsChangeNothing) {
    TTradeModel model = Model(
        {QStringLiteral("close>m1 // above"), QStringLiteral("close>1; {;}"), QStringLiteral("drawn>'//';")});
    model.ReferenceFormula = QStringLiteral("drawn:'a';\nm1:ma(close,5) // without an end");
    const std::optional<TModelError> error = CheckFormula(model);
    EXPECT_FALSE(error) << error->Text.toStdString();
    // The second condition leaves a comment open, which would include the next one.
    for (const QString& last : {QStringLiteral("// alone"), QStringLiteral("close>1 { open")}) {
        TTradeModel wrong = model;
        wrong.Conditions += {last, QStringLiteral("open>2 }")};
        ASSERT_TRUE(CheckFormula(wrong));
        EXPECT_EQ(CheckFormula(wrong)->Line, 4);
    }
}

TEST_F(TradeModelsTest, AnIncompleteItemStaysAsItWas) {
    const QByteArray item = "<Item BS=\"#\" own=\"x\" quote=\"1|cu03\" ste=\"-1\">";
    const QByteArray code = "<code>res0:close&gt;1;</code>";
    platform::WriteFileSafely(
        File(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?><Root>" + item + code + "</Item></Root>");
    TTradeModels models;
    ASSERT_EQ(models.Items().size(), 1u);
    EXPECT_FALSE(models.Items()[0]->Model.IsEnabled);
    ASSERT_TRUE(models.Save());
    for (const QByteArray& part : {item, code})
        EXPECT_TRUE(platform::ReadWholeFile(File()).contains(part)) << part.toStdString();
}

TEST_F(TradeModelsTest, NumbersAreNotUsedTwice) {
    TTradeModels models;
    for (int i = 0; i < 3; ++i)
        models.Add(Model({}));
    models.Remove(2);
    EXPECT_EQ(models.Add(Model({})).Pid, 4);
}

TEST_F(TradeModelsTest, OutputNames) {
    EXPECT_EQ(ExtractOutputNames(
                  QStringLiteral("DIF : ema(c,12)-ema(c,26);\n// x:1;\nDEA:ema(dif,9);drawicon(c>1,2);"
                                 "k:drawkline(o,h,l,c)")),
              (QStringList{"dif", "dea"}));
}

TEST_F(TradeModelsTest, FireOnceWhenEveryConditionHolds) {
    TNotingDialogs dialogs;
    TTradeModels models;
    QStringList orders;
    models.ModelOrderRoutine = [&](const TTradeModel& model, double price) {
        orders += QStringLiteral("%1 %2").arg(model.Name).arg(price);
    };
    const auto add = [&](const char16_t* name, const QStringList& conditions) -> TTradeModel& {
        TTradeModel model = Model(conditions);
        model.Name = QString::fromUtf16(name);
        return models.Add(model).Model;
    };
    add(u"gap", {QStringLiteral("close>1"), QString(), QStringLiteral("close>100")});
    add(u"none", {});
    add(u"other", {QStringLiteral("close>1")}).Contract = Ap;
    add(u"volume", {QStringLiteral("vol>5"), QStringLiteral("(close>13) or (open>100)")});
    add(u"stopped", {QStringLiteral("close>1")}).StopPrice = 14;
    TTradeModel& seller = add(u"seller", {QStringLiteral("close>1")});
    seller.StopPrice = 20;
    seller.BS = QStringLiteral("1");

    models.EvaluateModels(Cu, Bars({10, 14}));
    EXPECT_EQ(orders, QStringList());  // the models are switched off
    models.FormulaModelSwitch = true;
    models.EvaluateModels(Cu, Bars({10, 12}));
    EXPECT_EQ(orders, QStringList{QStringLiteral("seller 12")});
    models.EvaluateModels(Cu, Bars({10, 14}));
    models.EvaluateModels(Cu, Bars({10, 14}));
    EXPECT_EQ(orders, (QStringList{"seller 12", "volume 14"}));
    EXPECT_FALSE(TTradeModels().Items()[3]->Model.IsEnabled);
    // The message about the stop only appears once until the price has recovered.
    QCoreApplication::processEvents();
    EXPECT_EQ(dialogs.Shown, QStringList{QStringLiteral("stopped止损")});
    models.EvaluateModels(Cu, Bars({10, 15}));
    EXPECT_EQ(orders.last(), QStringLiteral("stopped 15"));
}

TEST_F(TradeModelsTest, AModelIsOnlyDeletedAfterAQuestion) {
    TradeModels().Add(Model({QStringLiteral("close>13")}));
    Ttrade_manage window(*Services, nullptr);
    const auto remove = [&](bool answer) {
        Dialogs.Answer = answer;
        window.findChild<controls::TReportList*>()->Select(0);
        for (QPushButton* button : window.findChildren<QPushButton*>())
            if (button->text() == QStringLiteral("删除")) button->click();
        return TradeModels().Items().size();
    };
    EXPECT_EQ(remove(false), 1u);
    EXPECT_EQ(remove(true), 0u);
}

TEST_F(TradeModelsTest, AProtectedIndicatorCannotBeInserted) {
    formula::TIndicator indicator = formula::ReadIndicator(Entry());
    indicator.IsProtected = true;
    indicator.Password = QStringLiteral("key");
    formula::WriteIndicator(Entry(), indicator);
    WhenModal([](QWidget& window) {
        auto* tree = window.findChild<QTreeWidget*>();
        tree->setCurrentItem(tree->topLevelItem(0)->child(0));
        Click(window, "str55");
    });
    QString text;
    EXPECT_FALSE(InsertFormula(Catalogue.GetRoot(), text, nullptr));
    EXPECT_EQ(text, QString());
    EXPECT_EQ(Dialogs.Shown, QStringList{QStringLiteral("这个公式已加密，不能插入")});
}

TEST_F(TradeModelsTest, EditorTellsWhatIsMissingAndKeepsTheModelUntilItIsAccepted) {
    TNotingDialogs dialogs;
    TKTradeWin window(*Services, nullptr);
    const auto press = [&](const char16_t* caption) {
        for (QPushButton* button : window.findChildren<QPushButton*>())
            if (button->text() == QString::fromUtf16(caption)) button->click();
    };
    press(u"添加");
    EXPECT_EQ(dialogs.Shown.last(), QStringLiteral("请选择合约"));
    TTradeModel model = Model({QStringLiteral("close>13"), QStringLiteral("nothing>1")});
    model.BS = QStringLiteral("#");
    window.LoadModel(model);
    press(u"添加");
    EXPECT_EQ(dialogs.Shown.last(), QStringLiteral("请选择买卖、开平和方式"));
    window.findChildren<QComboBox*>()[0]->setCurrentIndex(1);
    press(u"添加");
    EXPECT_TRUE(dialogs.Shown.last().contains(QStringLiteral("nothing")))
        << dialogs.Shown.last().toStdString();
    EXPECT_EQ(window.result(), QDialog::Rejected);
    EXPECT_EQ(window.Model().BS, QStringLiteral("#"));
    const std::optional<TModelError> error = CheckFormula(model);
    ASSERT_TRUE(error);
    EXPECT_EQ(std::pair(error->Line, error->Column), std::pair(2, 1));

    window.LoadModel(model);
    window.show();
    window.findChildren<QLineEdit*>()[1]->setText(QStringLiteral("3"));
    dialogs.Answer = false;
    press(u"取消");
    EXPECT_TRUE(window.isVisible()) << "asks before a change is lost";

    model.Conditions.removeLast();
    model.BS = QStringLiteral("1");
    window.LoadModel(model);
    press(u"添加并启用模型");
    EXPECT_EQ(window.result(), QDialog::Accepted) << dialogs.Shown.last().toStdString();
    EXPECT_TRUE(window.Model().IsEnabled);
}

}  // namespace editors
