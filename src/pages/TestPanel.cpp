#include "pages/TestPanel.h"

#include <QDateTime>
#include <QPainter>
#include <QRandomGenerator>

#include "controls/Colors.h"

namespace pages {

namespace {
const QString ColorName = QStringLiteral("Color");
}

TTestPanel::TTestPanel(QWidget* parent)
    : QWidget(parent), caption_(QDateTime::currentDateTime().toString(QStringLiteral("yyyy/M/d H:mm:ss"))) {
    auto* random = QRandomGenerator::global();
    color_ = QColor(random->bounded(255), random->bounded(255), random->bounded(255));
}

void TTestPanel::AddProperties(QStringList& nameValue) {
    nameValue.append(QStringLiteral("%1=%2").arg(ColorName).arg(controls::ColorToRef(color_)));
}

void TTestPanel::Write(QDomElement child) {
    child.setAttribute(ColorName, controls::ColorToRef(color_));
}

void TTestPanel::Read(QDomElement firstChild) {
    color_ = controls::ColorFromText(firstChild.attribute(ColorName), color_);
    update();
}

void TTestPanel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), color_);
    painter.setPen(color_.lightness() > 127 ? Qt::black : Qt::white);
    painter.drawText(rect(), Qt::AlignCenter, caption_);
    painter.setPen(Qt::red);
    painter.drawText(rect(), Qt::AlignLeft | Qt::AlignTop, QStringLiteral("测试面板 ") + caption_);
}

void RegisterTestPanel(TPageRegistry& registry) {
    registry.Add(QStringLiteral("TTestPanel"), {.Create = [](QWidget* parent, datacenter::TMarketServices&) {
                     return new TTestPanel(parent);
                 }});
}

}  // namespace pages
