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
    /// Writes settings and layout back; nothing for a page that was not opened.
    void Save(const TPagePlace& place);
    /// As it stands on the screen now, or in its file while the page is not open.
    TPanelLayout GetLayout(const QString& desk) const;

    std::vector<TPageSlot*> GetSlots() const;
    /// The slot whose component the object is or belongs to.
    TPageSlot* FindSlot(const QObject* object) const;

    /// The component that gets typed codes and keys: the one used last, at first the first.
    TPageSlot* GetActiveSlot() const;
    void SetActiveSlot(TPageSlot* slot);

    /// Whether the page is the one on the screen. Then its active component knows that it is active.
    void SetInUse(bool inUse);
    /// Over the whole page, or back into its cell.
    void Maximize(TPageSlot& slot, bool on);
    /// Controls that a component offers for the strip above the page, which shows those of the active one.
    void TakeTools(const TPageSlot& slot, const QList<QWidget*>& tools);

private:
    void TellActive(bool active);
    QWidget* BuildPanel(const TPanelLayout& panel, const TPagePlace& place, QSet<QString>& filesInUse);
    QWidget* BuildCell(const TPanelLayout& panel, const TPagePlace& place, QSet<QString>& filesInUse);
    TPanelLayout ReadPanel(const QWidget* widget, const TPanelLayout& built) const;

    QString name_;
    TPageLoader& loader_;
    bool open_ = false;
    bool damaged_ = false;  // the file could not be read; it is left as it is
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
