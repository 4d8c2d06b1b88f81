#include "editors/CodeEditor.h"

#include <QAction>
#include <QBoxLayout>
#include <QEvent>
#include <QFontDatabase>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QListWidget>
#include <QMenu>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "editors/HintWindow.h"
#include "editors/WordLexer.h"

namespace editors {

namespace theme = controls::theme;

namespace {

constexpr int ErrorIndicator = 8, ErrorMarker = 1;
constexpr int FewestLetters = 2;  // to be typed before completions are offered
constexpr int DwellTime = 400;

QFont CodeFont() {
    QFont font = QFontDatabase::systemFont(QFontDatabase::FixedFont);
    font.setPointSize(11);
    return font;
}

/// Whether a character is on a screen, and not beyond the edge, where a part of the window may be. QScintilla
/// crashes if it has to open its list there.
bool IsOnScreen(const QsciScintilla& editor, long position) {
    const QPoint place(int(editor.SendScintilla(QsciScintilla::SCI_POINTXFROMPOSITION, 0UL, position)),
                       int(editor.SendScintilla(QsciScintilla::SCI_POINTYFROMPOSITION, 0UL, position)));
    return QGuiApplication::screenAt(editor.viewport()->mapToGlobal(place));
}

}  // namespace

TCodeEditor::TCodeEditor(QWidget* parent)
    : QFrame(parent),
      editor_(new QsciScintilla),
      lexer_(new TWordLexer(this)),
      hint_(new THosShowHint(this)) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(editor_);
    setFocusProxy(editor_);

    editor_->setUtf8(true);
    editor_->setLexer(lexer_);
    editor_->setFrameShape(QFrame::NoFrame);
    editor_->setAutoIndent(true);
    editor_->setIndentationsUseTabs(false);
    editor_->setTabWidth(4);
    editor_->setBraceMatching(QsciScintilla::SloppyBraceMatch);
    editor_->setCaretLineVisible(true);
    editor_->setCaretLineBackgroundColor(theme::Window);
    editor_->setCaretForegroundColor(theme::BrightText);
    editor_->setMatchedBraceBackgroundColor(theme::ButtonHot);
    editor_->setMatchedBraceForegroundColor(theme::BrightText);
    editor_->setSelectionBackgroundColor(theme::Accent);
    editor_->setSelectionForegroundColor(Qt::white);
    editor_->SendScintilla(QsciScintilla::SCI_SETSCROLLWIDTHTRACKING, 1UL);
    editor_->SendScintilla(QsciScintilla::SCI_SETSCROLLWIDTH, 1UL);
    editor_->setMarginType(0, QsciScintilla::NumberMargin);
    editor_->setMarginWidth(1, 0);
    editor_->SendScintilla(QsciScintilla::SCI_SETMARGINLEFT, 0UL, 6L);
    editor_->setMarginsBackgroundColor(theme::Window);
    editor_->setMarginsForegroundColor(theme::DimText);
    editor_->indicatorDefine(QsciScintilla::SquiggleIndicator, ErrorIndicator);
    editor_->setIndicatorForegroundColor(theme::ErrorText, ErrorIndicator);
    editor_->markerDefine(QsciScintilla::Background, ErrorMarker);
    editor_->setMarkerBackgroundColor(QColor(84, 36, 36), ErrorMarker);
    editor_->SendScintilla(QsciScintilla::SCI_AUTOCSETIGNORECASE, 1UL);
    editor_->SendScintilla(QsciScintilla::SCI_AUTOCSETORDER, 1UL);  // Scintilla sorts the list
    editor_->SendScintilla(QsciScintilla::SCI_AUTOCSETSEPARATOR, ulong('\n'));
    editor_->SendScintilla(QsciScintilla::SCI_SETMOUSEDWELLTIME, ulong(DwellTime));
    SetEditorFont(CodeFont());

    connect(editor_, &QsciScintilla::textChanged, this, [this] {
        ClearError();
        UpdateLineNumbers();
        Q_EMIT TextChanged();
    });
    connect(editor_, &QsciScintillaBase::SCN_CHARADDED, this, [this](int) { ShowCompletions(); });
    connect(editor_, &QsciScintillaBase::SCN_DWELLSTART, this, [this](int position, int x, int y) {
        ShowHint(position, {x, y});
    });
    connect(editor_, &QsciScintillaBase::SCN_DWELLEND, hint_, [this](int, int, int) { hint_->hide(); });
    editor_->installEventFilter(this);
    editor_->viewport()->installEventFilter(this);
    editor_->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(editor_, &QWidget::customContextMenuRequested, this, &TCodeEditor::ShowContextMenu);
}

TCodeEditor::~TCodeEditor() = default;

/// Hides the hint when the user types, clicks or leaves the editor: Scintilla only notices mouse moves over
/// the text.
bool TCodeEditor::eventFilter(QObject* watched, QEvent* event) {
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (LeavesEscape && isKey && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape &&
        !editor_->isListActive()) {
        event->ignore();
        return true;
    }
    if (event->type() == QEvent::FocusOut) CloseCompletions();
    switch (event->type()) {
        case QEvent::Leave:
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::FocusOut:
        case QEvent::WindowDeactivate:
            hint_->hide();
            break;
        default:
            break;
    }
    return QFrame::eventFilter(watched, event);
}

void TCodeEditor::SetReservedWords(const QStringList& words) {
    reserved_ = words;
    lexer_->SetReservedWords(words);
    editor_->recolor();
}

void TCodeEditor::SetWords(std::vector<TCodeWord> words, bool colored) {
    words_ = std::move(words);
    QStringList names;
    for (const TCodeWord& word : words_)
        names += word.Name;
    lexer_->SetFunctions(colored ? names : QStringList());
    editor_->recolor();
}

const TCodeWord* TCodeEditor::FindWord(const QString& name) const {
    const auto found = std::ranges::find_if(words_, [&name](const TCodeWord& word) {
        return word.Name.trimmed().compare(name, Qt::CaseInsensitive) == 0;
    });
    return found == words_.end() ? nullptr : &*found;
}

QString TCodeEditor::GetText() const {
    return editor_->text();
}

void TCodeEditor::SetText(const QString& text) {
    // New lines get the same line ends as the text.
    editor_->setEolMode(text.contains(QLatin1String("\r\n")) ? QsciScintilla::EolWindows
                                                             : QsciScintilla::EolUnix);
    editor_->setText(text);
    editor_->SendScintilla(QsciScintilla::SCI_EMPTYUNDOBUFFER);
    editor_->setModified(false);
}

void TCodeEditor::ReplaceText(const QString& text) {
    editor_->selectAll();
    editor_->replaceSelectedText(text);
    editor_->setFocus();
}

void TCodeEditor::DeleteBack() {
    editor_->SendScintilla(QsciScintilla::SCI_DELETEBACK);
    editor_->setFocus();
}

void TCodeEditor::MoveCaretLeft() {
    editor_->SendScintilla(QsciScintilla::SCI_CHARLEFT);
}

void TCodeEditor::MoveCaretToEnd() {
    editor_->SendScintilla(QsciScintilla::SCI_DOCUMENTEND);
}

void TCodeEditor::InsertText(const QString& text) {
    editor_->SendScintilla(QsciScintilla::SCI_REPLACESEL, text.toUtf8().constData());
    editor_->ensureCursorVisible();
    editor_->setFocus();
}

bool TCodeEditor::IsModified() const {
    return editor_->isModified();
}

void TCodeEditor::SetSaved() {
    editor_->setModified(false);
}

void TCodeEditor::ShowError(int line, int column) {
    ClearError();
    const int lineIndex = std::clamp(line, 1, std::max(editor_->lines(), 1)) - 1;
    const QString text = editor_->text(lineIndex);
    int length = int(text.size());
    while (length > 0 && (text[length - 1] == u'\n' || text[length - 1] == u'\r'))
        --length;
    const int from = std::clamp(column - 1, 0, length);
    int to = from;
    while (to < length && IsWordCharacter(text[to]))
        ++to;
    editor_->markerAdd(lineIndex, ErrorMarker);
    editor_->fillIndicatorRange(lineIndex, from, lineIndex, std::min(std::max(to, from + 1), length),
                                ErrorIndicator);
    editor_->setCursorPosition(lineIndex, from);
    editor_->ensureLineVisible(lineIndex);
    editor_->setFocus();
}

void TCodeEditor::ShowError(const QString& position) {
    const auto number = [&position](int part) {
        bool isNumber = false;
        const int value = position.section(u':', part, part).toInt(&isNumber);
        return isNumber ? value : 1;
    };
    ShowError(number(0), number(1));
}

void TCodeEditor::ClearError() {
    editor_->markerDeleteAll(ErrorMarker);
    const int last = std::max(editor_->lines() - 1, 0);
    editor_->clearIndicatorRange(0, 0, last, editor_->lineLength(last), ErrorIndicator);
}

void TCodeEditor::SetEditorFont(const QFont& font) {
    lexer_->setFont(font);
    lexer_->setDefaultFont(font);
    editor_->setMarginsFont(font);
    UpdateLineNumbers();
}

QFont TCodeEditor::GetEditorFont() const {
    return lexer_->font(TWordLexer::Plain);
}

bool TCodeEditor::CanUndo() const {
    return editor_->isUndoAvailable();
}
bool TCodeEditor::CanRedo() const {
    return editor_->isRedoAvailable();
}
bool TCodeEditor::CanPaste() const {
    return editor_->SendScintilla(QsciScintilla::SCI_CANPASTE) != 0;
}
bool TCodeEditor::HasSelection() const {
    return editor_->hasSelectedText();
}

void TCodeEditor::Undo() {
    editor_->undo();
}
void TCodeEditor::Redo() {
    editor_->redo();
}
void TCodeEditor::Cut() {
    editor_->cut();
}
void TCodeEditor::Copy() {
    editor_->copy();
}
void TCodeEditor::Paste() {
    editor_->paste();
}
void TCodeEditor::SelectAll() {
    editor_->selectAll();
}
void TCodeEditor::Clear() {
    ReplaceText({});
}

void TCodeEditor::UpdateLineNumbers() {
    const QString widest = QString::number(std::max(editor_->lines(), 10)) + u'0';
    editor_->setMarginWidth(0, widest);
}

void TCodeEditor::ShowHint(int position, const QPoint& point) {
    if (position < 0) return;
    const TCodeWord* word = FindWord(editor_->wordAtPoint(point));
    if (word && isActiveWindow()) hint_->ActivateHint(editor_->viewport()->mapToGlobal(point), word->Hint);
}

void TCodeEditor::ShowCompletions() {
    int line = 0;
    int index = 0;
    editor_->getCursorPosition(&line, &index);
    const QString before = editor_->text(line).first(index);
    qsizetype begin = before.size();
    while (begin > 0 && IsWordCharacter(before[begin - 1]))
        --begin;
    const QString typed = before.sliced(begin);
    // Chinese field names are short, so one character is enough.
    const bool isLatin = !typed.isEmpty() && typed.front().unicode() < 0x80;
    if (typed.isEmpty() || typed.front().isDigit() || (isLatin && typed.size() < FewestLetters)) return;
    // After a whole word, Enter is meant as a new line.
    const auto isTyped = [&typed](const QString& name) {
        return name.trimmed().compare(typed, Qt::CaseInsensitive) == 0;
    };
    if (std::ranges::any_of(reserved_, isTyped) || std::ranges::any_of(words_, isTyped, &TCodeWord::Name))
        return CloseCompletions();
    QStringList matches;
    const auto add = [&](const QString& name) {
        if (name.startsWith(typed, Qt::CaseInsensitive) && name.size() > typed.size()) matches += name;
    };
    for (const TCodeWord& word : words_)
        add(word.Name.trimmed());
    std::ranges::for_each(reserved_, add);
    matches.removeDuplicates();
    const long length = long(typed.toUtf8().size());
    if (matches.isEmpty() ||
        !IsOnScreen(*editor_, editor_->SendScintilla(QsciScintilla::SCI_GETCURRENTPOS) - length))
        return;
    editor_->SendScintilla(QsciScintilla::SCI_AUTOCSHOW, ulong(length),
                           matches.join(u'\n').toUtf8().constData());
}

/// QScintilla deletes the completion list later. Until then, it would stay visible behind a message box.
void TCodeEditor::CloseCompletions() {
    editor_->cancelList();
    for (QListWidget* list : editor_->findChildren<QListWidget*>())
        list->hide();
}

void TCodeEditor::ShowContextMenu(const QPoint& point) {
    QMenu menu(this);
    const auto add = [&](const QString& text, void (TCodeEditor::*command)(), bool enabled) {
        menu.addAction(text, this, command)->setEnabled(enabled);
    };
    const bool canWrite = !editor_->isReadOnly();
    add(QStringLiteral("撤销（Ctrl+Z）"), &TCodeEditor::Undo, CanUndo());
    add(QStringLiteral("恢复撤销"), &TCodeEditor::Redo, CanRedo());
    menu.addSeparator();
    add(QStringLiteral("剪切（Ctrl+X）"), &TCodeEditor::Cut, HasSelection() && canWrite);
    add(QStringLiteral("复制（Ctrl+C）"), &TCodeEditor::Copy, HasSelection());
    add(QStringLiteral("粘贴（Ctrl+V）"), &TCodeEditor::Paste, CanPaste());
    menu.addSeparator();
    add(QStringLiteral("全选（Ctrl+A）"), &TCodeEditor::SelectAll, true);
    add(QStringLiteral("清空"), &TCodeEditor::Clear, canWrite);
    menu.exec(editor_->mapToGlobal(point));
}

}  // namespace editors
