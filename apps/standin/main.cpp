// The stand-in exchange as a program: ./run starts it beside the terminal.

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QTextStream>
#include <QTimer>

#include <atomic>
#include <csignal>

#include "standin/StandInExchange.h"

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
    parser.addOptions({now, speed, ports});
    parser.process(application);

    standin::StandInExchange exchange;
    const double factor = parser.value(speed).toDouble();
    if (!(factor > 0 && factor <= 10000)) return Fail(QStringLiteral("--speed takes a number up to 10000."));
    standin::TSec1900 from = exchange.now();
    if (parser.isSet(now)) {
        const QDateTime time = QDateTime::fromString(parser.value(now), Qt::ISODate);
        if (!time.isValid()) return Fail(QStringLiteral("--now takes a time like 2024-03-05T10:15:00."));
        from = foundation::ToSec1900(time);
    }
    exchange.run(from, factor);

    QList<quint16> numbers;
    for (const QString& port : parser.value(ports).split(u',')) {
        bool ok = false;
        numbers.append(port.toUShort(&ok));
        if (!ok) numbers.clear();
    }
    if (numbers.size() != 4) return Fail(QStringLiteral("--ports takes four port numbers."));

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

    for (const int signal : {SIGTERM, SIGINT})
        std::signal(signal, [](int) { stopAsked = true; });
    QTimer watch;  // a handler can't call Qt, so the loop looks after the flag
    QObject::connect(&watch, &QTimer::timeout, &application, [] {
        if (stopAsked) QCoreApplication::quit();
    });
    watch.start(100);
    return QCoreApplication::exec();
}
