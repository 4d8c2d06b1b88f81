#include "tradedesk/OrderButton.h"

#include <QPushButton>

#include "controls/PreventDoublePress.h"

namespace tradedesk {

QPushButton* MakeOrderButton(const QString& caption, const QColor& color) {
    constexpr int Height = 34;
    auto* button = new QPushButton(caption);
    button->setMinimumHeight(Height);
    controls::PreventDoublePress(*button);
    QPalette palette = button->palette();
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::ButtonText, color);
    button->setPalette(palette);
    return button;
}

}  // namespace tradedesk
