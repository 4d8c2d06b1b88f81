// Measures the price board with 5,000 codes. A second with 10,000 quotes has to take less than half a second.

#include <benchmark/benchmark.h>

#include <QApplication>

#include "tradeprog/board/BoardGrid.h"

namespace {

using namespace tradeprog;

constexpr int Codes = 5000, Pushes = 10000;

QString Code(int index) {
    return QStringLiteral("C%1").arg(index, 4, 10, QLatin1Char('0'));
}

/// Measures the way from the pushed texts to the painted cells. Every 30th quote is for a visible code.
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
            if (i % 160 == 0) QApplication::processEvents();  // about 60 paints per second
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
