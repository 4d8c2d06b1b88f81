#pragma once

#include <QHash>
#include <QWidget>

#include <functional>
#include <optional>
#include <vector>

#include "controls/tabs/TabSetLook.h"

/// A strip of tabs without pages, for markets and column layouts. It has a classic look and one with
/// pictures.
///
///     tabs->GetTabs().AddObject(u"果品"_qs, marketIndex);
///     tabs->OnChange = [&](int newTab, bool& allow) { ... };
///     connect(tabs, &TTabSet::Click, ...);
namespace controls {

class TScroller;
class TTabSet;

/// Font and colours of a tab set, for the dialogs and settings that change them.
class ITabSetOption {
public:
    virtual ~ITabSetOption() = default;

    /// The font's colour is that of the unselected captions.
    virtual const TColorFont& GetFont() const = 0;
    virtual void SetFont(const TColorFont& font) = 0;
    virtual QColor GetBackgroundColor() const = 0;
    virtual void SetBackgroundColor(const QColor& color) = 0;
    virtual QColor GetSelectedColor() const = 0;
    virtual void SetSelectedColor(const QColor& color) = 0;
    virtual QColor GetUnselectedColor() const = 0;
    virtual void SetUnselectedColor(const QColor& color) = 0;
    virtual QColor GetSelectedFontColor() const = 0;
    virtual void SetSelectedFontColor(const QColor& color) = 0;
    virtual bool GetDitherBackground() const = 0;
    virtual void SetDitherBackground(bool on) = 0;
};

/// The captions of a tab set, each with a number for its owner. A caption that contains "**" is the add tab,
/// which shows a plus sign.
class TTabList {
public:
    explicit TTabList(TTabSet& owner) : owner_(owner) {}

    int Count() const { return int(items_.size()); }
    const QString& operator[](int index) const { return items_[size_t(index)].Caption; }
    int GetObject(int index) const { return items_[size_t(index)].Object; }
    QStringList ToStringList() const;

    void Add(const QString& caption) { AddObject(caption, 0); }
    void AddObject(const QString& caption, int object) { InsertObject(Count(), caption, object); }
    /// The selected tab stays selected.
    void InsertObject(int index, const QString& caption, int object);
    void Put(int index, const QString& caption);
    void Delete(int index);
    void Clear();

private:
    struct TItem {
        QString Caption;
        int Object = 0;
    };

    TTabSet& owner_;
    std::vector<TItem> items_;
};

class TTabSet : public QWidget, public ITabSetOption {
    Q_OBJECT
public:
    enum class TTabStyle { tsStandard, tsOwnerDraw };

    explicit TTabSet(QWidget* parent = nullptr);

    TTabList& GetTabs() { return tabs_; }
    const TTabList& GetTabs() const { return tabs_; }
    /// Replaces all captions and selects the first tab.
    void SetTabs(const QStringList& captions);

    /// -1 if no tab is selected.
    int GetTabIndex() const { return tabIndex_; }
    /// Asks `OnChange` first. Throws std::out_of_range if there is no such tab.
    void SetTabIndex(int index);
    int GetFirstVisibleTab() const { return firstVisibleTab_; }
    /// An index without a tab is ignored.
    void SetFirstVisibleTab(int index);
    /// The number of visible tabs.
    int GetVisibleTabs() const;
    /// The position among the visible tabs, -1 for none. With the first visible tab added, it is an index.
    int TabAtPoint(const QPoint& point) const;
    /// The index of the tab at a point; -1 for none.
    int TabIndexAtPoint(const QPoint& point) const {
        const int place = TabAtPoint(point);
        return place < 0 ? -1 : place + firstVisibleTab_;
    }
    /// Where a tab is shown now; empty if it isn't visible.
    QRect GetTabRect(int index) const;
    /// Shows as many tabs as fit, among them the selected one. To be called when the tabs have been replaced.
    void RefitFirstVisibleTab();

    bool GetImageStyle() const { return imageStyle_; }
    /// Selects the look with pictures instead of the classic one.
    void SetImageStyle(bool on);
    TTabStyle GetStyle() const { return style_; }
    void SetStyle(TTabStyle style);
    /// The present height of the row of tabs.
    int TabAreaHeight() const;
    /// Whether there are scroll buttons if not all tabs fit.
    void SetAutoScroll(bool on);
    TScroller& Scroller() { return *scroller_; }

    const TColorFont& GetFont() const override { return look_.Font; }
    void SetFont(const TColorFont& font) override;
    QColor GetBackgroundColor() const override { return look_.BackgroundColor; }
    void SetBackgroundColor(const QColor& color) override;
    QColor GetSelectedColor() const override { return look_.SelectedColor; }
    void SetSelectedColor(const QColor& color) override;
    QColor GetUnselectedColor() const override { return look_.UnselectedColor; }
    void SetUnselectedColor(const QColor& color) override;
    QColor GetSelectedFontColor() const override { return look_.SelectedFontColor; }
    void SetSelectedFontColor(const QColor& color) override;
    bool GetDitherBackground() const override { return look_.DitherBackground; }
    void SetDitherBackground(bool on) override;

    /// Called before another tab is selected; may refuse that.
    std::function<void(int newTab, bool& allowChange)> OnChange;
    /// These two are for the owner-draw style.
    std::function<void(int index, int& tabWidth)> OnMeasureTab;
    TDrawTab OnDrawTab;

Q_SIGNALS:
    /// The selected tab has changed.
    void Click();
    /// The new font is in use.
    void FontChanged();

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    friend class TTabList;

    void TabInserted(int index);
    void TabDeleted(int index);
    void TabsCleared();

    int MeasureTab(int index) const;
    /// Returns the tabs from `first` on that fit left of `limit`.
    std::vector<TTabFace> LayoutTabs(int first, int limit) const;
    /// The visible tabs, which are laid out at the first call after a change.
    const std::vector<TTabFace>& VisibleFaces() const;
    /// The right end of the room for tabs.
    int TabLimit(bool withScroller) const;
    bool AllTabsFit() const;
    /// The smallest first visible tab with which the tab `index` is visible.
    int FirstTabShowing(int index) const;
    void Changed();
    /// Called when number or captions have changed. Sets the shortcuts: Alt and the letter behind "&" select
    /// a tab, the first one if several have the same letter.
    void TabsChanged();
    void PlaceScroller();

    TTabList tabs_;
    int tabIndex_ = -1;
    int firstVisibleTab_ = 0;
    static constexpr int EndMargin = 5;
    static constexpr int OwnerDrawHeight = 30;
    TTabStyle style_ = TTabStyle::tsStandard;
    bool imageStyle_ = false;
    bool autoScroll_ = true;
    TTabSetLook look_;
    TScroller* scroller_;
    mutable std::optional<std::vector<TTabFace>> faces_;
    bool scrollerDue_ = false;
    QHash<int, int> accelerators_;  // tabs by the ids of their shortcuts
};

}  // namespace controls
