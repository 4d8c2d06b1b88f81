#pragma once

#include <QGroupBox>

class QCheckBox;
class QListWidget;
class QPushButton;

namespace tradeprog {
class TOrderDesk;
}

namespace tradeprog::money {

/// The codes that the order panels offer when the user keeps to some: a group of the options page. Each
/// change is written to CONFIG.INI at once.
class TFavouriteCodes : public QGroupBox {
    Q_OBJECT
public:
    explicit TFavouriteCodes(TOrderDesk& desk);

private:
    void FillAll();
    QStringList Chosen() const;
    void Add(bool onlySelected);
    void Save();
    /// Gives the order panels what holds now.
    void Apply(bool clear = false);

    TOrderDesk& desk_;
    QCheckBox* CheckBoxacceptcodes;
    QListWidget* ButtonListbox1;
    QListWidget* ButtonListbox2;
    QList<QPushButton*> buttons_;
};

}  // namespace tradeprog::money
