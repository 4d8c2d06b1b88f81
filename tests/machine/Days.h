#pragma once

#include "World.h"

/// A scenario or a random family. `Run` tells what went wrong; empty: nothing.
struct TTrial {
    QString Name;
    std::function<QString()> Run;
};

/// At each kind of counter.
TTrial AtAll(const char* name, std::function<QString(THabits)> run);

/// Many runs at each of them.
QString RunSeeds(const std::function<QString(int kind, unsigned seed)>& run);

/// Days and nights in which one thing is done.
std::vector<TTrial> GetDays();
/// Random trading by hand and by machine, whose lots are counted apart.
std::vector<TTrial> GetRandomDays();
/// Spreads in which one thing goes wrong, and random ones: after each step both sides are even, or the user
/// knows the difference.
std::vector<TTrial> GetSpreadDays();
