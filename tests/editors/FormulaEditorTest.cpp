#include "CatalogueFixture.h"

#include "editors/FormulaEditor.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QTest>

#include "dialogs/WindowDialogs.h"
#include "support/InputMethod.h"
#include "support/WaitFor.h"

namespace editors {

using foundation::K;

class FormulaEditor : public TCatalogueTest {
protected:
    template <typename TAction>
    EFormulaEdit Edit(TAction action) {
        WhenModal([&](QWidget& window) {
            window.activateWindow();
            action(window, *window.findChild<TCodeEditor*>(), *window.findChild<TParamGrid*>(),
                   *window.findChildren<QLineEdit*>().front());
        });
        return EditFormula(Catalogue, Entry(), *Services, nullptr);
    }
};

TEST_F(FormulaEditor, SavesWhatCompilesAndNothingElse) {
    const EFormulaEdit result =
        Edit([this](QWidget& window, TCodeEditor& editor, TParamGrid& grid, QLineEdit& name) {
            ASSERT_EQ(name.text(), QStringLiteral("均线"));
            editor.SetText(QStringLiteral("M1:ma(close,N;"));
            Click(window, "str218");
            EXPECT_EQ(Dialogs.Shown.last(), K("str117") + QStringLiteral("\n缺少 ')'"));
            editor.SetText(QStringLiteral("stickline(1,high,low,1,0,clred);"));
            Click(window, "str222");
            EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("序列"))) << "shows only when it runs";
            editor.SetText(QStringLiteral("M1:ma(close,N);"));
            Click(window, "str222");
            EXPECT_EQ(Dialogs.Shown.last(), K("str116"));
            editor.SetText(QStringLiteral("M1:ma(close,N)+K;"));
            grid.item(3, 1)->setText(QStringLiteral(" n "));
            Click(window, "str218");
            EXPECT_TRUE(Dialogs.Shown.join(u' ').contains(QStringLiteral("1行参数:n 与第4")));
            grid.item(3, 1)->setText(QStringLiteral("K"));  // a parameter that only has a name is a number
            name.setText(QStringLiteral("MACD"));
            Click(window, "str218");
            EXPECT_EQ(Dialogs.Shown.last(), K("str119"));
            for (const char* unfit : {"MA(short)", "均线,短"}) {
                name.setText(QString::fromUtf8(unfit));
                Click(window, "str218");
                EXPECT_TRUE(Dialogs.Shown.last().contains(QStringLiteral("半角"))) << unfit;
            }
            EXPECT_EQ(formula::ReadIndicator(Entry()).Params.size(), 1u);
            name.setText(QStringLiteral("均线"));
            Click(window, "str218");
        });
    EXPECT_EQ(result, EFormulaEdit::Saved);
    const formula::TIndicator saved = formula::ReadIndicator(Entry());
    EXPECT_EQ(saved.Formula, QStringLiteral("M1:ma(close,N)+K;"));
    ASSERT_EQ(saved.Params.size(), 2u);
    EXPECT_EQ(saved.Params[0].Alias, QStringLiteral("周期"));
    EXPECT_EQ(saved.Params[1].Kind, K("StrConst925"));
}

TEST_F(FormulaEditor, AsksBeforeAChangedParameterIsLost) {
    Edit([this](QWidget& window, TCodeEditor&, TParamGrid& grid, QLineEdit&) {
        Dialogs.Answer = false;
        grid.item(0, 2)->setText(QStringLiteral("8"));
        Click(window, "str56");
        EXPECT_TRUE(window.isVisible());
        grid.item(0, 2)->setText(QStringLiteral("5"));
        Click(window, "str56");
        EXPECT_FALSE(window.isVisible()) << "nothing has changed";
    });
}

TEST_F(FormulaEditor, ValuesAreTypedWithoutAnInputMethod) {
    Edit([](QWidget&, TCodeEditor&, TParamGrid& grid, QLineEdit&) {
        grid.editItem(grid.item(0, 2));
        EXPECT_FALSE(TakesInputMethod(*grid.findChild<QLineEdit*>()));
    });
}

TEST_F(FormulaEditor, ASecondEnterAfterAWrongValueDoesNoHarm) {
    dialogs::TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    Edit([](QWidget& window, TCodeEditor&, TParamGrid& grid, QLineEdit&) {
        bool isTold = false;
        QTimer user;
        QObject::connect(&user, &QTimer::timeout, [&] {
            QWidget* const front = QApplication::activeModalWidget();
            if (front != &window) isTold = front->close();
        });
        user.start(100);
        grid.editItem(grid.item(0, 2));
        auto* const field = grid.findChild<QLineEdit*>();
        field->setText(QStringLiteral("1.5"));
        for (int times = 0; times < 2; ++times)
            QTest::keyClick(field, Qt::Key_Return);
        EXPECT_TRUE(WaitFor([&] { return isTold; }));
    });
    foundation::SetDialogs(&Dialogs);
}

TEST_F(FormulaEditor, TypingGoesOnBehindAnInsertedFunction) {
    Edit([](QWidget& window, TCodeEditor& editor, TParamGrid&, QLineEdit& name) {
        name.setFocus();
        Click(window, "str207");
        const auto& picker = *window.findChild<TFrmFuncSelect*>();
        const QString before = editor.GetText();
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Down, Qt::Key_Return})
            QTest::keyClick(picker.focusWidget(), key);
        EXPECT_NE(editor.GetText(), before);
        EXPECT_TRUE(editor.isAncestorOf(window.focusWidget()));
    });
}

TEST_F(FormulaEditor, AsksForThePasswordOfAProtectedFormula) {
    const auto typePasswords = [](std::initializer_list<const char*> texts) {
        WhenModal([texts = std::vector<const char*>(texts)](QWidget& window) {
            const QList<QLineEdit*> edits = window.findChildren<QLineEdit*>();
            ASSERT_EQ(size_t(edits.size()), texts.size());
            for (size_t i = 0; i < texts.size(); ++i)
                edits[qsizetype(i)]->setText(QString::fromLatin1(texts[i]));
            Click(window, "str55");
        });
    };
    EXPECT_EQ(Edit([&](QWidget& window, TCodeEditor&, TParamGrid&, QLineEdit&) {
                  typePasswords({"", "key", "key"});
                  for (QCheckBox* box : window.findChildren<QCheckBox*>())
                      if (box->text() == K("str215")) box->click();
                  Click(window, "str218");
              }),
              EFormulaEdit::Saved);
    EXPECT_FALSE(Entry().firstChildElement(QStringLiteral("Code")).text().contains(QStringLiteral("close")));

    typePasswords({"KEY"});
    EXPECT_EQ(EditFormula(Catalogue, Entry(), *Services, nullptr), EFormulaEdit::NotSaved);
    EXPECT_EQ(Dialogs.Shown.last(), QStringLiteral("Password ERROR!"));
}

TEST_F(FormulaEditor, DeletesTheUsersOwnFormulasOnly) {
    EXPECT_EQ(Edit([](QWidget& window, TCodeEditor&, TParamGrid&, QLineEdit&) { Click(window, "str217"); }),
              EFormulaEdit::Deleted);
    EXPECT_TRUE(Entry().isNull());

    WhenModal([](QWidget& window) { Click(window, "str217"); });
    const QDomElement system = Catalogue.FindByName(QStringLiteral("MACD"));
    EXPECT_EQ(EditFormula(Catalogue, system, *Services, nullptr), EFormulaEdit::NotSaved);
    EXPECT_FALSE(Catalogue.FindByName(QStringLiteral("MACD")).isNull());
}

}  // namespace editors
