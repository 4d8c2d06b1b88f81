#include "datacenter/FieldTable.h"

namespace datacenter {

namespace {

struct TFieldInfo {
    const char16_t* Title = nullptr;
    EFieldForm Form = EFieldForm::None;
};

constexpr std::array<TFieldInfo, 256> Fields = [] {
    using enum EFieldForm;
    std::array<TFieldInfo, 256> fields{};
    fields[0] = {u"名称", Name};
    fields[1] = {u"交易码", TradingCode};
    fields[2] = {u"数字码", NumericCode};
    fields[3] = {u"更新时间", Time};
    fields[4] = {u"前收盘", Price};
    fields[5] = {u"开盘价", ComparedPrice};
    fields[6] = {u"前结价", Price};
    fields[7] = {u"最高价", ComparedPrice};
    fields[8] = {u"最低价", ComparedPrice};
    fields[9] = {u"最新价", ComparedPrice};
    fields[10] = {u"成交量", Count};
    fields[11] = {u"持仓量", Count};
    fields[12] = {u"成交额", Count};
    fields[13] = {u"均  价", ComparedPrice};
    constexpr const char16_t* nearLevels[] = {u"买  价", u"买  量", u"卖  价", u"卖  量", u"买二价",
                                              u"买二量", u"卖二价", u"卖二量", u"买三价", u"买三量",
                                              u"卖三价", u"卖三量", u"买四价", u"买四量", u"卖四价",
                                              u"卖四量", u"买五价", u"买五量", u"卖五价", u"卖五量"};
    for (size_t at = 0; at < std::size(nearLevels); ++at)
        fields[14 + at] = {nearLevels[at], at % 2 ? Count : ComparedPrice};
    fields[34] = {u"涨  停", Price};
    fields[35] = {u"跌  停", Price};
    fields[36] = {u"现  手", Count};
    fields[37] = {u"涨  跌", Change};
    fields[38] = {u"涨跌幅", ChangePercent};
    fields[39] = {u"换手率", Percent};
    fields[40] = {u"持仓差", Whole};
    fields[41] = {u"开仓数", Whole};
    fields[42] = {u"平仓数", Whole};
    fields[43] = {u"委  比", Percent};
    fields[44] = {u"委  差", Whole};
    fields[45] = {u"量  比", Percent};
    fields[46] = {u"买  盘", Count};
    fields[47] = {u"卖  盘", Count};
    fields[48] = {u"前持仓", Count};
    fields[49] = {u"买卖价", BothPrices};
    fields[50] = {u"买卖量", BothVolumes};
    fields[51] = {u"振  幅", Percent};
    fields[52] = {u"买  家", None};
    fields[53] = {u"卖  家", None};
    fields[54] = {u"标  志", None};
    fields[93] = {nullptr, Name};
    fields[100] = {u"清  盘", None};
    fields[101] = {u"收  盘", None};
    fields[110] = {u"开盘涨跌", Change};
    fields[111] = {u"开盘涨跌幅", ChangePercent};
    constexpr const char16_t* farLevels[] = {u"买六价", u"买六量", u"卖六价", u"卖六量", u"买七价",
                                             u"买七量", u"卖七价", u"卖七量", u"买八价", u"买八量",
                                             u"卖八价", u"卖八量", u"买九价", u"买九量", u"卖九价",
                                             u"卖九量", u"买十价", u"买十量", u"卖十价"};
    for (size_t at = 0; at < std::size(farLevels); ++at)
        fields[176 + at] = {farLevels[at], at % 2 ? Count : ComparedPrice};
    fields[195] = {u"卖十量", None};
    return fields;
}();

}  // namespace

EFieldForm GetFieldForm(int field) {
    return field >= 0 && field < static_cast<int>(Fields.size()) ? Fields[static_cast<size_t>(field)].Form
                                                                 : EFieldForm::None;
}

QString GetBuiltInTitle(int field) {
    if (field < 0 || field >= static_cast<int>(Fields.size())) return {};
    const char16_t* title = Fields[static_cast<size_t>(field)].Title;
    return title ? QString::fromUtf16(title) : QString();
}

}  // namespace datacenter
