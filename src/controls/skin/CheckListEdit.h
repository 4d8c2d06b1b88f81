#pragma once

#include <QLineEdit>

#include <functional>

class QMenu;

namespace controls {

class TDropCheckListButton;
class TDropForm;

enum class TDropDirection { ddDown, ddUp };

/// How the list opens; read at every opening.
struct TDropOptions {
    int DropWidth = 0;  // 0: the edit's
    int DropHeight = 100;
    int DropColumns = 0;    // more than one: items side by side
    QColor DropColor = {};  // invalid: the edit's
    QFont DropFont = {};
    bool DropSorted = false;
    TDropDirection DropDirection = TDropDirection::ddDown;  // turned round where the screen has no room
    bool AutoDropWidthSize = false;                         // as wide as the widest item
    QMenu* DropDownPopupMenu = nullptr;
};

/// An edit that shows the checked items of a list as one text, "[果品,蔬菜]", and opens that list for the
/// user to check. Its text can be set, which checks the items that it names, but not typed. `textChanged`
/// tells of every change.
class TCheckListEdit : public QLineEdit {
    Q_OBJECT
public:
    explicit TCheckListEdit(QWidget* parent = nullptr);
    ~TCheckListEdit() override;

    const QStringList& GetItems() const { return items_; }
    /// Items keep their check marks by position; new ones come unchecked.
    void SetItems(const QStringList& items);
    /// Both throw std::out_of_range for an index without an item.
    bool GetItemChecked(int index) const;
    void SetItemChecked(int index, bool checked);

    TDropOptions Drop;
    /// Whether the button shows the picture of the dark style.
    void SetButtonImageVisible(bool on);

    void DropDown();
    void CloseUp();
    bool IsOpen() const { return form_ != nullptr; }

    /// Turn an item's text into its part of the edit's text and back.
    std::function<void(QString& text)> OnCheckListItemToText;
    std::function<void(QString& text)> OnTextToCheckListItem;

Q_SIGNALS:
    /// The list closed.
    void Close();

protected:
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QString TextOfChecked() const;
    QList<bool> CheckedByText(QString text) const;
    /// Puts the checked items into the text.
    void ShowChecked();
    void SortItems();

    QStringList items_;
    QList<bool> checked_;
    TDropCheckListButton* button_;
    TDropForm* form_ = nullptr;
    bool showing_ = false;  // the text is being written from the check marks
};

}  // namespace controls
