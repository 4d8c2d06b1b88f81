#include "editors/CodeEditor.h"

#include "editors/WordLexer.h"

#include <gtest/gtest.h>

#include <QListWidget>
#include <QSignalSpy>
#include <QTest>

namespace editors {

class CodeEditor : public testing::Test {
protected:
    CodeEditor() {
        Editor.SetReservedWords({QStringLiteral("begin")});
        Editor.SetWords({{QStringLiteral("MA"), QStringLiteral("average")},
                         {QStringLiteral("MACDX"), {}},
                         {QStringLiteral("最新价"), {}}});
        Editor.resize(500, 300);
        Editor.show();
        Inner = Editor.findChild<QsciScintilla*>();
    }

    int StyleAt(int line, int index) const {
        Inner->SendScintilla(QsciScintilla::SCI_COLOURISE, 0UL, -1L);
        return int(Inner->SendScintilla(QsciScintilla::SCI_GETSTYLEAT,
                                        ulong(Inner->positionFromLineIndex(line, index))));
    }

    TCodeEditor Editor;
    QsciScintilla* Inner;
};

TEST_F(CodeEditor, ColoursWordsCommentsTextsAndNumbers) {
    Editor.SetText(QStringLiteral("均线:ma(c,12); // 说明 begin\n{ open\nma } 'ma 1' Begin mast 最新价"));
    const struct {
        int Line, Index, Style;
    } cases[]{
        {0, 0, TWordLexer::Plain},     {0, 3, TWordLexer::Reserved}, {0, 6, TWordLexer::Plain},
        {0, 8, TWordLexer::Number},    {0, 13, TWordLexer::Comment}, {0, 19, TWordLexer::Comment},
        {1, 2, TWordLexer::Comment},   {2, 1, TWordLexer::Comment},  {2, 6, TWordLexer::String},
        {2, 12, TWordLexer::Reserved}, {2, 18, TWordLexer::Plain},   {2, 23, TWordLexer::Reserved},
    };
    for (const auto& [line, index, style] : cases)
        EXPECT_EQ(StyleAt(line, index), style) << line << ':' << index;
}

TEST_F(CodeEditor, CompletesWhatTheUserTypes) {
    QTest::keyClicks(Inner, QStringLiteral("x:mac"));
    ASSERT_TRUE(Inner->isListActive());
    QTest::keyClick(Inner, Qt::Key_Return);
    EXPECT_EQ(Editor.GetText(), QStringLiteral("x:MACDX"));
    Editor.Undo();
    EXPECT_NE(Editor.GetText(), QStringLiteral("x:MACDX"));

    QTest::keyClicks(Inner, QStringLiteral(";mac"));
    ASSERT_TRUE(Inner->findChild<QListWidget*>());
    QFocusEvent away(QEvent::FocusOut);
    QApplication::sendEvent(Inner, &away);
    for (const QListWidget* list : Inner->findChildren<QListWidget*>())
        EXPECT_FALSE(list->isVisible()) << "over the message box that comes next";

    Editor.move(-10000, 0);
    QTest::keyClicks(Inner, QStringLiteral(";mac"));
    EXPECT_FALSE(Inner->isListActive()) << "on no screen";
}

TEST_F(CodeEditor, MarksAnErrorUntilTheTextChanges) {
    Editor.SetText(QStringLiteral("甲:c;\r\n乙:foo(c);"));
    Editor.ShowError(QStringLiteral("2:3"));
    int line = 0, index = 0;
    Inner->getCursorPosition(&line, &index);
    EXPECT_EQ(line, 1);
    EXPECT_EQ(index, 2);
    EXPECT_NE(Inner->markersAtLine(1), 0u);
    QSignalSpy changed(&Editor, &TCodeEditor::TextChanged);
    Editor.InsertText(QStringLiteral("ma"));
    EXPECT_EQ(Editor.GetText(), QStringLiteral("甲:c;\r\n乙:mafoo(c);"));
    EXPECT_EQ(changed.size(), 1);
    EXPECT_EQ(Inner->markersAtLine(1), 0u);
    // Error positions outside the text are ignored.
    for (const char* place : {"", "9:9", "0:-3", "x:y"})
        Editor.ShowError(QString::fromLatin1(place));
}

}  // namespace editors
