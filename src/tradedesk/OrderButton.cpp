#include "tradedesk/OrderButton.h"

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"

namespace tradedesk {

TOrderButton::TOrderButton(const QString& caption, const QColor& color)
    : QPushButton(caption), color_(color) {
    constexpr int Height = 34;
    setMinimumHeight(Height);
    controls::PreventDoublePress(*this);
    SetObstacle({});
    connect(this, &QPushButton::clicked, this, [this] {
        if (HasObstacle())
            foundation::GetDialogs().ShowMessage(obstacle_);
        else
            Q_EMIT Wanted();
    });
}

void TOrderButton::SetObstacle(const QString& text) {
    obstacle_ = text;
    QPalette colors = palette();
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        colors.setColor(group, QPalette::ButtonText, HasObstacle() ? controls::theme::DimText : color_);
    setPalette(colors);
}

QString WaitingObstacle() {
    return QStringLiteral("上一笔委托还没有得到答复，这一笔没有发出。");
}

}  // namespace tradedesk
