#pragma once

#include "pages/PageRegistry.h"

namespace pages {

/// A coloured page that keeps a place on a desktop free, to try its layout. It shows the time of its
/// creation. Its colour is saved in the page file.
class TTestPanel : public QWidget, public TPageComponent, public IPanelProperties {
public:
    explicit TTestPanel(QWidget* parent = nullptr);

    QColor GetColor() const { return color_; }

    void AddProperties(QStringList& nameValue) override;
    QObject* Object() override { return this; }
    void Write(QDomElement child) override;
    void Read(QDomElement firstChild) override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString caption_;
    QColor color_;
};

void RegisterTestPanel(TPageRegistry& registry);

}  // namespace pages
