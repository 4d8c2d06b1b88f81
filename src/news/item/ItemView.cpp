#include "news/item/ItemView.h"

#include <QBuffer>
#include <QImageReader>

#include "news/web/NewsServers.h"

namespace news {
namespace {

constexpr qint64 MostPictureBytes = 4 * 1024 * 1024;
constexpr QSize LargestPicture{640, 2000};  // on the page
constexpr qint64 MostPixels = 40'000'000;   // in the file

/// Reads a picture, scaled down if necessary. Null if it isn't a picture or is too large.
QImage ReadPicture(QByteArray bytes) {
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    static const QByteArrayList formats{"png", "jpeg", "gif", "bmp"};
    const QSize size = reader.size();
    if (!formats.contains(reader.format()) || size.isEmpty() ||
        qint64(size.width()) * size.height() > MostPixels)
        return {};
    if (size.width() > LargestPicture.width() || size.height() > LargestPicture.height())
        reader.setScaledSize(size.scaled(LargestPicture, Qt::KeepAspectRatio).expandedTo({1, 1}));
    return reader.read();
}

}  // namespace

TItemView::TItemView() {
    setOpenLinks(false);
    setFrameShape(QFrame::NoFrame);
    // The scroll bar is always there. If it appeared later, the page would be laid out twice.
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    document()->setDocumentMargin(16);
}

void TItemView::ShowHtml(const QString& html) {
    task_.Cancel();
    pictures_.clear();
    setHtml(html);
}

QVariant TItemView::loadResource(int type, const QUrl& address) {
    if (type != QTextDocument::ImageResource) return QByteArray();
    pictures_ += address;
    FetchNext();
    QImage nothing(1, 1, QImage::Format_ARGB32);
    nothing.fill(Qt::transparent);
    return nothing;
}

void TItemView::FetchNext() {
    if (pictures_.isEmpty() || task_.IsRunning()) return;
    const QUrl address = pictures_.takeFirst();
    platform::THttpRequest request = ItemRequest(address.toEncoded(), LoadNewsSettings());
    request.MaxSize = MostPictureBytes;
    task_ = platform::RunInBackground(
        this,
        [request](const platform::TCancelFlag& cancel) {
            return ReadPicture(platform::SendHttpRequest(request, &cancel).Body);
        },
        [this, address](const QImage& picture) {
            if (!picture.isNull()) {
                document()->addResource(QTextDocument::ImageResource, address, picture);
                document()->markContentsDirty(0, document()->characterCount());
            }
            FetchNext();
        });
}

}  // namespace news
