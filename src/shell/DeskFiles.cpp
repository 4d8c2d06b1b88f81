#include "shell/DeskFiles.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>
#include <numeric>

#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace shell {
namespace {

constexpr int MaxDepth = 16;

TPlacedClass ReadClass(const QDomElement& element) {
    TPlacedClass placed;
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i) {
        const QDomAttr attribute = attributes.item(i).toAttr();
        const QString name = attribute.name();
        if (name == QStringLiteral("CalssName"))
            placed.Name = attribute.value();
        else if (name == QStringLiteral("DBClickPage"))
            placed.DBClickPage = attribute.value();
        else if (name == QStringLiteral("Code"))
            placed.Code = datacenter::ParseCodeKey(attribute.value());
        else if (name == QStringLiteral("UseSelfCode"))
            placed.UseSelfCode = platform::XmlBool(element, name);
        else if (name == QStringLiteral("OnlyCode"))
            placed.OnlyCode = platform::XmlBool(element, name);
        else if (name == QStringLiteral("Market"))
            placed.Market = platform::XmlInt(element, name, -1);
        else if (name == QStringLiteral("Number"))
            placed.Number = std::max(1, platform::XmlInt(element, name, 1));
        else
            placed.Properties.append({name, attribute.value()});
    }
    placed.Content = element.firstChildElement();
    return placed;
}

void WriteClass(QDomElement parent, const TPlacedClass& placed) {
    QDomDocument document = parent.ownerDocument();
    QDomElement element = document.createElement(QStringLiteral("Class"));
    element.setAttribute(QStringLiteral("CalssName"), placed.Name);
    element.setAttribute(QStringLiteral("UseSelfCode"), platform::XmlBoolText(placed.UseSelfCode));
    if (placed.OnlyCode) element.setAttribute(QStringLiteral("OnlyCode"), platform::XmlBoolText(true));
    if (placed.Market >= 0) element.setAttribute(QStringLiteral("Market"), placed.Market);
    if (placed.UseSelfCode && !placed.Code.IsEmpty())
        element.setAttribute(QStringLiteral("Code"), datacenter::MakeCodeKey(placed.Code));
    if (!placed.DBClickPage.isEmpty())
        element.setAttribute(QStringLiteral("DBClickPage"), placed.DBClickPage);
    if (placed.Number > 1) element.setAttribute(QStringLiteral("Number"), placed.Number);
    for (const auto& [name, value] : placed.Properties)
        element.setAttribute(name, value);
    if (!placed.Content.isNull()) element.appendChild(document.importNode(placed.Content, true));
    parent.appendChild(element);
}

TPanelLayout ReadPanel(const QDomElement& element, int depth) {
    TPanelLayout panel;
    panel.Size = std::clamp(element.attribute(QStringLiteral("Size")).toDouble(), 0.0, 100.0);
    for (QDomElement child = element.firstChildElement(); !child.isNull();
         child = child.nextSiblingElement()) {
        if (child.tagName() == QStringLiteral("Class"))
            panel.Classes.push_back(ReadClass(child));
        else if (child.tagName() == QStringLiteral("Panel") && depth < MaxDepth)
            panel.Panels.push_back(ReadPanel(child, depth + 1));
    }
    if (panel.Panels.empty()) return panel;

    const bool stacked = element.attribute(QStringLiteral("Split")).toUpper() == QStringLiteral("V");
    panel.Split = stacked ? ESplit::Stacked : ESplit::SideBySide;
    if (!panel.Classes.empty()) {  // components beside inner panels get a cell of their own
        TPanelLayout cell;
        cell.Classes.swap(panel.Classes);
        panel.Panels.push_back(std::move(cell));
    }
    return panel;
}

void WritePanel(QDomElement parent, const TPanelLayout& panel, bool root) {
    QDomElement element = parent.ownerDocument().createElement(QStringLiteral("Panel"));
    if (root)
        element.setAttribute(QStringLiteral("Align"), QStringLiteral("client"));
    else if (panel.Size > 0)
        element.setAttribute(QStringLiteral("Size"), QString::number(panel.Size, 'g', 4));
    if (panel.Split != ESplit::None)
        element.setAttribute(QStringLiteral("Split"),
                             panel.Split == ESplit::Stacked ? QStringLiteral("V") : QStringLiteral("H"));
    parent.appendChild(element);
    for (const TPlacedClass& placed : panel.Classes)
        WriteClass(element, placed);
    for (const TPanelLayout& child : panel.Panels)
        WritePanel(element, child, false);
}

QString DeskPath(const QString& desk, const QString& file) {
    return platform::AppPath(QStringLiteral("newpages/%1/%2").arg(desk, file));
}

QString ConfigPath(const QString& desk) {
    return DeskPath(desk, QStringLiteral("DesktopConfig.xml"));
}

QString ControlPath(const QString& folder, const QString& file) {
    return platform::AppPath(QStringLiteral("NewPages_Control/%1/%2").arg(folder, file));
}

QStringList PagesInFolder(const QString& desk) {
    QStringList pages;
    const QDir folder(DeskPath(desk, QStringLiteral("pages")));
    for (const QFileInfo& file : folder.entryInfoList({QStringLiteral("*.xml")}, QDir::Files, QDir::Name))
        pages.append(file.completeBaseName());
    return pages;
}

bool CopyFolder(const QString& from, const QString& to, QString* error) {
    for (const QFileInfo& entry : QDir(from).entryInfoList(QDir::Files | QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString target = to + u'/' + entry.fileName();
        const bool copied = entry.isDir() ? CopyFolder(entry.filePath(), target, error)
                                          : platform::WriteFileSafely(
                                                target, platform::ReadWholeFile(entry.filePath()), error);
        if (!copied) return false;
    }
    return true;
}

}  // namespace

std::vector<double> PanelShares(const TPanelLayout& panel) {
    std::vector<double> shares;
    for (const TPanelLayout& child : panel.Panels)
        shares.push_back(child.Size > 0 ? child.Size : 100.0 / static_cast<double>(panel.Panels.size()));
    const double sum = std::accumulate(shares.begin(), shares.end(), 0.0);
    for (double& share : shares)
        share *= 100 / sum;
    return shares;
}

bool LoadPageLayout(const QString& path, TPanelLayout& layout, QString* error) {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    const QDomElement root = file.Document.documentElement().firstChildElement(QStringLiteral("Panel"));
    if (root.isNull()) {
        if (error)
            *error = file.Error.isEmpty() ? QStringLiteral("页面“%1”的文件不存在或没有内容。")
                                                .arg(QFileInfo(path).completeBaseName())
                                          : file.Error;
        return false;
    }
    layout = ReadPanel(root, 0);
    return true;
}

bool SavePageLayout(const QString& path, const TPanelLayout& layout, QString* error) {
    QDomDocument document;
    QDomElement page = document.createElement(QStringLiteral("Page"));
    document.appendChild(page);
    WritePanel(page, layout, true);
    return platform::SaveXmlFile(path, document, error);
}

QStringList TDeskFolders::ListDesks() {
    return QDir(platform::AppPath(QStringLiteral("newpages")))
        .entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name);
}

QString TDeskFolders::PagePath(const QString& desk, const QString& page) {
    return DeskPath(desk, QStringLiteral("pages/%1.xml").arg(page));
}

TDeskConfig TDeskFolders::LoadConfig(const QString& desk) {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(ConfigPath(desk));
    TDeskConfig config;
    config.Damage = file.Error;
    const QDomElement root = file.Document.documentElement();
    config.Style = root.attribute(QStringLiteral("Style"));
    config.ActivePage = root.attribute(QStringLiteral("Active"));
    config.Code = datacenter::ParseCodeKey(root.attribute(QStringLiteral("Code")));
    for (QDomElement page = root.firstChildElement(QStringLiteral("Page")); !page.isNull();
         page = page.nextSiblingElement(QStringLiteral("Page"))) {
        const QString name = QFileInfo(page.attribute(QStringLiteral("File"))).completeBaseName();
        if (IsUsableName(name) && !config.Pages.contains(name)) config.Pages.append(name);
    }
    if (root.isNull()) config.Pages = PagesInFolder(desk);
    return config;
}

bool TDeskFolders::SaveConfig(const QString& desk, const TDeskConfig& config, QString* error) {
    if (!config.Damage.isEmpty()) return true;
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("Desktop"));
    document.appendChild(root);
    root.setAttribute(QStringLiteral("Style"), config.Style);
    root.setAttribute(QStringLiteral("Active"), config.ActivePage);
    root.setAttribute(QStringLiteral("Code"), datacenter::MakeCodeKey(config.Code));
    for (const QString& name : config.Pages) {
        QDomElement page = document.createElement(QStringLiteral("Page"));
        page.setAttribute(QStringLiteral("File"), name + QStringLiteral(".xml"));
        root.appendChild(page);
    }
    return platform::SaveXmlFile(ConfigPath(desk), document, error);
}

QString TDeskFolders::FindSettings(const QString& desk, const QString& page, const QString& file) {
    for (const QString& path :
         {ControlPath(desk + u'/' + page, file), ControlPath(desk, file), DefaultSettings(file)})
        if (QFileInfo(path).isFile()) return path;
    return {};
}

QString TDeskFolders::DefaultSettings(const QString& file) {
    return ControlPath(QStringLiteral("default"), file);
}

QString TDeskFolders::SettingsForSaving(const QString& desk, const QString& page, const QString& file) {
    const bool shared = file.startsWith(QStringLiteral("Price."), Qt::CaseInsensitive);
    return ControlPath(shared ? desk : desk + u'/' + page, file);
}

bool TDeskFolders::CopyDesk(const QString& from, const QString& to, QString* error) {
    // The files are copied to a temporary folder and moved at the end, so that a full disk or a crash leaves
    // no incomplete desktop. `newpages` comes last, because `ListDesks` lists its folders.
    const QString begun = platform::AppPath(QStringLiteral("NewDesktop.tmp"));
    QDir(begun).removeRecursively();
    bool ok = true;
    for (const QString& folder : {QStringLiteral("NewPages_Control"), QStringLiteral("newpages")})
        ok = ok && QDir().mkpath(begun + u'/' + folder) &&
             CopyFolder(platform::AppPath(folder + u'/' + from), begun + u'/' + folder, error);
    for (const QString& folder : {QStringLiteral("NewPages_Control"), QStringLiteral("newpages")}) {
        if (!ok) break;
        const QString target = platform::AppPath(folder) + u'/' + to;
        QDir(target).removeRecursively();  // settings left by a deleted desktop of this name
        ok = QDir().mkpath(platform::AppPath(folder)) && QDir().rename(begun + u'/' + folder, target);
    }
    QDir(begun).removeRecursively();
    if (!ok && error->isEmpty()) *error = QStringLiteral("无法写入桌面“%1”的文件。").arg(to);
    return ok;
}

bool TDeskFolders::IsUsableName(const QString& name) {
    constexpr int MaxLength = 60;
    if (name.isEmpty() || name.size() > MaxLength || name.trimmed() != name || name.startsWith(u'.') ||
        name.endsWith(u'.'))
        return false;
    return std::none_of(name.begin(), name.end(), [](QChar character) {
        return character < u' ' || QStringView(u"\\/:*?\"<>|").contains(character);
    });
}

}  // namespace shell
