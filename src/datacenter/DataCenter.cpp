#include "datacenter/DataCenter.h"

namespace datacenter {

foundation::TSec1900 TQDataCenter::AdjustTimeZoneSeconds(int zone, foundation::TSec1900 time) const {
    if (DisplayZone < -12 || DisplayZone > 13) return time;
    return time + static_cast<quint32>((DisplayZone - zone) * 3600);
}

TDataID TQDataCenter::GetNewsID(qint32 category) {
    return {{static_cast<quint16>(category), QStringLiteral("新闻虚拟码")}, EPeriodKind::News, 0};
}

}  // namespace datacenter
