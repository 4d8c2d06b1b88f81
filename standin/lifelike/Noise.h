#pragma once

#include <QString>

#include "datacenter/Records.h"

/// Chance that comes out the same each time: numbers made by a hash of code, day and minute.
namespace standin {

/// What a number is for, so that no two uses share theirs.
enum class EUse : quint64 { Gap, Mood, Burst, Path, Wave, Interest, Order, Queue, Octave };

quint64 MixBits(quint64 bits);

/// From 0 up to 1; the part chooses one of four numbers that the bits hold.
inline double Unit(quint64 bits, int part = 0) {
    return int(bits >> 16 * part & 0xffff) * (1.0 / 0x10000);
}

/// From 0 to 255; the part chooses one of eight.
inline int Byte(quint64 bits, int part) {
    return int(bits >> 8 * part & 0xff);
}

/// The chance in a code's numbers: partly its product's, partly its own.
class TCodeNoise {
public:
    explicit TCodeNoise(const datacenter::TCodeFileRecord& record);

    /// Between -1 and 1.
    double Value(EUse use, quint64 first, quint64 second) const;
    /// Bell-shaped around 0 with deviation 1, and never beyond 3.5.
    double Bell(EUse use, quint64 first, quint64 second) const;
    quint64 OwnBits(EUse use, quint64 first, quint64 second) const;

private:
    quint64 product_ = 0, own_ = 0;
    double productPart_ = 0.5, ownPart_ = 0.85;
};

/// A smooth line through one random value in each period.
class TWave {
public:
    TWave(const TCodeNoise& noise, EUse use, quint64 kind, double period)
        : noise_(noise), use_(use), kind_(kind), period_(period) {}

    double At(double time);

private:
    const TCodeNoise& noise_;
    const EUse use_;
    const quint64 kind_;
    const double period_;
    qint64 number_ = -1;
    double before_ = 0, after_ = 0;
};

}  // namespace standin
