// The price board with 5,000 codes. A second of 10,000 quotes has to stay below half a second.

#include <benchmark/benchmark.h>

#include <QApplication>

#include "tradeprog/board/BoardGrid.h"

namespace {

using namespace tradeprog;

constexpr int Codes = 5000, Pushes = 10000;

QString Code(int index) {
    return QStringLiteral("C%1").arg(index, 4, 10, QLatin1Char('0'));
}

/// From the pushed texts to painted cells; every 30th quote is of a code on the screen.
void SecondOfQuotes(benchmark::State& state) {
    TClientQuotes quotes;
    board::TBoardGrid grid(quotes);
    board::TOwnCodes rows;
    for (int i = 0; i < Codes; ++i)
        rows.push_back({QStringLiteral("苹果%1").arg(i), Code(i)});
    grid.SetFontSize(10);
    grid.SetColumns(board::UsualColumns());
    grid.SetRows(rows);
    grid.resize(1200, 800);
    grid.show();
    QApplication::processEvents();

    QStringList bodies;
    for (int i = 0; i < Pushes; ++i) {
        QStringList fields;
        for (int field = 0; field < 35; ++field)
            fields += QString::number(1000 + (i * 7 + field) % 97);
        fields[0] = Code(i % 30 == 0 ? i / 30 % 30 : i % Codes);
        bodies += fields.join(u',');
    }
    for (auto _ : state) {
        for (int i = 0; i < Pushes; ++i) {
            const TClientQuote quote(bodies[i]);
            quotes.Take(quote);
            grid.UpdateCode(quote.Text(TClientQuote::Code));
            if (i % 160 == 0) QApplication::processEvents();  // some 60 paints a second
        }
    }
}
BENCHMARK(SecondOfQuotes)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
