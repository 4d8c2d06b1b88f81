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
        const int stored = platform::XmlInt(element, QLatin1String(name), -1);
        if (stored >= 0) value = controls::ColorFromRef(static_cast<quint32>(stored));
    };
    color("BackColor", look.BackColor);
    color("TitleColor", look.TitleColor);
    color("GridColor", look.GridColor);
    color("TitleBackColor", look.TitleBackColor);
    look.TitleSize = std::max(1, platform::XmlInt(element, QStringLiteral("TitleSize"), look.TitleSize));
    look.FontSize = std::max(1, platform::XmlInt(element, QStringLiteral("FontSize"), look.FontSize));
    look.TitleName = element.attribute(QStringLiteral("TitleName"), look.TitleName);
    look.FontName = element.attribute(QStringLiteral("FontName"), look.FontName);
    look.NewStyle = platform::XmlBool(element, QStringLiteral("NewStyle"), look.NewStyle);
}

std::vector<int> ReadOffsets(const QDomElement& root, const QString& name) {
    std::vector<int> offsets;
    for (const QString& item : foundation::SplitListText(root.firstChildElement(name).text())) {
        bool isNumber = false;
        const int offset = item.toInt(&isNumber);
        // Only a rising row makes a table.
        if (!isNumber || offset < 0 || (!offsets.empty() && offset <= offsets.back())) return {};
        offsets.push_back(offset);
    }
    return offsets;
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
        ReadLook(loaded.Document.documentElement().firstChildElement(LookElement), look);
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

TDealColumns LoadDealColumns() {
    const platform::TXmlLoadResult loaded = platform::LoadXmlFile(UserFile());
    const QDomElement root = loaded.Document.documentElement();
    const auto list = [&root](const char* name) {
        return foundation::SplitListText(root.firstChildElement(QLatin1String(name)).text());
    };
    return {list("HaveAllAttributes"), list("NoHaveAllAttributes"), list("SHeads"),
            ReadOffsets(root, QStringLiteral("DDHeadWidth")),
            ReadOffsets(root, QStringLiteral("KDHeadWidth"))};
}

}  // namespace details
