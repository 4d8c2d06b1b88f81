#pragma once

#include "shell/DeskPage.h"

namespace shell {

/// A desktop: its pages as tabs, and the code that they show.
class TDesktop : public controls::TTabControlExSheet {
    Q_OBJECT
public:
    TDesktop(const QString& name, TPageLoader& loader);

    /// The title of the desktop with this folder name.
    static QString CaptionOf(const QString& name);
    const QString& GetName() const { return name_; }
    bool IsOpen() const { return open_; }
    /// Reads the desktop's files and opens the page that was shown last. `SetInUse` has to be called next.
    /// `code` is used if the desktop has no saved code.
    void Open(const datacenter::TQuoteCode& code);
    /// Saves the settings and layouts of the pages, and the list of pages. Returns false with a message if
    /// the list can't be written.
    bool Save(QString* error = nullptr);
    /// Changes how a page is divided, and loads the whole desktop again from its files.
    bool SetPageLayout(const QString& page, TPanelLayout layout, QString* error);

    const datacenter::TQuoteCode& GetCode() const { return config_.Code; }
    /// Changes the desktop's code, and shows it in all components of the current page that take it.
    void SetCode(const datacenter::TQuoteCode& code);
    /// Stores the code that the user has selected in a quote table. The next page that he opens shows it; the
    /// current one doesn't change.
    void ChooseCode(const datacenter::TQuoteCode& code);
    /// Shows a code that the user has typed, also in the active component if that has a code of its own.
    void TypeCode(const datacenter::TQuoteCode& code);
    /// Shows the code in the page named by the component's `DBClickPage`, or else in the K-line page.
    void OpenCodeInView(const QObject* component, const datacenter::TQuoteCode& code);
    /// Shows the desktop's code, or the quote table's if there is none, in the page "F10信息". Returns false
    /// with a message if the desktop lacks a quote table or that page.
    bool OpenF10(QString* error);
    /// Shows the next code of the quote table if `direction` is 1, else the previous one. Wraps around at the
    /// ends.
    void StepCode(int direction);
    /// Reloads the current page.
    void Refresh();

    QString GetStyle() const { return config_.Style; }
    void SetStyle(const QString& style);

    QList<TDeskPage*> GetPages() const;
    TDeskPage* GetActivePage() const;
    TDeskPage* FindPage(const QString& name) const;
    void ActivatePage(TDeskPage* page);
    /// The page and slot that hold the component.
    std::pair<TDeskPage*, TPageSlot*> FindSlot(const QObject* component) const;

    /// To be called when the desktop comes to the front or leaves it.
    void SetInUse(bool inUse);

private:
    TPagePlace PlaceOf(const TDeskPage& page) const;
    void OpenPage(TDeskPage& page);
    pages::TLastChart& LastChart() const { return *loader_.GetRegistry().LastChart; }
    void TakeCode(const datacenter::TQuoteCode& code);
    void Enter(TDeskPage* page);
    void Leave(TDeskPage* page);
    void RefreshPage(const TPageSlot* except = nullptr);
    std::pair<TPageSlot*, pages::IGridCodes*> FindQuoteTable();

    QString name_;
    TPageLoader& loader_;
    TDeskConfig config_;
    bool open_ = false;
    const TDeskPage* fresh_ = nullptr;  // the page just opened, whose components have the code already
    QSet<QString> settingsInUse_;
    controls::TTabControlExHead* titles_;
    controls::TTabControlEx* pages_;
};

}  // namespace shell
