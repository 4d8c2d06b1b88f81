#pragma once

#include <QGroupBox>

class QCheckBox;
class QListWidget;
class QPushButton;

namespace tradeprog {
class TOrderDesk;
}

namespace tradeprog::money {

/// A group of the options page, in which the user can limit the codes that the order panels offer. They are
/// kept in CONFIG.INI.
class TFavouriteCodes : public QGroupBox {
    Q_OBJECT
public:
    explicit TFavouriteCodes(TOrderDesk& desk);

private:
    void FillAll();
    QStringList Chosen() const;
    void Add(bool onlySelected);
    /// Saves what has changed here: another program in this folder may have changed the rest.
    void Save();
    /// Passes the present choice to the order panels.
    void Apply(bool clear = false);

    TOrderDesk& desk_;
    QCheckBox* CheckBoxacceptcodes;
    QListWidget* ButtonListbox1;
    QListWidget* ButtonListbox2;
    QList<QPushButton*> buttons_;
    bool storedSwitch_;
    QStringList storedCodes_;
};

}  // namespace tradeprog::money
