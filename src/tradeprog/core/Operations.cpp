#include "tradeprog/core/Operations.h"

#include <map>

namespace tradeprog {

QString GetOpCodeName(int operation) {
    static const std::map<int, QString> names{
        {0, QStringLiteral("检查用户")},
        {1, QStringLiteral("用户委托")},
        {2, QStringLiteral("用户撤单")},
        {5, QStringLiteral("修改密码")},
        {6, QStringLiteral("用户退出")},
        {11, QStringLiteral("查委托")},
        {12, QStringLiteral("查成交")},
        {13, QStringLiteral("查持仓")},
        {14, QStringLiteral("查资金")},
        {15, QStringLiteral("查代码")},
        {16, QStringLiteral("查代码价格表")},
        {17, QStringLiteral("查行情")},
        {19, QStringLiteral("查品种信息")},
        {20, QStringLiteral("查帐单")},
        {21, QStringLiteral("确认帐单")},
        {22, QStringLiteral("查综合信息")},
        {23, QStringLiteral("查交易编码")},
        {24, QStringLiteral("查询转帐申请")},
        {25, QStringLiteral("申请转帐")},
        {60, QStringLiteral("查询单笔合约")},
        {61, QStringLiteral("查权益")},
        {100, QStringLiteral("查当前委托")},
        {120, QStringLiteral("查历史成交")},
        {121, QStringLiteral("查成交")},
        {200, QStringLiteral("查最大委托")},
        {250, QStringLiteral("客户信息查询")},
        {300, QStringLiteral("查委托单成交明细")},
        {400, QStringLiteral("取交易所简介文档版本")},
        {401, QStringLiteral("下载交易所简介文件")},
        {402, QStringLiteral("取转帐协议文档版本")},
        {403, QStringLiteral("下载转帐协议文件")},
        {500, QStringLiteral("查询服务器时间")},
    };
    const auto at = names.find(operation);
    return at == names.end() ? QStringLiteral("未知操作[%1]").arg(operation) : at->second;
}

}  // namespace tradeprog
