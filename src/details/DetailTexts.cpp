#include "details/DetailTexts.h"

#include <QHash>

#include <optional>

#include "foundation/Texts.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace details {

namespace {

struct TBuiltIn {
    const char* Name;
    const char* Text;
};

constexpr TBuiltIn BuiltInTexts[] = {
    {"ST", "宋体"},
    {"word", "测"},
    {"BillsExtract", "大单提取"},
    {"ExtractCondition", "提取 手数>="},
    {"Bills", "的大单"},
    {"ConnectionLost", "连接中断"},
    {"Loading", "正在载入……"},
    {"LotsError", "请输入整数手数。"},
    {"conf", "确定"},
    {"cancel", "取消"},
    {"bigfont", "放大字体"},
    {"midfont", "缩小字体"},
    {"kt", "空"},
    {"dt", "多"},
    {"sf", "双"},
    {"kc", "开"},
    {"pc", "平"},
    {"hs", "换"},
    {"DealList", "成交列表"},
    {"detailList", "详细成交列表"},
    {"dealmx", "%s %s 成交明细"},
    {"astr1", "详细成交列表"},
    {"astr2", "大单提取"},
    {"TDetailKLineDataTag", "K线详细数据"},
    {"TDetailKLineDataFontName", "宋体"},
    {"TDetailKLineDataPaintTitle", "%s %s %s明细"},
    {"TDetailKLineDataOneMinLine", "1分钟线"},
    {"TDetailKLineDataMinLine", "分钟线"},
    {"TDetailKLineDataFiveMinLine", "5分钟线"},
    {"TDetailKLineDataDailyLine", "日线"},
    {"TDetailKLineDataWeeklyLine", "周线"},
    {"TDetailKLineDataMonthlyLine", "月线"},
    {"TDetailKLineDataYearlyLine", "年线"},
    {"TDetailDailyDataTag", "走势详细数据"},
    {"TDetailDailyDataFontName", "宋体"},
    {"TDetailAcceptListGraphTag", "详细成交列表"},
    {"TDetailAcceptListGraphPaintTitle", "%s %s 成交明细"},
    {"OneWordWidthHeight", "我"},
    {"TDetailAcceptListGraphFontName", "宋体"},
    {"TDetailDailyDataPaintTitle", "%s %s 走势明细"},
    {"TDetailDailyNian", "年"},
    {"TDetailDailyYue", "月"},
    {"TDetailDailyZhou", "周"},
    {"TDetailDailyRi", "日"},
    {"TDetailDailyFenShi", "分时"},
    {"TDetailDailyFenBi", "分笔"},
    {"TDetailDailyQuanBu", "全部数据"},
    {"TDetailDataTag", "数据明细"},
    {"TFrmDetailDataTag", "详细数据"},
    {"TFrmDetailDataConfig", "NewsCFG.Dat"},
    {"TFrmDetailDataCaption", " — 数据明细"},
    {"TFrmDetailDataDownLoadData", "  正在下载数据，请稍候..."},
    {"TFrmDetailDataDownLoadDataKLine", "正在下载 %s 数据，请稍候..."},
    {"TFrmDetailDataDownLoadDataFinish", "  下载数据完成。"},
    {"TFrmDetailDataDownLoadDataFinishKLine", "  下载 %s 数据完成。"},
    {"TFrmDetailDataAccTotalCount", "  总条数: %d 条"},
    {"TFrmDetailDataAccTotalCountandSearch", "  总条数: %d 条  本次排序时间: %d ms"},
    {"TFrmDetailDataAcc", " 分笔"},
    {"TFrmDetailDataAcm", " 分时"},
    {"TFrmDetailDataKLine", " K线"},
    {"TFrmDetailDataBtn", "显示全部数据"},
    {"TFrmDetailDataKLineType", "K线类型："},
    {"TFrmDetailDataKLineMul", "倍数："},
    {"TFrmDetailDataKLineCount", "条数："},
    {"TFrmDetailDataKLineErrorText", "没有选择K线类型，请选择"},
    {"TFrmDetailDataKLineErrorCaption", "提示"},
    {"TFrmDetailDataPop1", "分笔个性化"},
    {"TFrmDetailDataPop2", "分时个性化"},
    {"TFrmDetailDataPop3", "K线个性化"},
    {"TFrmDetailDataExport", "导出数据"},
    {"TFrmDetailDataFontName", "宋体"},
    {"TFrmDetailDataColorSet1", "背景颜色"},
    {"TFrmDetailDataColorSet2", "选择行背景颜色"},
    {"TFrmDetailDataColorSet3", "字体设置"},
    {"TFrmDetailDataColorSet4", "（颜色只适用于抬头）"},
    {"TFrmDetailDataColorSet5", "抬头分隔颜色"},
    {"TFrmDetailDataColorSet6", "排序还原颜色"},
    {"TFrmDetailDataColorSet7", "行高"},
    {"TFrmDetailDataColorSetBtn1", "保存"},
    {"TFrmDetailDataColorSetBtn2", "取消"},
};

/// These also set the length of each list: further items in the files are left out.
constexpr TBuiltIn BuiltInLists[] = {
    {"heads", "时间,价格,现手,向,开仓,平仓,性质"},
    {"SDHeads", "时间,价格,买价,买量,卖价,卖量,现手,向,开仓,平仓,性质"},
    {"KDHeads", "时间,开盘,最高,最低,收盘,成交量,持仓量,成交额,均价"},
    {"DDHeads", "时间,价格,买价,卖价,成交量,持仓量,均价"},
    {"TFrmDetailDataKLineTypes", "1分钟线,5分钟线,日线,周线,月线,年线"},
    {"TFrmDetailDataKLineTypeNames", "分钟线,分钟线,日线,周线,月线,年线"},
};

struct TTexts {
    QHash<QByteArray, QString> Single;
    QHash<QByteArray, QStringList> Lists;
    std::vector<int> ShownColumns{0, 1, 2, 3};
    pages::TDealWords Words;
};

void ReadList(const QDomElement& texts, const char* tag, QStringList& list) {
    const QDomElement element = texts.firstChildElement(QLatin1String(tag));
    if (element.isNull()) return;
    const QStringList items = foundation::SplitListText(element.text());
    for (qsizetype at = 0; at < std::min(items.size(), list.size()); ++at)
        list[at] = items[at];
}

void ReadFile(const char* file, TTexts& texts) {
    const platform::TXmlLoadResult loaded = platform::LoadXmlFile(
        platform::GetUserFolder() + QStringLiteral("PriceLabel/") + QLatin1String(file));
    const QDomElement element = loaded.Document.documentElement().firstChildElement(QStringLiteral("const"));
    for (auto text = texts.Single.begin(); text != texts.Single.end(); ++text) {
        const QDomElement child = element.firstChildElement(QString::fromLatin1(text.key()));
        if (!child.isNull()) *text = child.text();
    }
    for (auto list = texts.Lists.begin(); list != texts.Lists.end(); ++list)
        ReadList(element, list.key().constData(), *list);
    ReadList(element, "SDheads", texts.Lists["SDHeads"]);  // spelt like this in AcceptList.xml

    const QDomElement shown = element.firstChildElement(QStringLiteral("ShowCol"));
    if (shown.isNull()) return;
    std::vector<int> columns;
    for (const QString& item : foundation::SplitListText(shown.text())) {
        bool isNumber = false;
        const int column = item.toInt(&isNumber);
        if (isNumber && column >= 0 && column < texts.Lists["heads"].size()) columns.push_back(column);
    }
    if (!columns.empty()) texts.ShownColumns = columns;
}

TTexts LoadTexts() {
    TTexts texts;
    for (const TBuiltIn& text : BuiltInTexts)
        texts.Single.insert(text.Name, QString::fromUtf8(text.Text));
    for (const TBuiltIn& list : BuiltInLists)
        texts.Lists.insert(list.Name, QString::fromUtf8(list.Text).split(u','));
    ReadFile("AcceptList.xml", texts);
    ReadFile("Detail.xml", texts);
    texts.Words = {texts.Single["kt"], texts.Single["dt"], texts.Single["sf"],
                   texts.Single["kc"], texts.Single["pc"], texts.Single["hs"]};
    return texts;
}

std::optional<TTexts>& Loaded() {
    static std::optional<TTexts> texts;
    return texts;
}

const TTexts& Texts() {
    if (!Loaded()) Loaded() = LoadTexts();
    return *Loaded();
}

}  // namespace

QString Text(const char* name) {
    return Texts().Single.value(name);
}

const QStringList& TextList(const char* name) {
    static const QStringList none;
    const auto found = Texts().Lists.constFind(name);
    return found == Texts().Lists.cend() ? none : *found;
}

const pages::TDealWords& DealWords() {
    return Texts().Words;
}

const std::vector<int>& ShownDealColumns() {
    return Texts().ShownColumns;
}

void ForgetTexts() {
    Loaded().reset();
}

}  // namespace details
