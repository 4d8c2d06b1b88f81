#pragma once

#include <QPixmap>
#include <QPointer>

#include <optional>

#include "controls/tabs/PanelEx.h"

/// Pages with a row of titles that may stand elsewhere: the main window keeps its desktops' titles in its
/// title bar and the desktops below.
///
///     auto* pages = new TTabControlEx(window);
///     auto* titles = new TTabControlExHead(titleBar);
///     titles->SetTabControl(pages);
///     UseThemeTitles(*titles, true);
///     pages->SetActivePage(new TTabControlExSheet(u"行情"_qs, pages));
namespace controls {

class TScroller;
class TTabControlEx;
class TTabControlExHead;

/// One page.
class TTabControlExSheet : public TBasePanelEx {
    Q_OBJECT
public:
    explicit TTabControlExSheet(const QString& caption = {}, QWidget* parent = nullptr);
    ~TTabControlExSheet() override;

    QString GetCaption() const { return caption_; }
    void SetCaption(const QString& caption);

    /// To the front, and active page of the tab control that holds it.
    void Activate();

private:
    friend class TTabControlEx;

    QString caption_;
    QPointer<TTabControlEx> listedIn_;
};

/// The page area; one sheet is visible at a time. The sheets belong to their Qt parents.
class TTabControlEx : public QWidget {
    Q_OBJECT
public:
    explicit TTabControlEx(QWidget* parent = nullptr);
    ~TTabControlEx() override;

    /// Links both ways.
    void SetHead(TTabControlExHead* head);

    TTabControlExSheet* GetActivePage() const { return activePage_; }
    void SetActivePage(TTabControlExSheet* sheet);

    /// The sheets among its children, in the order in which they were first found.
    const QList<TTabControlExSheet*>& GetSheets();
    void UpdateSheets();
    /// Takes the sheet out and frees it. Doesn't choose another active page: set one first.
    void RemoveSheet(TTabControlExSheet* sheet);
    /// Takes the sheet out without freeing it.
    void DetachSheet(TTabControlExSheet* sheet);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    friend class TTabControlExSheet;

    bool Unlist(TTabControlExSheet* sheet);
    void UpdateHead();

    QList<TTabControlExSheet*> sheets_;
    QPointer<TTabControlExSheet> activePage_;
    QPointer<TTabControlExHead> head_;
};

/// How a head draws its titles. Pictures are drawn at their own size, so give them a device pixel ratio.
struct TTitleLook {
    QColor BkColor = Qt::black;  // face of a title without a picture
    QColor ActiveBkColor = Qt::black;
    int PageTitleWidth = 50;
    int TitleStartLeft = 0;  // x of the first title shown
    QPixmap BkImage = {};
    QPixmap ActiveBkImage = {};
    int BkImageTop = 0;
    QPixmap FillImage = {};  // stretched over the whole head before the titles
    int CaptionLeft = 0;     // within a title drawn with a picture
    int CaptionTop = 0;
    QRect CloseButtonRect = {};  // within a title; empty: no close button
    bool Transparent = false;    // the parent's picture shows behind the titles
    bool Scrolls = false;  // shows whole titles only, the active one included, and buttons for the others
};

/// One title about to be drawn.
struct TDrawPage {
    TTabControlExSheet& Page;
    QPainter& Canvas;
    QRect Rect;
    QRect CloseRect;
    bool Active;
    bool DefaultDraw;
    QString Caption;
};

/// The row of page titles. A click on one changes the page or asks for its end.
class TTabControlExHead : public TBasePanelEx {
    Q_OBJECT
public:
    explicit TTabControlExHead(QWidget* parent = nullptr);

    void SetTabControl(TTabControlEx* tabControl);

    const TTitleLook& GetLook() const { return look_; }
    void SetLook(const TTitleLook& look);

    /// Index of the first title shown; an index without a sheet changes nothing.
    int GetFirstTab() const { return firstTab_; }
    void SetFirstTab(int index);

    /// Right of the last title, for add and scroll buttons; none without a tab control.
    std::optional<QRect> GetFreeRect() const;
    /// None for a sheet that has no title: before the first tab, closing, or not in the list.
    std::optional<QRect> GetPageRect(const TTabControlExSheet* sheet) const;
    std::optional<QRect> GetCloseButtonRect(const TTabControlExSheet* sheet) const;

    struct THit {
        TTabControlExSheet* Sheet = nullptr;
        bool OnClose = false;
    };
    THit PageAtPoint(const QPoint& point) const;
    /// What lies under the mouse now.
    THit GetHotPage() const { return PageAtPoint(hotPoint_); }

    /// May draw a title itself (DefaultDraw off) or change its caption.
    std::function<void(TDrawPage&)> OnDrawPage;
    /// May change a caption drawn over a picture.
    std::function<void(QString&)> OnDrawPageCaption;

Q_SIGNALS:
    void CloseButtonClick(controls::TTabControlExSheet* sheet);
    /// A click on a title, before the page changes.
    void ActivePageChange(controls::TTabControlExSheet* sheet);
    void AfterActivePageChange(controls::TTabControlExSheet* sheet);

protected:
    void PanelClick(const QPoint& position) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void leaveEvent(QEvent* event) override;
    bool event(QEvent* event) override;

private:
    friend class TTabControlEx;

    /// Places the titles anew after a change of pages, look or width.
    void Fit(bool showActive);
    void DrawTitle(QPainter& painter, TTabControlExSheet& sheet, const QRect& rect);
    void SetHotPoint(const QPoint& point);

    QPointer<TTabControlEx> tabControl_;
    TTitleLook look_;
    int firstTab_ = 0;
    int room_ = 0;  // right end of the titles when they scroll
    QPointer<TTabControlExSheet> shownPage_;
    TScroller* scroller_;
    QPoint hotPoint_{-1, -1};
};

/// Titles in the common look, long captions shortened; `closable` adds a cross to each.
void UseThemeTitles(TTabControlExHead& head, bool closable);

}  // namespace controls
