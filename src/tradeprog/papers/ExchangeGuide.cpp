#include "tradeprog/papers/ExchangeGuide.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QPlainTextEdit>
#include <QRegularExpression>

#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/papers/BillText.h"

namespace tradeprog::papers {

namespace {

const QString BuiltInStamp = QStringLiteral("20080311000000"), StampForm = QStringLiteral("yyyyMMddHHmmss");
const QString BuiltInGuide = QStringLiteral(
    "合约说明\r\n\r\n"
    "一、每手数量、最小变动价位和交易时间以交易所公布的合约表为准。\r\n"
    "二、报价为每单位商品的含税价格。\r\n"
    "三、订货时冻结保证金，转让后退还；保证金不足时，交易所可以代为转让。\r\n"
    "四、涨停价和跌停价按前一交易日的结算价计算，超出范围的委托无效。\r\n"
    "五、交收以交易所当期公告为准。\r\n");

QString GuideFile() {
    return platform::AppPath(QStringLiteral("Future.Txt"));
}

/// Saves the guide. The file's time then tells whether the server has a newer one.
void WriteGuide(const QByteArray& text) {
    QString error;
    if (!platform::WriteFileSafely(GuideFile(), text, &error)) foundation::ReportUnsaved(error);
}

}  // namespace

TGuidePage::TGuidePage(TOrderDesk& desk) : TQueryPage(desk), MemoFutureInfo(new QPlainTextEdit) {
    MemoFutureInfo->setReadOnly(true);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(MemoFutureInfo);
}

void TGuidePage::Query() {
    QString stamp = BuiltInStamp;
    if (QFileInfo::exists(GuideFile())) {
        const QByteArray text = platform::ReadWholeFile(GuideFile());
        // The server's timestamps are in the exchange's time zone, whatever the computer is set to.
        if (text != platform::ToGbk(BuiltInGuide))
            stamp = QFileInfo(GuideFile()).lastModified().toOffsetFromUtc(8 * 3600).toString(StampForm);
        MemoFutureInfo->setPlainText(platform::FromGbk(text));
    } else {
        MemoFutureInfo->setPlainText(BuiltInGuide);
        WriteGuide(platform::ToGbk(BuiltInGuide));
    }
    if (desk_.IsAsking(OpGuideStamp)) return;
    desk_.Ask(this, OpGuideStamp, {QString()}, [this, stamp](const TServerAnswer& answer) {
        static const QRegularExpression form(QStringLiteral("^[0-9]{14}$"));
        const QString served = answer.Text.trimmed();
        if (answer.IsAnswered() && form.match(served).hasMatch() && served > stamp) ReloadExchangeGuide();
    });
}

void TGuidePage::ReloadExchangeGuide() {
    desk_.Download(this, QStringLiteral("正在下载交易所指南文件..."), OpGuide, {QString()},
                   [this](const TServerAnswer& answer) {
                       if (!answer.IsAnswered() || answer.Body.isEmpty() || IsMessage(answer.Body)) return;
                       WriteGuide(answer.Body);
                       MemoFutureInfo->setPlainText(platform::FromGbk(answer.Body));
                   });
}

}  // namespace tradeprog::papers
