#pragma once

#include <QString>

#include "datacenter/Records.h"

/// Repeatable random numbers, computed by a hash of code, day and minute.
namespace standin {

/// The purpose of a random number. Each purpose gets different numbers.
enum class EUse : quint64 { Gap, Mood, Burst, Path, Wave, Interest, Order, Queue, Octave };

quint64 MixBits(quint64 bits);

/// A number from 0 up to, but not including, 1. `part` selects one of the four that the bits contain.
inline double Unit(quint64 bits, int part = 0) {
    return int(bits >> 16 * part & 0xffff) * (1.0 / 0x10000);
}

/// A number from 0 to 255. `part` selects one of the eight that the bits contain.
inline int Byte(quint64 bits, int part) {
    return int(bits >> 8 * part & 0xff);
}

/// The random numbers of a code. `Value` and `Bell` add up two: one that all contracts of its product share,
/// and one of its own.
class TCodeNoise {
public:
    explicit TCodeNoise(const datacenter::TCodeFileRecord& record);

    /// Between -1.35 and 1.35.
    double Value(EUse use, quint64 first, quint64 second) const;
    /// Normally distributed around 0 with a standard deviation of about 1, limited to 4.7.
    double Bell(EUse use, quint64 first, quint64 second) const;
    quint64 OwnBits(EUse use, quint64 first, quint64 second) const;

private:
    quint64 product_ = 0, own_ = 0;
    double productPart_ = 0.5, ownPart_ = 0.85;
};

/// A smooth curve through one random value per period.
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
