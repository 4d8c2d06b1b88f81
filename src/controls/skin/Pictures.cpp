#include "controls/skin/Pictures.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QFileInfo>
#include <QImage>
#include <QPainter>

#include <array>

#include "controls/skin/ChartShapes.h"
#include "controls/skin/PictureShapes.h"
#include "foundation/Log.h"
#include "platform/Paths.h"

namespace controls {

namespace {

struct TBuiltIn {
    const char* Name;
    QSize Size;
    void (*Draw)(QPainter&, const QRectF&);
};

// In the order of TPicture.
const std::array<TBuiltIn, size_t(TPicture::pen) + 1> BuiltIns = {{
    {"leftafter",
     {19, 19},
     [](QPainter& p, const QRectF& r) { shapes::DrawScrollButton(p, r, false, true); }},
    {"leftbefore",
     {19, 19},
     [](QPainter& p, const QRectF& r) { shapes::DrawScrollButton(p, r, false, false); }},
    {"rightafter",
     {18, 19},
     [](QPainter& p, const QRectF& r) { shapes::DrawScrollButton(p, r, true, true); }},
    {"rightbefore",
     {18, 19},
     [](QPainter& p, const QRectF& r) { shapes::DrawScrollButton(p, r, true, false); }},
    {"Unselecttab", {88, 20}, shapes::DrawUnselectedTab},
    {"Selectedtab", {89, 20}, shapes::DrawSelectedTab},
    {"Addtab", {22, 19}, shapes::DrawAddTab},
    {"leftorupbutton", {17, 18}, [](QPainter& p, const QRectF& r) { shapes::DrawBarArrow(p, r, false); }},
    {"moverect", {40, 19}, shapes::DrawBarThumb},
    {"rightorbottom", {17, 18}, [](QPainter& p, const QRectF& r) { shapes::DrawBarArrow(p, r, true); }},
    {"CheckListdownButton", {17, 18}, shapes::DrawDropDownButton},
    {"selfcode_1", {16, 16}, [](QPainter& p, const QRectF& r) { shapes::DrawOwnCodeCorner(p, r, false); }},
    {"selfcode_2", {16, 16}, [](QPainter& p, const QRectF& r) { shapes::DrawOwnCodeCorner(p, r, true); }},
    {"active", {48, 3}, shapes::DrawActiveMark},
    {"LGTitle", {40, 24}, shapes::DrawTitleGround},
    {"buy", {16, 16}, shapes::DrawTradeSign},
    {"close", {10, 10}, shapes::DrawCloseSign},
    {"reshow", {16, 16}, shapes::DrawReshowSign},
    {"eraser", {16, 16}, shapes::DrawEraser},
    {"refresh", {16, 16}, shapes::DrawRefreshSign},
    {"comment", {16, 16}, shapes::DrawSpeechBubble},
    {"pz", {16, 16}, [](QPainter& p, const QRectF& r) { shapes::DrawSettingsSign(p, r, false); }},
    {"pz2", {16, 16}, [](QPainter& p, const QRectF& r) { shapes::DrawSettingsSign(p, r, true); }},
    {"pen", {20, 20}, shapes::DrawPen},
}};

const TBuiltIn& BuiltIn(TPicture picture) {
    return BuiltIns[size_t(picture)];
}

QString PicturePath(const char* name) {
    return platform::AppPath(QStringLiteral("Image/%1.png").arg(QLatin1String(name)));
}

// The file of a built-in picture contains a digest of its pixels. While that matches, the user hasn't changed
// the picture.
const QString DigestKey = QStringLiteral("BuiltIn");

QString PixelDigest(const QImage& image) {
    const QImage pixels = image.convertToFormat(QImage::Format_RGBA8888);
    QCryptographicHash hash(QCryptographicHash::Md5);
    for (int y = 0; y < pixels.height(); ++y)
        hash.addData(QByteArrayView(pixels.constScanLine(y), qsizetype(pixels.width()) * 4));
    return QString::fromLatin1(hash.result().toHex());
}

QByteArray BuiltInPng(TPicture picture) {
    const TBuiltIn& builtIn = BuiltIn(picture);
    QImage image(builtIn.Size, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    builtIn.Draw(painter, QRectF(QPointF(), builtIn.Size));
    painter.end();
    image.setText(DigestKey, PixelDigest(image));
    QByteArray png;
    QBuffer buffer(&png);
    image.save(&buffer, "PNG");
    return png;
}

struct TLoaded {
    bool IsRead = false;
    QImage UsersOwn;  // null: the built-in one
};

std::array<TLoaded, BuiltIns.size()>& Loaded() {
    static std::array<TLoaded, BuiltIns.size()> loaded;
    return loaded;
}

const QImage& UsersPicture(TPicture picture) {
    TLoaded& loaded = Loaded()[size_t(picture)];
    if (!loaded.IsRead) {
        loaded.IsRead = true;
        const QImage image(PicturePath(BuiltIn(picture).Name));
        if (!image.isNull() && image.text(DigestKey) != PixelDigest(image)) loaded.UsersOwn = image;
    }
    return loaded.UsersOwn;
}

}  // namespace

void ExtractBuiltInPictures() {
    for (size_t i = 0; i < BuiltIns.size(); ++i) {
        const QString path = PicturePath(BuiltIns[i].Name);
        QString error;
        if (!QFileInfo::exists(path) && !platform::WriteFileSafely(path, BuiltInPng(TPicture(i)), &error))
            return foundation::WriteLog(error);  // the others would fail too
    }
}

QSize PictureSize(TPicture picture) {
    const QImage& own = UsersPicture(picture);
    return own.isNull() ? BuiltIn(picture).Size : own.size();
}

void DrawPicture(QPainter& painter, TPicture picture, const QRectF& target) {
    painter.save();
    if (const QImage& own = UsersPicture(picture); !own.isNull()) {
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(target, own);
    } else {
        BuiltIn(picture).Draw(painter, target);
    }
    painter.restore();
}

void ForgetPictures() {
    Loaded() = {};
}

}  // namespace controls
