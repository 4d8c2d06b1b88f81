#include "tradeprog/money/Skins.h"

#include <QApplication>
#include <QFile>
#include <QPalette>
#include <QResource>

#include "platform/Paths.h"

namespace tradeprog::money {

namespace {

const QString Root = QStringLiteral("/skins");

QByteArray ReadSkin(const QString& name) {
    QFile file(QStringLiteral(":") + Root + u'/' + name);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// Reads lines such as "Window=#101a2c". Colours that aren't named stay as in the built-in look.
QPalette ReadPalette(const QByteArray& text) {
    static const QPalette builtIn = QApplication::palette();
    constexpr std::pair<const char*, QPalette::ColorRole> roles[] = {
        {"Window", QPalette::Window},
        {"Base", QPalette::Base},
        {"AlternateBase", QPalette::AlternateBase},
        {"Text", QPalette::Text},
        {"WindowText", QPalette::WindowText},
        {"ButtonText", QPalette::ButtonText},
        {"Highlight", QPalette::Highlight}};
    QPalette palette = builtIn;
    for (const QByteArray& line : text.split('\n')) {
        const qsizetype at = line.indexOf('=');
        const QColor color(QString::fromLatin1(line.mid(at + 1)).trimmed());
        for (const auto& [name, role] : roles)
            if (at > 0 && line.first(at).trimmed() == name && color.isValid())
                for (const auto group : {QPalette::Active, QPalette::Inactive})
                    palette.setColor(group, role, color);
    }
    return palette;
}

}  // namespace

int GetSkinCount() {
    static const int count = [] {
        const QString library = platform::AppPath(QStringLiteral("ZorvanSkin.rcc"));
        return QResource::registerResource(library) ? ReadSkin(QStringLiteral("SkinCount")).trimmed().toInt()
                                                    : 0;
    }();
    return count;
}

QStringList SkinNames() {
    QStringList names;
    for (int number = 0; number < GetSkinCount(); ++number)
        names += QStringLiteral("Skin%1").arg(number);
    return names;
}

void ApplySkin(int number) {
    if (number < 0 || number >= GetSkinCount()) return;
    const QString name = SkinNames()[number];
    QApplication::setPalette(ReadPalette(ReadSkin(name + QStringLiteral(".palette"))));
    qApp->setStyleSheet(QString::fromUtf8(ReadSkin(name + QStringLiteral(".qss"))));
}

}  // namespace tradeprog::money
