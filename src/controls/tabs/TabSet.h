#pragma once

#include <QHash>
#include <QWidget>

#include <functional>
#include <optional>
#include <vector>

#include "controls/tabs/TabSetLook.h"

/// A strip of tabs for markets and column layouts, in a classic and in a picture look.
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

/// The captions of a tab set, each with a number for its owner. A caption with "**" in it is the add tab.
class TTabList {
public:
    explicit TTabList(TTabSet& owner) : owner_(owner) {}

    int Count() const { return int(items_.size()); }
    const QString& operator[](int index) const { return items_[size_t(index)].Caption; }
    int GetObject(int index) const { return items_[size_t(index)].Object; }
    QStringList ToStringList() const;

    void Add(const QString& caption) { AddObject(caption, 0); }
    void AddObject(const QString& caption, int object) { InsertObject(Count(), caption, object); }
    /// The selected tab stays the selected one.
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

    /// -1: none.
    int GetTabIndex() const { return tabIndex_; }
    /// Asks OnChange first. Throws std::out_of_range for an index beyond the tabs.
    void SetTabIndex(int index);
    int GetFirstVisibleTab() const { return firstVisibleTab_; }
    /// An index without a tab changes nothing.
    void SetFirstVisibleTab(int index);
    /// Number of tabs that the strip has room for.
    int GetVisibleTabs() const;
    /// Position among the visible tabs; add the first visible one to get an index. -1: none.
    int TabAtPoint(const QPoint& point) const;
    /// Index of the tab at a point; -1: none.
    int TabIndexAtPoint(const QPoint& point) const {
        const int place = TabAtPoint(point);
        return place < 0 ? -1 : place + firstVisibleTab_;
    }
    /// Where a tab is shown now; empty for one that isn't.
    QRect GetTabRect(int index) const;
    /// After the tabs were filled anew: shows as many of them as fit, the selected one included.
    void RefitFirstVisibleTab();

    bool GetImageStyle() const { return imageStyle_; }
    /// The picture look instead of the classic one.
    void SetImageStyle(bool on);
    TTabStyle GetStyle() const { return style_; }
    void SetStyle(TTabStyle style);
    /// Height of the row of tabs now.
    int TabAreaHeight() const;
    /// Scroll buttons when not every tab fits.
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

    /// May refuse the new tab.
    std::function<void(int newTab, bool& allowChange)> OnChange;
    /// In owner-draw style.
    std::function<void(int index, int& tabWidth)> OnMeasureTab;
    TDrawTab OnDrawTab;

Q_SIGNALS:
    /// The selected tab changed.
    void Click();
    /// Once the new font is in effect.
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
    /// The tabs that fit from `first` on, left of `limit`.
    std::vector<TTabFace> LayoutTabs(int first, int limit) const;
    /// The tabs on screen; laid out when first asked for after a change.
    const std::vector<TTabFace>& VisibleFaces() const;
    /// Right end of the room for tabs.
    int TabLimit(bool withScroller) const;
    bool AllTabsFit() const;
    /// The smallest first tab with which `index` is on screen.
    int FirstTabShowing(int index) const;
    void Changed();
    /// Their number or captions: Alt and the letter behind "&" select a tab, the first of several.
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
    QHash<int, int> accelerators_;  // tab by the number of its shortcut
};

}  // namespace controls
