#pragma once

#include <QList>
#include <QString>

#include "news/web/NewsServers.h"

namespace news {

struct TNewsCategory {
    const char* Key;  // of its text in the language table, after "LName_TNewsGraph_"
    QString Caption;
    int Code;
    QList<TNewsCategory> Parts = {};
};

/// The categories that have buttons on a news page.
inline const QList<TNewsCategory>& NewsCategories() {
    static const QList<TNewsCategory> all{
        {"btnTitle1", QStringLiteral("全部"), AllNews},
        {"btnTitle2",
         QStringLiteral("机构看盘"),
         0,
         {{"btnSubTitle1", QStringLiteral("全部"), 0},
          {"btnSubTitle2", QStringLiteral("金属"), 6},
          {"btnSubTitle3", QStringLiteral("农产品"), 7},
          {"btnSubTitle4", QStringLiteral("能源化工"), 8}}},
        {"btnTitle3",
         QStringLiteral("金属资讯"),
         1,
         {{"btnSubTitle5", QStringLiteral("全部"), 1},
          {"btnSubTitle6", QStringLiteral("铜"), 9},
          {"btnSubTitle7", QStringLiteral("铝"), 10},
          {"btnSubTitle8", QStringLiteral("锌"), 11},
          {"btnSubTitle9", QStringLiteral("L M E"), 12},
          {"btnSubTitle10", QStringLiteral("C O M E X"), 13},
          {"btnSubTitle11", QStringLiteral("贵金属"), 14},
          {"btnSubTitle12", QStringLiteral("黑色金属"), 15}}},
        {"btnTitle4",
         QStringLiteral("农产品"),
         2,
         {{"btnSubTitle13", QStringLiteral("全部"), 2},
          {"btnSubTitle14", QStringLiteral("豆类"), 16},
          {"btnSubTitle15", QStringLiteral("谷类"), 17},
          {"btnSubTitle16", QStringLiteral("棉花"), 18},
          {"btnSubTitle17", QStringLiteral("糖"), 19},
          {"btnSubTitle18", QStringLiteral("C B O T"), 20}}},
        {"btnTitle5",
         QStringLiteral("能源化工"),
         3,
         {{"btnSubTitle19", QStringLiteral("全部"), 3},
          {"btnSubTitle20", QStringLiteral("A T P"), 21},
          {"btnSubTitle21", QStringLiteral("燃料油"), 22},
          {"btnSubTitle22", QStringLiteral("橡胶"), 23},
          {"btnSubTitle23", QStringLiteral("N Y M E X"), 24}}},
        {"btnTitle6", QStringLiteral("财经资讯"), 4},
        {"btnTitle7", QStringLiteral("现货信息"), 5},
        {"btnTitle8", QStringLiteral("专用网站"), OwnSite},
    };
    return all;
}

}  // namespace news
