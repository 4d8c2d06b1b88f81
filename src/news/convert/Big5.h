#pragma once

#include <QByteArray>
#include <QString>

/// Text between the code pages GBK and BIG5. With the code page changes the script: simplified characters
/// become traditional ones on the way to BIG5, and the other way round. A code that the other page lacks
/// stays as it is.
namespace news {

QByteArray GbkCodeToBig5(int code);
QByteArray Big5CodeToGbk(int code);

/// A lead byte at the end, without its other half, is dropped.
QByteArray ConvertGbkToBig5(QByteArrayView text);
QByteArray ConvertBig5ToGbk(QByteArrayView text);

/// The characters that `ConvertGbkToBig5` gives, for texts on the screen.
QString ToTraditional(QString text);

}  // namespace news
