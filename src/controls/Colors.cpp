#include "controls/Colors.h"

namespace controls {

QColor ColorFromRef(quint32 ref) {
    if (ref >> 24 == 0xFF) {
        switch (ref & 0xFF) {
            case 0:
                return systemcolor::ScrollBar;
            case 5:
                return systemcolor::Window;
            case 8:
                return systemcolor::WindowText;
            case 15:
                return systemcolor::ButtonFace;
            case 16:
                return systemcolor::ButtonShadow;
            case 18:
                return systemcolor::WindowText;
            default:
                return systemcolor::ButtonFace;
        }
    }
    return {int(ref & 0xFF), int(ref >> 8 & 0xFF), int(ref >> 16 & 0xFF)};
}

QColor ColorFromText(const QString& text, const QColor& fallback) {
    bool isNumber = false;
    const qlonglong value = text.trimmed().toLongLong(&isNumber);
    if (!isNumber || value < std::numeric_limits<qint32>::min() ||
        value > std::numeric_limits<quint32>::max())
        return fallback;
    return value == -1 ? QColor(Qt::white) : ColorFromRef(quint32(value));
}

quint32 ColorToRef(const QColor& color) {
    return quint32(color.red()) | quint32(color.green()) << 8 | quint32(color.blue()) << 16;
}

}  // namespace controls
