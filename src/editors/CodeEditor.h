#pragma once

#include <QFrame>

#include <vector>

class QsciScintilla;

namespace editors {

class THosShowHint;
class TWordLexer;

/// A word that the user may type, with what the editor says about it.
struct TCodeWord {
    QString Name;
    QString Hint;  // shown while the mouse rests on the word; lines separated by "\n"
};

/// The one code editor: line numbers, colours, completion of words, hints and error marks. What the language
/// is follows from its word lists; comments, strings and numbers are those of Pascal in any letter case.
class TCodeEditor : public QFrame {
    Q_OBJECT
public:
    explicit TCodeEditor(QWidget* parent = nullptr);
    ~TCodeEditor() override;

    /// Words of the language itself.
    void SetReservedWords(const QStringList& words);
    /// Functions, fields and names that the host offers. They are completed and explained; coloured as
    /// reserved words too when `colored`.
    void SetWords(std::vector<TCodeWord> words, bool colored = true);

    /// For dialogs that Esc closes; otherwise the editor keeps the key to itself.
    bool LeavesEscape = false;

    QString GetText() const;
    /// Starts a new undo history.
    void SetText(const QString& text);

    // For buttons beside the text, where the user goes on typing. All can be undone.
    void ReplaceText(const QString& text);
    /// In place of the selection; the caret stands behind it.
    void InsertText(const QString& text);
    /// The selection, without one the character before the caret.
    void DeleteBack();
    void MoveCaretLeft();

    /// Since the text was set or saved.
    bool IsModified() const;
    void SetSaved();

    /// Both from 1; beyond the text the nearest place. The caret goes there, and the place is marked until
    /// the next change of the text.
    void ShowError(int line, int column);
    /// "line:column" as compilers report it; 1 for a part that is no number.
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
