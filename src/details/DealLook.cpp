#include "details/DealLook.h"

#include "controls/Colors.h"
#include "details/DetailTexts.h"
#include "foundation/Files.h"
#include "foundation/Texts.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace details {

namespace {

const QString LookElement = QStringLiteral("AcceptList");

QString UserFile() {
    return platform::GetUserFolder() + QStringLiteral("PriceLabel/AcceptList.xml");
}

void ReadLook(const QDomElement& element, TDealLook& look) {
    const auto color = [&](const char* name, QColor& value) {
        value = controls::ColorFromText(element.attribute(QLatin1String(name)), value);
    };
    color("BackColor", look.BackColor);
    color("TitleColor", look.TitleColor);
    color("GridColor", look.GridColor);
    color("TitleBackColor", look.TitleBackColor);
    const auto size = [&element](const char* name, int present) {
        return std::clamp(platform::XmlInt(element, QLatin1String(name), present), TDealLook::SmallestFont,
                          72);
    };
    look.TitleSize = size("TitleSize", look.TitleSize);
    look.FontSize = size("FontSize", look.FontSize);
    look.TitleName = element.attribute(QStringLiteral("TitleName"), look.TitleName);
    look.FontName = element.attribute(QStringLiteral("FontName"), look.FontName);
    look.NewStyle = platform::XmlBool(element, QStringLiteral("NewStyle"), look.NewStyle);
}

std::vector<int> ReadOffsets(const QDomElement& root, const QString& name) {
    std::vector<int> offsets;
    for (const QString& item : foundation::SplitListText(root.firstChildElement(name).text())) {
        bool isNumber = false;
        const int offset = item.toInt(&isNumber);
        // Offsets that don't increase can't be used.
        if (!isNumber || offset < 0 || (!offsets.empty() && offset <= offsets.back())) return {};
        offsets.push_back(offset);
    }
    return offsets;
}

/// Reads the columns that the file has; the others stay as they are.
void ReadColumns(const QDomElement& root, TDealColumns& columns) {
    const auto list = [&root](const char* name, QStringList& items) {
        const QDomElement element = root.firstChildElement(QLatin1String(name));
        if (!element.isNull()) items = foundation::SplitListText(element.text());
    };
    list("HaveAllAttributes", columns.FullMarkets);
    list("NoHaveAllAttributes", columns.ShortMarkets);
    QStringList heads;
    list("SHeads", heads);
    columns.OtherHeads = heads + columns.OtherHeads.mid(heads.size());
    const auto offsets = [&root](const char* name, std::vector<int>& present) {
        if (!root.firstChildElement(QLatin1String(name)).isNull())
            present = ReadOffsets(root, QLatin1String(name));
    };
    offsets("DDHeadWidth", columns.MinuteOffsets);
    offsets("KDHeadWidth", columns.BarOffsets);
}

}  // namespace

QString TDealLook::TitleFamily() const {
    return TitleName.isEmpty() ? Text("ST") : TitleName;
}

QString TDealLook::RowFamily() const {
    return FontName.isEmpty() ? TitleFamily() : FontName;
}

TDealLook LoadDealLook(const QString& style) {
    TDealLook look;
    const QString styleFile =
        style.isEmpty() ? QString() : foundation::GetPageCssPath(style, QStringLiteral("AcceptList.xml"));
    for (const QString& file : {UserFile(), styleFile}) {
        if (file.isEmpty()) continue;
        const platform::TXmlLoadResult loaded = platform::LoadXmlFile(file);
        const QDomElement root = loaded.Document.documentElement();
        ReadLook(root.firstChildElement(LookElement), look);
        ReadColumns(root, look.Columns);
    }
    look.PriceColors = datacenter::LoadStockColors(style);
    return look;
}

bool SaveDealLook(const TDealLook& look, QString* error) {
    platform::TXmlLoadResult loaded = platform::LoadXmlFile(UserFile());
    QDomElement element = loaded.Document.documentElement().firstChildElement(LookElement);
    if (element.isNull()) return true;
    const auto color = [&](const char* name, const QColor& value) {
        element.setAttribute(QLatin1String(name), QString::number(controls::ColorToRef(value)));
    };
    color("BackColor", look.BackColor);
    color("TitleColor", look.TitleColor);
    color("GridColor", look.GridColor);
    color("TitleBackColor", look.TitleBackColor);
    element.setAttribute(QStringLiteral("TitleSize"), look.TitleSize);
    element.setAttribute(QStringLiteral("TitleName"), look.TitleName);
    element.setAttribute(QStringLiteral("FontName"), look.FontName);
    element.setAttribute(QStringLiteral("FontSize"), look.FontSize);
    element.setAttribute(QStringLiteral("NewStyle"), platform::XmlBoolText(look.NewStyle));
    return platform::SaveXmlFile(UserFile(), loaded.Document, error);
}

}  // namespace details
