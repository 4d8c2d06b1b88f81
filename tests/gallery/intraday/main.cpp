// Shows the intraday chart on a stand-in exchange whose time runs fast: gallery_intraday [<option> ...]
// The options, with examples:
//   --code "1|cu03"  --compare "1|cu04"  --lower 相对强弱指标  --days 3  --cross  --mini  --tick
//   --now 2024-03-04T10:15  --speed 60  --size 900x600  --look 2013风格  --shot picture.png
// With --shot, the window is saved as a picture and the program ends.

#include "intraday/page/DailyPanel.h"
#include "intraday/tick/TickPanel.h"
#include "support/LivePages.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QDir>
#include <QMenu>
#include <QTest>

#include <iostream>

using datacenter::ParseCodeKey;

namespace {

void CopyFolder(const QString& from, const QString& to) {
    QDir().mkpath(to);
    for (const QFileInfo& entry : QDir(from).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
        const QString target = to + u'/' + entry.fileName();
        if (entry.isDir())
            CopyFolder(entry.filePath(), target);
        else
            QFile::copy(entry.filePath(), target);
    }
}

}  // namespace

int main(int argc, char** argv) {
    qputenv("TZ", "CST-8");
    tzset();
    QApplication application(argc, argv);
    QApplication::setFont(QFont(QStringLiteral("Noto Sans CJK SC"), 9));
    QCommandLineParser options;
    for (const char* name : {"shot", "code", "size", "look", "now", "days", "compare", "lower", "speed"})
        options.addOption({QLatin1String(name), {}, QLatin1String("value")});
    for (const char* name : {"cross", "mini", "tick", "menu"})
        options.addOption(QCommandLineOption(QLatin1String(name)));
    options.process(application);
    const auto value = [&](const char* name, const char* otherwise) {
        const QString text = options.value(QLatin1String(name));
        return text.isEmpty() ? QString::fromUtf8(otherwise) : text;
    };

    const QTemporaryDir program;
    CopyFolder(QStringLiteral(DEPLOY_FOLDER), program.path());
    platform::SetAppFolder(program.path());
    const foundation::TSec1900 now =
        foundation::ToSec1900(QDateTime::fromString(value("now", "2024-03-05T14:20"), Qt::ISODate));
    TLivePages live;
    if (!live.Connect(now)) return 1;
    const QStringList size = value("size", "900x600").split(u'x');
    if (options.isSet(QStringLiteral("tick"))) {
        intraday::TTickPanel2 page(live.Market.Services());
        live.Add(page);
        page.SetStyle(value("look", "2013风格"));
        page.resize(size.value(0).toInt(), size.value(1).toInt());
        page.SetCode(ParseCodeKey(value("code", "1|cu03")));
        page.show();
        live.Subscribe();
        WaitFor([&] { return page.Graphic().Chart.ValueCount() > 0; }, 3000);
        if (options.isSet(QStringLiteral("lower"))) page.ShowLower(value("lower", ""));
        if (options.isSet(QStringLiteral("cross"))) {
            page.Graphic().Chart.Cursor = {400, 200};
            page.Graphic().Chart.SetCrosshairShown(true);
        }
        if (options.isSet(QStringLiteral("shot"))) {
            QTest::qWait(300);
            return page.grab().save(value("shot", "")) ? 0 : 1;
        }
        live.Exchange.run(now, value("speed", "60").toDouble());
        return QApplication::exec();
    }
    const bool isMini = options.isSet(QStringLiteral("mini"));
    intraday::TDailyPanel page(live.Market.Services(), nullptr, isMini);
    live.Add(page);
    page.LoadSettings({});
    page.SetStyle(value("look", "2013风格"));
    page.resize(size.value(0).toInt(), size.value(1).toInt());
    page.SetCode(ParseCodeKey(value("code", "1|cu03")));
    page.show();
    live.Subscribe();
    const auto isFull = [&] { return page.Graphic().Chart.ValueCount() > 0; };
    if (!WaitFor(isFull, 3000)) std::cerr << "no minutes came\n";
    for (int days = value("days", "1").toInt(); days > 1; --days)
        page.Graphic().Chart.Events.OnUpDownKey(false);
    if (options.isSet(QStringLiteral("compare"))) {
        page.View().StartCompare(ParseCodeKey(value("compare", "")));
    }
    if (options.isSet(QStringLiteral("lower"))) page.View().ChooseLowerIndicator(value("lower", ""));
    if (options.isSet(QStringLiteral("cross"))) {
        const QPointF middle = page.Graphic().Chart.Frame.center() - QPointF(60, 120);
        page.Graphic().Chart.Cursor = middle;
        page.Graphic().Chart.SetCrosshairShown(true);
    }
    QMenu menu;
    if (options.isSet(QStringLiteral("menu"))) {
        page.FillMenu(menu);
        menu.popup({200, 50});
    }
    if (options.isSet(QStringLiteral("shot"))) {
        QTest::qWait(600);
        if (menu.isVisible()) return menu.grab().save(value("shot", "")) ? 0 : 1;
        page.grab().save(value("shot", ""));
        return 0;
    }
    live.Exchange.run(now, value("speed", "60").toDouble());
    return QApplication::exec();
}
