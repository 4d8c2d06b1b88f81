#pragma once

#include <QLineEdit>

#include <functional>

class QMenu;

namespace controls {

class TDropCheckListButton;
class TDropForm;

enum class TDropDirection { ddDown, ddUp };

/// Options of the drop-down list, which are read whenever it opens.
struct TDropOptions {
    int DropWidth = 0;  // 0: that of the field
    int DropHeight = 100;
    int DropColumns = 0;    // more than one: items side by side
    QColor DropColor = {};  // invalid: that of the field
    QFont DropFont = {};
    bool DropSorted = false;
    TDropDirection DropDirection = TDropDirection::ddDown;  // the other one if the screen has no room
    bool AutoDropWidthSize = false;                         // as wide as the widest item
    QMenu* DropDownPopupMenu = nullptr;
};

/// A field that shows the checked items of a list as one text, "[果品,蔬菜]", and opens the list for the user
/// to change them. He can't type the text, but the program can set it, which checks the items that it names.
/// `textChanged` reports every change.
class TCheckListEdit : public QLineEdit {
    Q_OBJECT
public:
    explicit TCheckListEdit(QWidget* parent = nullptr);
    ~TCheckListEdit() override;

    const QStringList& GetItems() const { return items_; }
    /// Items keep their check marks by position; new ones are unchecked.
    void SetItems(const QStringList& items);
    /// Both throw std::out_of_range if there is no such item.
    bool GetItemChecked(int index) const;
    void SetItemChecked(int index, bool checked);

    TDropOptions Drop;
    /// Whether the button has the picture of the dark style.
    void SetButtonImageVisible(bool on);

    void DropDown();
    void CloseUp();
    bool IsOpen() const { return form_ != nullptr; }

    /// Convert the text of an item to its part of the field's text, and back.
    std::function<void(QString& text)> OnCheckListItemToText;
    std::function<void(QString& text)> OnTextToCheckListItem;

Q_SIGNALS:
    /// The list has closed.
    void Close();

protected:
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QString TextOfChecked() const;
    QList<bool> CheckedByText(QString text) const;
    /// Writes the checked items to the text.
    void ShowChecked();
    void SortItems();

    QStringList items_;
    QList<bool> checked_;
    TDropCheckListButton* button_;
    TDropForm* form_ = nullptr;
    bool showing_ = false;  // `ShowChecked` is setting the text
};

}  // namespace controls
