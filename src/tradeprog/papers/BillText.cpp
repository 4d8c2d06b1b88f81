#include "tradeprog/papers/BillText.h"

#include <QTextCursor>
#include <QTextDocument>

#include <zlib.h>

#include <vector>

#include "platform/Gbk.h"

namespace tradeprog::papers {

namespace {

constexpr qsizetype MaxSize = 64 * 1024 * 1024;
constexpr int GzipWindow = 15 + 16, SmallestGzip = 10;
const QByteArray Success = platform::ToGbk(QStringLiteral("查询账单成功"));

std::optional<QByteArray> Gunzip(QByteArray packed) {
    z_stream stream{};
    if (inflateInit2(&stream, GzipWindow) != Z_OK) return std::nullopt;
    stream.next_in = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_in = uInt(packed.size());
    QByteArray text;
    int state = Z_OK;
    while (state == Z_OK && text.size() <= MaxSize) {
        char piece[65536];
        stream.next_out = reinterpret_cast<Bytef*>(piece);
        stream.avail_out = sizeof piece;
        state = inflate(&stream, Z_NO_FLUSH);
        text.append(piece, qsizetype(sizeof piece - stream.avail_out));
    }
    inflateEnd(&stream);
    return state == Z_STREAM_END && text.size() <= MaxSize ? std::optional(text) : std::nullopt;
}

/// Reads rich text, as far as bills use that format. Unknown parts are left out.
class TRtfReader {
public:
    TRtfReader(const QByteArray& rtf, QTextDocument& document) : rtf_(rtf), cursor_(&document) {}

    void Read() {
        while (at_ < rtf_.size()) {
            const char c = rtf_[at_++];
            if (c == '{') {
                groups_.push_back(state_);
            } else if (c == '}') {
                if (groups_.empty()) break;
                Flush();
                state_ = groups_.back();
                groups_.pop_back();
            } else if (c == '\\') {
                ReadControl();
            } else if (c != '\r' && c != '\n') {
                Take(c);
            }
        }
        Flush();
    }

private:
    struct TState {
        bool IsHidden = false;  // in a table of fonts, colours or the like
        bool IsColors = false;
        bool IsBold = false;
        int HalfPoints = 18;
        int Color = 0;
        int Skip = 1;  // number of characters behind a \u that replace it in old readers
    };

    void Take(char byte) {
        if (skip_ > 0) {
            --skip_;
            return;
        }
        if (state_.IsColors && byte == ';') {
            colors_.push_back(color_);
            color_ = {};
        }
        if (!state_.IsHidden) bytes_ += byte;
    }

    void Flush() {
        if (bytes_.isEmpty()) return;
        Write(platform::FromGbk(std::exchange(bytes_, {})));
    }

    void Write(const QString& text) {
        if (state_.IsHidden) return;
        QTextCharFormat format;
        format.setFontWeight(state_.IsBold ? QFont::Bold : QFont::Normal);
        format.setFontPointSize(std::clamp(state_.HalfPoints / 2.0, 6.0, 72.0));
        // The colours are made for paper. On the dark background, black becomes the default colour, and dark
        // colours become lighter.
        const QColor color = colors_.value(state_.Color);
        if (color.isValid() && color.value() > 0)
            format.setForeground(
                QColor::fromHsv(color.hue(), color.saturation(), std::max(color.value(), 200)));
        cursor_.insertText(text, format);
    }

    void ReadControl() {
        if (at_ >= rtf_.size()) return;
        const char first = rtf_[at_];
        if (first == '\'') {
            const QByteArray hex = rtf_.mid(at_ + 1, 2);
            at_ += 3;
            bool isNumber = false;
            const int code = hex.toInt(&isNumber, 16);
            return isNumber ? Take(char(code)) : void();
        }
        if (!isalpha(uchar(first))) {
            ++at_;
            if (first == '*') state_.IsHidden = true;
            if (first == '\\' || first == '{' || first == '}') Take(first);
            if (first == '~') Take(' ');
            return;
        }
        QByteArray word, digits;
        while (at_ < rtf_.size() && isalpha(uchar(rtf_[at_])))
            word += rtf_[at_++];
        while (at_ < rtf_.size() && (isdigit(uchar(rtf_[at_])) || (digits.isEmpty() && rtf_[at_] == '-')))
            digits += rtf_[at_++];
        if (at_ < rtf_.size() && rtf_[at_] == ' ') ++at_;
        Obey(word, digits.toInt(), !digits.isEmpty());
    }

    void Obey(const QByteArray& word, int value, bool hasValue) {
        Flush();
        if (word == "fonttbl" || word == "stylesheet" || word == "info" || word == "pict")
            state_.IsHidden = true;
        else if (word == "colortbl")
            state_.IsHidden = state_.IsColors = true;
        else if (word == "red" || word == "green" || word == "blue")
            SetColorPart(word, value);
        else if (word == "par" || word == "line" || word == "row")
            Write(QStringLiteral("\n"));
        else if (word == "tab" || word == "cell")
            Write(QStringLiteral("\t"));
        else if (word == "b")
            state_.IsBold = !hasValue || value != 0;
        else if (word == "fs")
            state_.HalfPoints = value;
        else if (word == "cf")
            state_.Color = value;
        else if (word == "uc")
            state_.Skip = std::max(value, 0);
        else if (word == "plain")
            state_ = {state_.IsHidden, state_.IsColors, false, 18, 0, state_.Skip};
        else if (word == "u") {
            Write(QString(QChar(char16_t(value))));
            skip_ = state_.Skip;
        }
    }

    void SetColorPart(const QByteArray& word, int value) {
        if (!color_.isValid()) color_ = Qt::black;
        const int part = std::clamp(value, 0, 255);
        if (word == "red") color_.setRed(part);
        if (word == "green") color_.setGreen(part);
        if (word == "blue") color_.setBlue(part);
    }

    const QByteArray& rtf_;
    qsizetype at_ = 0;
    QTextCursor cursor_;
    TState state_;
    std::vector<TState> groups_;
    QList<QColor> colors_;
    QColor color_;
    QByteArray bytes_;  // text still to be written, as a character may have two bytes
    int skip_ = 0;
};

}  // namespace

std::optional<QByteArray> UnpackBill(const QByteArray& body, bool mayBePacked) {
    QByteArray bill = body;
    if (mayBePacked && body.size() >= SmallestGzip && body.startsWith("\x1f\x8b\x08") &&
        uchar(body[3]) < 0x20) {
        const std::optional<QByteArray> text = Gunzip(body);
        if (!text) return std::nullopt;
        bill = *text;
    }
    return bill.startsWith(Success) ? bill.mid(Success.size()) : bill;
}

bool IsMessage(const QByteArray& text) {
    return !text.isEmpty() && !text.trimmed().contains('\n') && !IsRichText(text);
}

bool IsRichText(const QByteArray& bill) {
    return bill.startsWith("{\\rtf");
}

void ShowBill(const QByteArray& bill, QTextDocument& document) {
    document.clear();
    if (IsRichText(bill))
        TRtfReader(bill, document).Read();
    else
        document.setPlainText(platform::FromGbk(bill));
}

}  // namespace tradeprog::papers
