#pragma once

#include "controls/tabs/TabControlEx.h"
#include "shell/PageLoader.h"

class QStackedLayout;
class QStackedWidget;

namespace shell {

/// One page of a desktop: cells between splitters, each with one component or several as tabs. Its components
/// are created when it is first opened.
class TDeskPage : public controls::TTabControlExSheet {
    Q_OBJECT
public:
    TDeskPage(const QString& name, TPageLoader& loader);

    const QString& GetName() const { return name_; }
    bool IsOpen() const { return open_; }
    /// Reads the page's file and creates its components.
    void Open(const TPagePlace& place, QSet<QString>& filesInUse);
    /// Saves the settings and the layout. Does nothing if the page wasn't opened.
    void Save(const TPagePlace& place);
    /// The layout on the screen, or the one in the page file if the page isn't open.
    TPanelLayout GetLayout(const QString& desk) const;

    std::vector<TPageSlot*> GetSlots() const;
    /// The slot whose component the object is or belongs to.
    TPageSlot* FindSlot(const QObject* object) const;

    /// The component that gets typed codes and keys: the one used last, or the first if none was used.
    TPageSlot* GetActiveSlot() const;
    void SetActiveSlot(TPageSlot* slot);

    /// To be called when the page appears on the screen or leaves it. Tells the active component.
    void SetInUse(bool inUse);
    /// Enlarges the component to the whole page, or puts it back into its cell.
    void Maximize(TPageSlot& slot, bool on);
    /// Adds a component's buttons to the tool strip above the page, which shows those of the active
    /// component.
    void TakeTools(const TPageSlot& slot, const QList<QWidget*>& tools);

private:
    void TellActive(bool active);
    QWidget* BuildPanel(const TPanelLayout& panel, const TPagePlace& place, QSet<QString>& filesInUse);
    QWidget* BuildCell(const TPanelLayout& panel, const TPagePlace& place, QSet<QString>& filesInUse);
    TPanelLayout ReadPanel(const QWidget* widget, const TPanelLayout& built) const;

    QString name_;
    TPageLoader& loader_;
    bool open_ = false;
    bool damaged_ = false;  // the page file couldn't be read, and isn't overwritten
    TPanelLayout layout_;
    std::vector<std::unique_ptr<TPageSlot>> slots_;
    TPageSlot* active_ = nullptr;
    bool inUse_ = false;

    QStackedWidget* toolStrip_;
    QWidget* noTools_;
    QHash<const TPageSlot*, QWidget*> tools_;
    QStackedLayout* area_;
    QWidget* panels_ = nullptr;
    QWidget* fullSize_;  // holds a maximised component
    QPointer<QWidget> maximizedFrom_;
};

}  // namespace shell
