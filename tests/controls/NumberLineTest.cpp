#include "controls/NumberLine.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QTest>

#include "controls/WholeNumberBox.h"

using namespace controls;

namespace {

void Paste(QWidget& field, const QString& text) {
    QApplication::clipboard()->setText(text);
    QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
}

/// Sends each character as one key press, even full-width ones, as input methods do. "<" stands for
/// Backspace.
void Type(QWidget& field, const QString& text) {
    for (const QChar sign : text)
        if (sign == u'<')
            QTest::keyClick(&field, Qt::Key_Backspace);
        else
            QTest::sendKeyEvent(QTest::Click, &field, Qt::Key_unknown, sign, Qt::NoModifier);
}

}  // namespace

TEST(NumberLine, ShowsTheNumberThatWasMeantAndNeverTheOldOne) {
    const struct {
        const char16_t *Pasted, *Shown;
    } cases[] = {
        {u"20.70 ", u"20.70"},
        {u"\t20.70\r\n", u"20.70"},
        {u"1,234", u"1234"},
        {u"1，234，567．５", u"1234567.5"},
        {u"２０。７", u"20.7"},
        {u"12.5元", u"12.5"},
        {u"￥12.5", u"12.5"},
        {u"20.5 元/公斤", u"20.5"},
        {u"7手", u"7"},
        {u"−3", u"-3"},
        {u".5", u".5"},
        // Unclear texts stay as they are, since a guess could be a wrong number.
        {u"20,5", u"20,5"},
        {u"1,23", u"1,23"},
        {u"5万", u"5万"},
        {u"12%", u"12%"},
        {u"1e3", u"1e3"},
        {u"20.5-20.7", u"20.5-20.7"},
        {u"20500 7", u"20500 7"},
        {u"cu03", u"cu03"},
    };
    TNumberLine line;
    QComboBox list;
    list.setLineEdit(new TNumberLine);
    for (QWidget* field : std::initializer_list<QWidget*>{&line, &list}) {
        QLineEdit& text = field == &line ? line : *list.lineEdit();
        for (const auto& [pasted, shown] : cases) {
            text.setText(QStringLiteral("20.61"));
            text.selectAll();
            Paste(*field, QString::fromUtf16(pasted));
            EXPECT_EQ(text.text(), QString::fromUtf16(shown));
        }
    }
}

TEST(NumberLine, DropsNothingThatIsTyped) {
    const struct {
        const char16_t *Typed, *Shown;
    } cases[] = {
        {u"20.5<<.7", u"20.7"}, {u"20。7", u"20.7"},
        {u"７", u"7"},          {u"20,500", u"20,500"},  // the comma may have been meant as a decimal point
        {u"3.5", u"3.5"},       {u"20/5", u"20/5"},
    };
    TNumberLine line;
    for (const auto& [typed, shown] : cases) {
        line.setText(QStringLiteral("1"));
        line.selectAll();
        Type(line, QString::fromUtf16(typed));
        EXPECT_EQ(line.text(), QString::fromUtf16(shown));
    }
}

TEST(WholeNumberBox, TakesOnlyAWholeNumberForOne) {
    const struct {
        const char16_t* Entered;
        int Value;
        bool IsTyped = false;
    } cases[] = {{u" 1,234\n", 1234}, {u"４５", 45}, {u"3.5", 8},       {u"x", 8},         {u"5万", 8},
                 {u"12", 12, true},   {u"+5", 5},    {u"3.5", 8, true}, {u"1,23", 8, true}};
    for (const auto& [entered, value, isTyped] : cases) {
        TWholeNumberBox box;
        box.setMaximum(9999);
        box.setValue(8);
        box.show();
        box.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&box));
        box.selectAll();
        (isTyped ? Type : Paste)(box, QString::fromUtf16(entered));
        box.clearFocus();
        EXPECT_EQ(box.value(), value) << QString::fromUtf16(entered).toStdString();
    }
}
