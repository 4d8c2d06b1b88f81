// Measures how long a news item blocks the window, for a thousand random and malicious items. An argument
// changes the random seed.

#include <QApplication>
#include <QElapsedTimer>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "news/item/NewsShow.h"
#include "news/item/NewsText.h"
#include "news/RandomItems.h"
#include "platform/Gbk.h"

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    news::TFrmNewsShow_Redt window;
    window.SetColors(Qt::yellow, Qt::black);
    window.show();
    news::TRandomItems items(argc > 1 ? unsigned(std::atoi(argv[1])) : 1);
    struct TRun {
        double Milliseconds;
        QString Item;
    };
    std::vector<TRun> runs;
    for (int i = 0; i < 1000; ++i) {
        const QString item = items.Next();
        const QByteArray answer = platform::ToGbk(item);
        QElapsedTimer time;
        time.start();
        window.ShowText(news::ReadItem(answer));
        QApplication::processEvents();
        runs.push_back({double(time.nsecsElapsed()) / 1e6, item});
    }
    std::ranges::sort(runs, std::greater(), &TRun::Milliseconds);
    std::printf("slowest   %.1f ms\nmedian    %.1f ms\n", runs.front().Milliseconds,
                runs[runs.size() / 2].Milliseconds);
    for (size_t i = 0; i < 5; ++i)
        std::printf("%.1f ms  %s\n", runs[i].Milliseconds, qPrintable(runs[i].Item.left(100)));
}
