#include "formula/LineLook.h"

#include "formula/OutputLine.h"

#include <algorithm>

namespace formula {

namespace {

using TPlace = TLookPlaces::TPlace;

QString TypeWord(int type) {
    switch (type % SecondScale) {
        case LineTypeVolumeStick:
            return QStringLiteral("volstick");
        case LineTypeColorStick:
            return QStringLiteral("colorstick");
        case LineTypeLineStick:
            return QStringLiteral("linestick");
        case LineTypeDots:
            return QStringLiteral("pointdot");
        default:  // there is no attribute for a dashed line
            return QStringLiteral("line");
    }
}

QString TypeConstant(int type) {
    const char* names[]{"LINE",   "VOLSTICK", "COLORSTICK", "LINESTICK",
                        "DASHED", "POINTDOT", "KLINE",      "USAKLINE"};
    const int index = type % SecondScale - 1;
    if (index < 0 || index >= int(std::size(names))) return QString::number(type);
    return QString::fromLatin1(names[index]) + (type >= SecondScale ? QStringLiteral("+DouBleY") : QString());
}

/// Collects replacements in a text, in any order, and makes them all at once.
class TEdits {
public:
    void Replace(qsizetype begin, qsizetype end, const QString& text) {
        edits_.push_back({begin, end, text});
    }
    /// Replaces the old word, or adds the text after all other attributes.
    void Write(const std::optional<TPlace>& old, qsizetype end, const QString& text) {
        if (old)
            Replace(old->Begin, old->End, text);
        else
            Replace(end, end, QStringLiteral(", ") + text);
    }
    void Remove(const TPlace& place) { Replace(place.From, place.End, {}); }

    QString Apply(QString text) {
        // Starts at the end, so that the positions before it stay valid. Several texts at one position keep
        // their order.
        std::ranges::stable_sort(edits_, {}, &TEdit::Begin);
        for (auto edit = edits_.crbegin(); edit != edits_.crend(); ++edit)
            text.replace(edit->Begin, edit->End - edit->Begin, edit->Text);
        return text;
    }

private:
    struct TEdit {
        qsizetype Begin, End;
        QString Text;
    };
    std::vector<TEdit> edits_;
};

void ChangeCall(TEdits& edits, const TLookPlaces& places, const TLineLook& before, const TLineLook& after) {
    const auto write = [&edits](const std::optional<TPlace>& place, const QString& text) {
        if (place) edits.Replace(place->Begin, place->End, text);
    };
    if (before.Color != after.Color)
        write(places.Color, QStringLiteral("$%1").arg(after.Color, 6, 16, QChar(u'0')));
    if (before.Width != after.Width) write(places.Width, QString::number(after.Width));
    if (before.Type != after.Type && !places.Types.empty())
        write(places.Types.front(), TypeConstant(after.Type));
}

void ChangeAttributes(TEdits& edits, const TLookPlaces& places, const TLineLook& before,
                      const TLineLook& after) {
    if (TypeWord(before.Type) != TypeWord(after.Type)) {
        const bool isSaid = !places.Types.empty();
        edits.Write(isSaid ? std::optional(places.Types.front()) : std::nullopt, places.End,
                    TypeWord(after.Type));
        for (size_t i = 1; i < places.Types.size(); ++i)
            edits.Remove(places.Types[i]);
    }
    const bool isRight = after.Type >= SecondScale;
    if (isRight && !places.SecondScale) edits.Write({}, places.End, QStringLiteral("doubley"));
    if (!isRight && places.SecondScale) edits.Remove(*places.SecondScale);
    if (before.Color != after.Color)
        edits.Write(
            places.Color, places.End,
            QStringLiteral("color") + QStringLiteral("%1").arg(after.Color, 6, 16, QChar(u'0')).toUpper());
    if (before.Width != after.Width)
        edits.Write(places.Width, places.End, QStringLiteral("pensize%1").arg(after.Width));
}

}  // namespace

int AutomaticColor(size_t line) {
    static constexpr int colors[]{0x00FFFF, 0x00FF00, 0xFF0000, 0x0000FF, 0xFFFF00,
                                  0xFF00FF, 0xF0CAA6, 0xFFFFFF, 0x800080, 0x008000};
    return colors[line % std::size(colors)];
}

QString ChangeLooks(const QString& formula, const std::vector<TLookPlaces>& places,
                    const std::vector<TLookChange>& changes) {
    TEdits edits;
    for (const auto& [line, before, after] : changes) {
        const auto found = std::ranges::find(places, line, &TLookPlaces::Line);
        if (found == places.end() || before == after) continue;
        if (found->IsCall)
            ChangeCall(edits, *found, before, after);
        else
            ChangeAttributes(edits, *found, before, after);
    }
    return edits.Apply(formula);
}

}  // namespace formula
