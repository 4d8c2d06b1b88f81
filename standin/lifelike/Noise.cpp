#include "standin/lifelike/Noise.h"

#include <cmath>

namespace standin {

namespace {

quint64 SeedOf(const QString& text) {
    quint64 seed = 14695981039346656037u;
    for (const QChar letter : text)
        seed = (seed ^ letter.unicode()) * 1099511628211u;
    return seed;
}

quint64 BitsOf(quint64 seed, EUse use, quint64 first, quint64 second) {
    return MixBits(seed ^ MixBits(quint64(use) << 56 ^ first << 24 ^ second));
}

double BellOf(quint64 bits) {
    return (Unit(bits, 0) + Unit(bits, 1) + Unit(bits, 2) + Unit(bits, 3) - 2) * 1.7320508;
}

}  // namespace

quint64 MixBits(quint64 bits) {
    bits += 0x9e3779b97f4a7c15;
    bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9;
    bits = (bits ^ (bits >> 27)) * 0x94d049bb133111eb;
    return bits ^ (bits >> 31);
}

TCodeNoise::TCodeNoise(const datacenter::TCodeFileRecord& record) {
    QString product = record.NumericCode;
    while (!product.isEmpty() && product.back().isDigit())
        product.chop(1);
    own_ = SeedOf(QStringLiteral("%1|%2").arg(record.Market).arg(record.NumericCode));
    product_ = SeedOf(QStringLiteral("%1|%2").arg(record.Market).arg(product));
    // Contracts of one product, like cu03 and cu04, move together. Codes without letters, like 0101, share a
    // smaller part with all such codes of their market.
    if (!product.isEmpty()) productPart_ = 1, ownPart_ = 0.04;
}

double TCodeNoise::Value(EUse use, quint64 first, quint64 second) const {
    return productPart_ * (2 * Unit(BitsOf(product_, use, first, second)) - 1) +
           ownPart_ * (2 * Unit(BitsOf(own_, use, first, second)) - 1);
}

double TCodeNoise::Bell(EUse use, quint64 first, quint64 second) const {
    return productPart_ * BellOf(BitsOf(product_, use, first, second)) +
           ownPart_ * BellOf(BitsOf(own_, use, first, second));
}

quint64 TCodeNoise::OwnBits(EUse use, quint64 first, quint64 second) const {
    return BitsOf(own_, use, first, second);
}

double TWave::At(double time) {
    const double place = time / period_, whole = std::floor(place), part = place - whole;
    if (const auto number = qint64(whole); number != number_) {
        number_ = number;
        before_ = noise_.Value(use_, kind_, quint64(number));
        after_ = noise_.Value(use_, kind_, quint64(number + 1));
    }
    return before_ + (after_ - before_) * part * part * (3 - 2 * part);
}

}  // namespace standin
