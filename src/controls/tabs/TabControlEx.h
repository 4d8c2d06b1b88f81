#pragma once

#include <QPixmap>
#include <QPointer>

#include <optional>

#include "controls/tabs/PanelEx.h"

/// Pages, and a row of titles that can be anywhere else: the main window has the titles of its desktops in
/// the title bar, and the desktops below.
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

    /// Brings the page to the front, as the active one of its tab control.
    void Activate();

private:
    friend class TTabControlEx;

    QString caption_;
    QPointer<TTabControlEx> listedIn_;
};

/// The area of the pages, of which one is visible at a time. Pages belong to their Qt parents.
class TTabControlEx : public QWidget {
    Q_OBJECT
public:
    explicit TTabControlEx(QWidget* parent = nullptr);
    ~TTabControlEx() override;

    /// Sets the row of titles, and links that to this object.
    void SetHead(TTabControlExHead* head);

    TTabControlExSheet* GetActivePage() const { return activePage_; }
    void SetActivePage(TTabControlExSheet* sheet);

    /// The pages among its children, in the order in which they were first found.
    const QList<TTabControlExSheet*>& GetSheets();
    void UpdateSheets();
    /// Removes and deletes a page. No other page becomes active: call `SetActivePage` first.
    void RemoveSheet(TTabControlExSheet* sheet);
    /// Removes a page without deleting it.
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

/// How titles are drawn. Pictures are drawn at their own size, so they need a device pixel ratio.
struct TTitleLook {
    QColor BkColor = Qt::black;  // background of a title without a picture
    QColor ActiveBkColor = Qt::black;
    int PageTitleWidth = 50;
    int TitleStartLeft = 0;  // x of the first visible title
    QPixmap BkImage = {};
    QPixmap ActiveBkImage = {};
    int BkImageTop = 0;
    QPixmap FillImage = {};  // background of the whole row, stretched
    int CaptionLeft = 0;     // within a title drawn with a picture
    int CaptionTop = 0;
    QRect CloseButtonRect = {};  // within a title; empty: no close button
    bool Transparent = false;    // the parent is visible behind the titles
    bool Scrolls = false;        // whole titles only, with scroll buttons; scrolls to a newly active page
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

/// The row of page titles. A click on a title activates its page; one on the cross asks to close it.
class TTabControlExHead : public TBasePanelEx {
    Q_OBJECT
public:
    explicit TTabControlExHead(QWidget* parent = nullptr);

    void SetTabControl(TTabControlEx* tabControl);

    const TTitleLook& GetLook() const { return look_; }
    void SetLook(const TTitleLook& look);

    /// Index of the first visible title. An index without a page is ignored.
    int GetFirstTab() const { return firstTab_; }
    void SetFirstTab(int index);

    /// The room to the right of the last title, for an add button; nullopt without a tab control.
    std::optional<QRect> GetFreeRect() const;
    /// nullopt for a page without a title: before the first visible one, closing, or not in the list.
    std::optional<QRect> GetPageRect(const TTabControlExSheet* sheet) const;
    std::optional<QRect> GetCloseButtonRect(const TTabControlExSheet* sheet) const;

    struct THit {
        TTabControlExSheet* Sheet = nullptr;
        bool OnClose = false;
    };
    THit PageAtPoint(const QPoint& point) const;
    /// The title under the mouse.
    THit GetHotPage() const { return PageAtPoint(hotPoint_); }

    /// May draw a title itself and set `DefaultDraw` to false, or change its caption.
    std::function<void(TDrawPage&)> OnDrawPage;
    /// May change a caption drawn over a picture.
    std::function<void(QString&)> OnDrawPageCaption;

Q_SIGNALS:
    void CloseButtonClick(controls::TTabControlExSheet* sheet);
    /// The user has clicked a title. Emitted before the page changes.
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

    /// Lays out the titles again after a change of pages, look or width.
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

/// Gives titles the common look and shortens long captions; `closable` adds a cross to each.
void UseThemeTitles(TTabControlExHead& head, bool closable);

}  // namespace controls
