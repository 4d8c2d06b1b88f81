#pragma once

#include <QFrame>

#include <vector>

class QsciScintilla;

namespace editors {

class THosShowHint;
class TWordLexer;

/// A word that the editor completes and explains.
struct TCodeWord {
    QString Name;
    QString Hint;  // shown while the mouse rests on the word; lines separated by "\n"
};

/// The program's code editor, with line numbers, colours, completion, hints and error marks. The word lists
/// decide which language it is for; comments, strings and numbers are those of Pascal.
class TCodeEditor : public QFrame {
    Q_OBJECT
public:
    explicit TCodeEditor(QWidget* parent = nullptr);
    ~TCodeEditor() override;

    /// Sets the words of the language itself.
    void SetReservedWords(const QStringList& words);
    /// Sets the functions, fields and names that the program adds to the language. They are completed and
    /// explained, and with `colored` also coloured like reserved words.
    void SetWords(std::vector<TCodeWord> words, bool colored = true);

    /// To be set in dialogs that Esc closes; otherwise the editor handles that key.
    bool LeavesEscape = false;

    QString GetText() const;
    /// Sets the text, and starts a new undo history.
    void SetText(const QString& text);

    /// Replaces the whole text, which can be undone, and gives the editor the focus.
    void ReplaceText(const QString& text);
    /// Replaces the selection, puts the caret behind the new text, and gives the editor the focus.
    void InsertText(const QString& text);
    /// Deletes the selection or, if there is none, the character before the caret.
    void DeleteBack();
    void MoveCaretLeft();
    void MoveCaretToEnd();

    /// Whether the text has changed since it was set or saved.
    bool IsModified() const;
    void SetSaved();

    /// Marks an error until the next change of the text, and moves the caret there. Line and column begin at
    /// 1; outside the text, the nearest place is used.
    void ShowError(int line, int column);
    /// `position` is "line:column", as compilers report it. A part that is no number counts as 1.
    void ShowError(const QString& position);
    void ClearError();

    void SetEditorFont(const QFont& font);
    QFont GetEditorFont() const;

    bool CanUndo() const;
    bool CanRedo() const;
    bool CanPaste() const;
    bool HasSelection() const;

public Q_SLOTS:
    void Undo();
    void Redo();
    void Cut();
    void Copy();
    void Paste();
    void SelectAll();
    void Clear();

Q_SIGNALS:
    void TextChanged();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    const TCodeWord* FindWord(const QString& name) const;
    void ShowHint(int position, const QPoint& point);
    void ShowCompletions();
    void CloseCompletions();
    void ShowContextMenu(const QPoint& point);
    void UpdateLineNumbers();

    QsciScintilla* editor_;
    TWordLexer* lexer_;
    THosShowHint* hint_;
    QStringList reserved_;
    std::vector<TCodeWord> words_;
};

}  // namespace editors
