#pragma once

#include <QList>
#include <QObject>

class QAbstractScrollArea;
class QScrollBar;
class QWidget;

/// The dark look "2013风格" for single controls. Attached controls have it until the skin object is deleted:
///
///     skin = new TSkinScrollBar2013(grid);
///     skin->AttachScrollBars(grid);
namespace controls {

class TSkinControl2013 : public QObject {
    Q_OBJECT
public:
    explicit TSkinControl2013(QWidget* owner);
    ~TSkinControl2013() override;

    void SetSkinEnabled(bool on);

protected:
    void Attach(QWidget* control);

private:
    QList<QWidget*> controls_;
    bool enabled_ = true;
};

/// The scroll bars of a list or grid, the corner between them and the frame around it.
class TSkinScrollBar2013 : public TSkinControl2013 {
public:
    using TSkinControl2013::TSkinControl2013;
    void AttachScrollBars(QAbstractScrollArea* control);
};

/// A single scroll bar.
class TSkinScControl2013 : public TSkinControl2013 {
public:
    using TSkinControl2013::TSkinControl2013;
    void AttachScrollBar(QScrollBar* scrollBar);
};

/// The frame of an input field.
class TSkinEdit2013 : public TSkinControl2013 {
public:
    using TSkinControl2013::TSkinControl2013;
    void AttachControl(QWidget* edit);
};

}  // namespace controls
