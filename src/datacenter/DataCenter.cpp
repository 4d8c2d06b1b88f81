#include "datacenter/DataCenter.h"

namespace datacenter {

TDataID TQDataCenter::GetNewsID(qint32 category) {
    return {{static_cast<quint16>(category), QStringLiteral("新闻虚拟码")}, EPeriodKind::News, 0};
}

}  // namespace datacenter
