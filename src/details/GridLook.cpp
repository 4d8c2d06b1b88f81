#include "details/GridLook.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

#include "controls/WholeNumberBox.h"
#include "details/DetailTexts.h"
#include "dialogs/ColorBox.h"
#include "dialogs/OkCancelForm.h"
#include "platform/Paths.h"

namespace details {

namespace {

const QString Section = QStringLiteral("DetailData");
constexpr int LeastRowHeight = 5, MostRowHeight = 200;

struct TStyleName {
    const char* Name;
    bool (QFont::*Get)() const;
    void (QFont::*Set)(bool);
};
constexpr TStyleName StyleNames[] = {{"fsBold", &QFont::bold, &QFont::setBold},
                                     {"fsItalic", &QFont::italic, &QFont::setItalic},
                                     {"fsUnderline", &QFont::underline, &QFont::setUnderline},
                                     {"fsStrikeOut", &QFont::strikeOut, &QFont::setStrikeOut}};

/// Calls `visit` for each colour, with the end of its key in the settings file.
template <typename TLook, typename TVisit>
void VisitColors(TLook& look, TVisit&& visit) {
    visit("BkColor", look.Color);
    visit("SelBkColor", look.SelColor);
    visit("SepColor", look.SepColor);
    visit("ComeBackColor", look.ComeBackColor);
    visit("TitleColor", look.Font.Color);
}

class TFrmDetailDataColorSet : public dialogs::TOkCancelForm {
public:
    TFrmDetailDataColorSet(TOwnerDrawGrid& grid, const QString& title, QWidget* parent)
        : TOkCancelForm(title, parent), grid_(grid), look_(grid.Look()) {
        auto* form = new QFormLayout;
        form->setLabelAlignment(Qt::AlignRight);
        AddColor(*form, "TFrmDetailDataColorSet1", &TDataGridLook::Color);
        AddColor(*form, "TFrmDetailDataColorSet2", &TDataGridLook::SelColor);
        auto* font = new QPushButton(look_.Font.Font.family());
        connect(font, &QPushButton::clicked, this, [this, font] {
            if (!dialogs::AskColorFont(look_.Font, this)) return;
            font->setText(look_.Font.Font.family());
            grid_.SetLook(look_);
        });
        form->addRow(Text("TFrmDetailDataColorSet3"), font);
        form->addRow(QString(), new QLabel(Text("TFrmDetailDataColorSet4")));
        AddColor(*form, "TFrmDetailDataColorSet5", &TDataGridLook::SepColor);
        AddColor(*form, "TFrmDetailDataColorSet6", &TDataGridLook::ComeBackColor);
        auto* height = new controls::TWholeNumberBox;
        height->setRange(LeastRowHeight, MostRowHeight);
        height->setValue(look_.RowHeight);
        connect(height, &QSpinBox::valueChanged, this, [this](int value) {
            look_.RowHeight = value;
            grid_.SetLook(look_);
        });
        form->addRow(Text("TFrmDetailDataColorSet7"), height);
        Contents->addLayout(form);
        ButtonOk->setText(Text("TFrmDetailDataColorSetBtn1"));
        ButtonCancel->setText(Text("TFrmDetailDataColorSetBtn2"));
    }

private:
    void AddColor(QFormLayout& form, const char* label, QColor TDataGridLook::*color) {
        auto* box = new dialogs::TColorBox;
        box->SetColor(look_.*color);
        connect(box, &dialogs::TColorBox::ColorChosen, this, [this, color](const QColor& chosen) {
            look_.*color = chosen;
            grid_.SetLook(look_);
        });
        form.addRow(Text(label), box);
    }

    TOwnerDrawGrid& grid_;
    TDataGridLook look_;
};

}  // namespace

QString GridLookFile() {
    const QString name = Text("TFrmDetailDataConfig");
    const QString file = platform::ResolvePath(platform::GetUserFolder() + name);
    for (const QString& folder : {platform::GetPrivateFolder(), platform::GetSystemFolder()}) {
        const QString delivered = platform::ResolvePath(folder + name);
        if (!QFileInfo::exists(file) && QFileInfo::exists(delivered)) QFile::copy(delivered, file);
    }
    return file;
}

bool SaveGridFile(const platform::TIniFile& file, QString* error) {
    QDir().rmdir(GridLookFile());  // only when it is an empty folder
    return file.Save(error);
}

TDataGridLook ReadGridLook(const platform::TIniFile& file, const char* prefix) {
    TDataGridLook look;
    look.Font.Color = QColor(255, 255, 0);
    const auto key = [prefix](const char* name) { return QLatin1String(prefix) + QLatin1String(name); };
    VisitColors(look, [&](const char* name, QColor& color) {
        color = controls::ColorFromText(file.ReadString(Section, key(name)), color);
    });
    QFont& font = look.Font.Font;
    font.setFamily(file.ReadString(Section, key("TextFontName"), Text("TFrmDetailDataFontName")));
    font.setPointSize(std::max(1, file.ReadInteger(Section, key("TextFontSize"), 12)));
    const QStringList styles = file.ReadString(Section, key("TextFontStyle")).split(u',');
    for (const TStyleName& style : StyleNames)
        (font.*style.Set)(styles.contains(QLatin1String(style.Name)));
    look.RowHeight = std::clamp(file.ReadInteger(Section, key("RowHeight"), look.RowHeight), LeastRowHeight,
                                MostRowHeight);
    return look;
}

void WriteGridLook(platform::TIniFile& file, const char* prefix, const TDataGridLook& look) {
    const auto key = [prefix](const char* name) { return QLatin1String(prefix) + QLatin1String(name); };
    VisitColors(look, [&](const char* name, const QColor& color) {
        file.WriteInteger(Section, key(name), static_cast<int>(controls::ColorToRef(color)));
    });
    const QFont& font = look.Font.Font;
    file.WriteString(Section, key("TextFontName"), font.family());
    file.WriteInteger(Section, key("TextFontSize"), font.pointSize());
    QString styles;
    for (const TStyleName& style : StyleNames)
        if ((font.*style.Get)()) styles += QLatin1String(style.Name) + u',';
    file.WriteString(Section, key("TextFontStyle"), styles);
    file.WriteInteger(Section, key("TextFontCharset"), 0);
    file.WriteInteger(Section, key("RowHeight"), look.RowHeight);
}

bool AskGridLook(TOwnerDrawGrid& grid, const QString& title, QWidget* parent) {
    const TDataGridLook before = grid.Look();
    TFrmDetailDataColorSet form(grid, title, parent);
    if (form.exec() == QDialog::Accepted) return true;
    grid.SetLook(before);
    return false;
}

}  // namespace details
