#pragma once

#include "shell/DeskPage.h"

namespace shell {

/// One desktop: its pages behind their titles, the code that they follow, and the moves between them.
class TDesktop : public controls::TTabControlExSheet {
    Q_OBJECT
public:
    TDesktop(const QString& name, TPageLoader& loader);

    /// What the user calls the desktop with this folder name.
    static QString CaptionOf(const QString& name);
    const QString& GetName() const { return name_; }
    bool IsOpen() const { return open_; }
    /// Reads the desktop's files and opens the page that was left last; SetInUse follows. A desktop without a
    /// code of its own begins with `code`.
    void Open(const datacenter::TQuoteCode& code);
    /// Settings of its pages, their layouts and the list of pages. False with a sentence when the list can't
    /// be written.
    bool Save(QString* error = nullptr);
    /// Gives a page another division; the desktop is built anew from its files.
    bool SetPageLayout(const QString& page, const TPanelLayout& layout, QString* error);

    const datacenter::TQuoteCode& GetCode() const { return config_.Code; }
    /// The desk's code from now on, for every page in view that follows it.
    void SetCode(const datacenter::TQuoteCode& code);
    /// The user chose it in a quote table: it is what the page that he turns to shows.
    void ChooseCode(const datacenter::TQuoteCode& code);
    /// A code typed by the user goes to the active component in any case.
    void TypeCode(const datacenter::TQuoteCode& code);
    /// Shows the code in the page that the component's DBClickPage names.
    void OpenCodeInView(const QObject* component, const datacenter::TQuoteCode& code);
    /// Shows the code of the quote table in view, else the present one, in the page "F10信息"; false with a
    /// sentence when there is no table or page.
    bool OpenF10(QString* error);
    /// 1 next, other values previous code of the quote table, wrapping.
    void StepCode(int direction);
    /// Loads everything in view anew.
    void Refresh();

    QString GetStyle() const { return config_.Style; }
    void SetStyle(const QString& style);

    QList<TDeskPage*> GetPages() const;
    TDeskPage* GetActivePage() const;
    TDeskPage* FindPage(const QString& name) const;
    void ActivatePage(TDeskPage* page);
    /// The page and slot that hold the component.
    std::pair<TDeskPage*, TPageSlot*> FindSlot(const QObject* component) const;

    /// When the desktop comes to the front or leaves it.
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
    const TDeskPage* fresh_ = nullptr;  // its components got the code when they were created
    QSet<QString> settingsInUse_;
    controls::TTabControlExHead* titles_;
    controls::TTabControlEx* pages_;
};

}  // namespace shell
