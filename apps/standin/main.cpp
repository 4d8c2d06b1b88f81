// The stand-in exchange as a program. ./run starts it together with the terminal.

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QFileInfo>
#include <QTextStream>
#include <QTimer>

#include <atomic>
#include <csignal>

#include "platform/Paths.h"
#include "standin/Certificate.h"
#include "standin/counter/CounterDesk.h"
#include "standin/NewsServer.h"
#include "standin/SlowLine.h"
#include "standin/StandInExchange.h"
#include "standin/till/TillServer.h"
#include "standin/UpdateServer.h"
#include "standin/ZipFile.h"

namespace {

std::atomic<bool> stopAsked = false;
static_assert(std::atomic<bool>::is_always_lock_free, "a signal handler may use nothing else");

void Print(const QString& line) {
    QTextStream(stdout) << line << Qt::endl;
}

int Fail(const QString& message) {
    QTextStream(stderr) << message << Qt::endl;
    return 1;
}

/// Reads port numbers separated by commas. Returns an empty list unless there are exactly `count`.
QList<quint16> ReadPorts(const QString& text, int count) {
    QList<quint16> ports;
    for (const QString& port : text.split(u',')) {
        bool ok = false;
        ports.append(port.toUShort(&ok));
        if (!ok) return {};
    }
    return ports.size() == count ? ports : QList<quint16>();
}

/// Offers a newer version to QZVersionCheck, with a setup program that installs it, so that the whole update
/// can be tried out.
void OfferSetup(standin::TUpdateServer& server, const standin::TCertificate& publisher) {
    const QByteArray version = "20270101";
    const QByteArray program = "#!/bin/sh\ncd \"$(dirname \"$0\")\" && printf " + version +
                               " > Thegeneralversion3.ini && exec ./QZVersionCheck\n";
    server.SetWebVersion(version);
    server.SetSetup(standin::MakeZip(
        {{"QZ3Setup.exe", program, 0100755}, {"QZ3Setup.exe.p7s", standin::Sign(program, publisher)}}));
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription(
        QStringLiteral("Plays the exchange's servers on this machine. Log in as demo, demo."));
    parser.addHelpOption();
    const QCommandLineOption now(QStringLiteral("now"), QStringLiteral("Start the market's clock there."),
                                 QStringLiteral("yyyy-MM-ddTHH:mm:ss"));
    const QCommandLineOption speed(QStringLiteral("speed"), QStringLiteral("Market seconds per second."),
                                   QStringLiteral("factor"), QStringLiteral("1"));
    const QCommandLineOption ports(
        QStringLiteral("ports"), QStringLiteral("Login, futures, stock and spot port; 0 takes any free one."),
        QStringLiteral("a,b,c,d"), QStringLiteral("9100,9200,9201,9202"));
    const QCommandLineOption installed(
        QStringLiteral("installed"),
        QStringLiteral(
            "Program folder of the terminal, for the update server and the web site on port 8090."),
        QStringLiteral("folder"));
    const QCommandLineOption updateArchive(
        QStringLiteral("update"),
        QStringLiteral("A ZIP archive that Uprover shall install there; one named like x.f.zip is forced."),
        QStringLiteral("file"));
    const QCommandLineOption counterPorts(
        QStringLiteral("counter-ports"),
        QStringLiteral("Request and push port of the three trading counters, the port for commands, and the "
                       "servers for market makers and for forward contracts."),
        QStringLiteral("a,b,c,d,e,f,g,h,i"), QStringLiteral("3698,2002,3798,2102,3898,2202,3690,4098,4198"));
    const QCommandLineOption newsPort(
        QStringLiteral("news-port"),
        QStringLiteral("Port of news, of information about codes and of web pages."), QStringLiteral("port"),
        QStringLiteral("9300"));
    const QCommandLineOption tillPorts(QStringLiteral("till-ports"),
                                       QStringLiteral("Request and push port of Tillbrook's trade server."),
                                       QStringLiteral("a,b"), QStringLiteral("3998,2302"));
    const QCommandLineOption slowLine(
        QStringLiteral("slow-line"),
        QStringLiteral(
            "Seconds after which answers and quotes arrive, and for how long nothing arrives every "
            "two minutes: 0.3,5,20."),
        QStringLiteral("least,most,stall"), QStringLiteral("off"));
    parser.addOptions(
        {now, speed, ports, installed, updateArchive, counterPorts, newsPort, tillPorts, slowLine});
    parser.process(application);
    if (!standin::SetSlowLine(parser.value(slowLine).toLatin1()))
        return Fail(QStringLiteral("--slow-line takes three numbers of seconds like 0.3,5,20."));

    standin::StandInExchange exchange(standin::EMarketKind::Lifelike);
    const double factor = parser.value(speed).toDouble();
    if (!(factor > 0 && factor <= 10000)) return Fail(QStringLiteral("--speed takes a number up to 10000."));
    standin::TSec1900 from = exchange.now();
    if (parser.isSet(now)) {
        const QDateTime time = QDateTime::fromString(parser.value(now), Qt::ISODate);
        if (!time.isValid()) return Fail(QStringLiteral("--now takes a time like 2024-03-05T10:15:00."));
        from = foundation::ToSec1900(time);
    }
    exchange.run(from, factor);

    const QList<quint16> numbers = ReadPorts(parser.value(ports), 4);
    if (numbers.isEmpty()) return Fail(QStringLiteral("--ports takes four port numbers."));
    const QList<quint16> counterNumbers = ReadPorts(parser.value(counterPorts), 9);
    if (counterNumbers.isEmpty()) return Fail(QStringLiteral("--counter-ports takes nine port numbers."));

    standin::TNewsServer news(exchange.now());
    QTimer newsClock;
    QObject::connect(&newsClock, &QTimer::timeout, &application, [&] { news.SetNow(exchange.now()); });
    newsClock.start(1000);
    if (news.Server().Listen(parser.value(newsPort).toUShort()))
        exchange.setNewsPort(news.Server().GetPort());
    else
        Print(QStringLiteral("No news over HTTP: port %1 is taken.").arg(parser.value(newsPort)));

    QObject::connect(&exchange, &standin::StandInExchange::noted, &Print);
    QString error;
    if (!exchange.start({numbers[0], numbers[1], numbers[2], numbers[3]}, &error))
        return Fail(QStringLiteral("The exchange can't start: %1").arg(error));
    const standin::TPorts open = exchange.ports();
    Print(QStringLiteral("Exchange at 127.0.0.1: login %1, futures %2, stock %3, spot %4")
              .arg(open.Login)
              .arg(open.Futures)
              .arg(open.Stock)
              .arg(open.Spot));

    standin::TUpdateServer update;
    if (parser.isSet(installed)) {
        const QString folder = parser.value(installed) + u'/';
        // A new key is made each time this program starts.
        const standin::TCertificate publisher = standin::MakeCertificate();
        platform::WriteFileSafely(folder + QStringLiteral("publisher.pem"), publisher.CertPem);
        OfferSetup(update, publisher);
        if (const QString archive = parser.value(updateArchive); !archive.isEmpty())
            update.Offer(QFileInfo(archive).fileName().toUtf8(), platform::ReadWholeFile(archive), publisher);
        else
            update.SetVersion(platform::ReadWholeFile(folder + QStringLiteral("latest.txt")));
        if (!update.Server().Listen(8090)) Print(QStringLiteral("No update server: port 8090 is taken."));
    }

    standin::TTillServer till(exchange.book());
    standin::TCounterDesk counters(exchange.book());
    counters.Control(till);
    Print(counters.Listen(counterNumbers)
              ? QStringLiteral("Trading counters at ports %1").arg(parser.value(counterPorts))
              : QStringLiteral("Not all trading counters are there: a port of %1 is taken.")
                    .arg(parser.value(counterPorts)));
    const QList<quint16> tillNumbers = ReadPorts(parser.value(tillPorts), 2);
    if (tillNumbers.isEmpty() || !till.Listen(tillNumbers[0], tillNumbers[1]))
        Print(QStringLiteral("No trade server for Tillbrook: a port of %1 is taken.")
                  .arg(parser.value(tillPorts)));
    const auto followMarket = [&] {
        const standin::TSec1900 utc = exchange.now() - standin::StandInExchange::ZoneSeconds;
        counters.FollowMarket(exchange.book(), utc);
        till.FollowMarket(exchange.book(), utc, counters.DealsByItself());
    };
    followMarket();
    QTimer deals;
    QObject::connect(&deals, &QTimer::timeout, &application, followMarket);
    deals.start(2000);

    for (const int signal : {SIGTERM, SIGINT})
        std::signal(signal, [](int) { stopAsked = true; });
    QTimer watch;  // signal handlers can't call Qt, so the flag is checked regularly
    QObject::connect(&watch, &QTimer::timeout, &application, [] {
        if (stopAsked) QCoreApplication::quit();
    });
    watch.start(100);
    return QCoreApplication::exec();
}
