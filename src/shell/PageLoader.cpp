#include "shell/PageLoader.h"

#include <QFileInfo>
#include <QHash>
#include <QPainter>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"
#include "shell/Guard.h"

namespace shell {
namespace {

/// A placeholder for a page class that this version doesn't have.
class TMissingPage : public QWidget {
public:
    TMissingPage(const QString& className, QWidget* parent) : QWidget(parent), className_(className) {}

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), controls::theme::Window);
        const QString caption = TPageLoader::ClassCaption(className_);
        painter.setPen(controls::theme::DimText);
        painter.setFont(controls::UiFont(3));
        if (caption != className_) painter.drawText(rect().adjusted(0, 0, 0, -26), Qt::AlignCenter, caption);
        painter.setFont(controls::UiFont());
        painter.drawText(rect().adjusted(0, 26, 0, 0), Qt::AlignCenter, className_);
    }

private:
    QString className_;
};

/// "Price.XML" for the first component that uses it, "Price_2.XML" for the second.
QString NumberedFile(const QString& file, int number) {
    if (number < 2) return file;
    const QFileInfo info(file);
    return QStringLiteral("%1_%2.%3").arg(info.completeBaseName()).arg(number).arg(info.suffix());
}

QString FindNumberedSettings(const TPagePlace& place, const QString& settingsFile, const QString& ownFile) {
    const QString own = TDeskFolders::FindSettings(place.Desk, place.Page, ownFile);
    return own.isEmpty() ? TDeskFolders::FindSettings(place.Desk, place.Page, settingsFile) : own;
}

/// The settings of a component without a settings file: its attributes in the page file.
QDomElement OwnAttributes(QDomDocument& document, const TPlacedClass& placed) {
    QDomElement element = document.createElement(placed.Name);
    document.appendChild(element);
    for (const auto& [name, value] : placed.Properties)
        element.setAttribute(name, value);
    return element;
}

QDomElement SettingsNode(const pages::TPageClass& pageClass, const QDomDocument& document) {
    return pageClass.SettingsNode ? pageClass.SettingsNode(document) : document.documentElement();
}

}  // namespace

QString TPageLoader::ClassCaption(const QString& className) {
    static const QHash<QString, QString> captions{
        {QStringLiteral("TZorvanPriceManager"), QStringLiteral("报价表")},
        {QStringLiteral("TChartPanel"), QStringLiteral("K线图")},
        {QStringLiteral("TMiniChartPanel"), QStringLiteral("K线图(小图)")},
        {QStringLiteral("TDailyPanel"), QStringLiteral("分时图")},
        {QStringLiteral("TMiniDailyPanel"), QStringLiteral("分时图(小图)")},
        {QStringLiteral("TTickPanel2"), QStringLiteral("闪电图")},
        {QStringLiteral("TAcceptListGraph"), QStringLiteral("成交明细")},
        {QStringLiteral("TDetailData"), QStringLiteral("成交明细表")},
        {QStringLiteral("TPricesStats"), QStringLiteral("价格统计(小图)")},
        {QStringLiteral("TPricesStats1"), QStringLiteral("价格统计(大图)")},
        {QStringLiteral("TOXPanel"), QStringLiteral("OX图")},
        {QStringLiteral("TMuchyearPanel"), QStringLiteral("分年叠加")},
        {QStringLiteral("TDifferentPriceDraw"), QStringLiteral("分价表")},
        {QStringLiteral("TNewsGraph_new"), QStringLiteral("资讯")},
        {QStringLiteral("TNewsF10"), QStringLiteral("公司资讯")},
        {QStringLiteral("TWebPanel"), QStringLiteral("网页")},
        {QStringLiteral("TTestPanel"), QStringLiteral("测试面板")},
    };
    return foundation::GetLanguageText(QStringLiteral("LName_PageClass_") + className,
                                       captions.value(className, className));
}

std::unique_ptr<TPageSlot> TPageLoader::Create(const TPlacedClass& placed, QWidget* parent,
                                               const TPagePlace& place, QSet<QString>& filesInUse) {
    auto slot = std::make_unique<TPageSlot>();
    slot->Placed = placed;
    const pages::TPageClass* pageClass = registry_.Find(placed.Name);
    if (pageClass != nullptr)
        RunGuarded("TPageLoader", [&] { slot->Widget = pageClass->Create(parent, services_); });
    if (slot->Widget == nullptr) {
        slot->Widget = new TMissingPage(placed.Name, parent);
        return slot;
    }

    onCreated_(slot->Widget);
    auto* properties = dynamic_cast<pages::IPanelProperties*>(slot->Widget.data());
    if (properties != nullptr && !placed.Content.isNull())
        RunGuarded("Read", [&] { properties->Read(placed.Content); });
    slot->Component = dynamic_cast<pages::IPageComponent*>(slot->Widget.data());
    if (slot->Component != nullptr) Begin(*slot, *pageClass, place, filesInUse);
    return slot;
}

void TPageLoader::Begin(TPageSlot& slot, const pages::TPageClass& pageClass, const TPagePlace& place,
                        QSet<QString>& filesInUse) {
    slot.ReloadOnCode = pageClass.ReloadOnCode;
    slot.ReloadOnRefresh = pageClass.ReloadOnRefresh;
    if (!pageClass.SettingsFile.isEmpty()) {
        const auto target = [&] {
            slot.SettingsFile = NumberedFile(pageClass.SettingsFile, slot.Placed.Number);
            return TDeskFolders::SettingsForSaving(place.Desk, place.Page, slot.SettingsFile);
        };
        while (filesInUse.contains(target()))
            ++slot.Placed.Number;
        filesInUse.insert(target());
    }
    RunGuarded("TPageLoader", [&] {
        slot.Component->SetMainForm(&mainForm_);
        slot.Component->SetUseSelfCode(slot.Placed.UseSelfCode);
        LoadSettings(slot, pageClass, place);
        if (!place.Style.isEmpty()) slot.Component->SetStyle(place.Style);
    });
    const bool own = slot.Placed.UseSelfCode && !slot.Placed.Code.IsEmpty();
    if (own || TakesDeskCode(slot, place.Code)) GivePageCode(slot, own ? slot.Placed.Code : place.Code);
}

void TPageLoader::LoadSettings(TPageSlot& slot, const pages::TPageClass& pageClass, const TPagePlace& place) {
    if (pageClass.SettingsFile.isEmpty()) {
        QDomDocument document;
        return slot.Component->LoadSettings(OwnAttributes(document, slot.Placed));
    }

    const QString path = FindNumberedSettings(place, pageClass.SettingsFile, slot.SettingsFile);
    const QString name = QFileInfo(pageClass.SettingsFile).completeBaseName();
    platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    QDomElement node = SettingsNode(pageClass, file.Document);
    if (path.isEmpty()) {
        foundation::GetDialogs().ShowMessage(QStringLiteral("无%1配置").arg(name));
    } else if (node.isNull()) {
        foundation::GetDialogs().ShowMessage(QStringLiteral("%1配置异常").arg(name));
        file = platform::LoadXmlFile(TDeskFolders::DefaultSettings(pageClass.SettingsFile));
        node = SettingsNode(pageClass, file.Document);
    }
    slot.Component->LoadSettings(node);
    if (pageClass.ReloadAfterSettings) slot.Component->Reload();
}

void TPageLoader::Save(TPageSlot& slot, const TPagePlace& place) {
    if (slot.Widget == nullptr) return;
    if (auto* properties = dynamic_cast<pages::IPanelProperties*>(slot.Widget.data())) {
        QStringList lines;
        properties->AddProperties(lines);
        slot.Placed.Properties.clear();
        for (const QString& line : lines)
            slot.Placed.Properties.append({line.section(u'=', 0, 0), line.section(u'=', 1)});
        QDomDocument document;  // must exist while the component writes into its element
        slot.Placed.Content = document.createElement(slot.Placed.Name);
        document.appendChild(slot.Placed.Content);
        properties->Write(slot.Placed.Content);
    }
    if (slot.Component == nullptr) return;

    slot.Placed.UseSelfCode = slot.Component->GetUseSelfCode();
    if (slot.Placed.UseSelfCode) {
        const datacenter::TQuoteCode code = slot.Component->GetCode();
        if (!code.IsEmpty()) slot.Placed.Code = code;
        // A page may have cleared its code in `GetCode`. The others aren't given theirs again, as they would
        // load it anew.
        if (slot.Component->GetCode() != slot.Placed.Code) slot.Component->SetCode(slot.Placed.Code);
    }
    if (!slot.SettingsFile.isEmpty()) return SaveSettings(slot, place);

    QDomDocument document;
    const QDomElement node = OwnAttributes(document, slot.Placed);
    slot.Component->SaveSettings(node);
    slot.Placed.Properties.clear();
    const QDomNamedNodeMap attributes = node.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        slot.Placed.Properties.append({attributes.item(i).nodeName(), attributes.item(i).nodeValue()});
}

void TPageLoader::SaveSettings(TPageSlot& slot, const TPagePlace& place) const {
    const pages::TPageClass& pageClass = *registry_.Find(slot.Placed.Name);
    platform::TXmlLoadResult file =
        platform::LoadXmlFile(FindNumberedSettings(place, pageClass.SettingsFile, slot.SettingsFile));
    if (file.State == platform::EXmlLoad::Damaged) return;
    if (file.State == platform::EXmlLoad::Missing) {
        // Three nested elements, as deep as any page looks for its settings.
        QDomNode at = file.Document;
        for (const QString& name : {QStringLiteral("Settings"), QStringLiteral("Panel"), slot.Placed.Name})
            at = at.appendChild(file.Document.createElement(name));
    }
    const QDomElement node = SettingsNode(pageClass, file.Document);
    if (node.isNull()) return;
    slot.Component->SaveSettings(node);
    QString error;
    const QString target = TDeskFolders::SettingsForSaving(place.Desk, place.Page, slot.SettingsFile);
    if (!platform::SaveXmlFile(target, file.Document, &error)) foundation::ReportUnsaved(error);
}

}  // namespace shell
