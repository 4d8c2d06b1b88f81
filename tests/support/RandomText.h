#pragma once

#include <QString>

#include <random>
#include <span>

/// Random inputs for parsers, to test that any text gives an error or a result. They are the same in every
/// run. The environment variable QZ_FUZZ_ROUNDS multiplies their number.
namespace test {

inline int FuzzRounds(int usual) {
    const int factor = qEnvironmentVariableIntValue("QZ_FUZZ_ROUNDS");
    return factor > 0 ? usual * factor : usual;
}

class TRandomText {
public:
    explicit TRandomText(unsigned seed) : random_(seed) {}

    int Number(int below) { return int(random_() % unsigned(below)); }

    template <typename T, size_t Size>
    const T& OneOf(const T (&choices)[Size]) {
        return choices[random_() % Size];
    }

    /// Words in random order, sometimes without a blank between them.
    template <size_t Size>
    QString Words(const char16_t* const (&words)[Size], int count) {
        QString text;
        while (count-- > 0) {
            text += OneOf(words);
            if (Number(8) > 0) text += u' ';
        }
        return text;
    }

    /// A text with a few characters lost, doubled or replaced.
    QString Damaged(QString text) {
        for (int i = Number(4); i >= 0 && !text.isEmpty(); --i) {
            const int place = Number(int(text.size()));
            switch (Number(3)) {
                case 0:
                    text.remove(place, 1 + Number(5));
                    break;
                case 1:
                    text.insert(place, text.mid(Number(int(text.size())), Number(20)));
                    break;
                default:
                    text[place] = QChar(char16_t(Number(10) > 0 ? Number(128) : Number(65536)));
            }
        }
        return text;
    }

private:
    std::mt19937 random_;
};

}  // namespace test
