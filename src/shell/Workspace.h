#pragma once

#include "shell/Desktop.h"

namespace shell {

/// The open desktops: their titles in the main window's caption bar, which one is in front, new and closed
/// ones.
class TWorkspace : public QObject {
    Q_OBJECT
public:
    /// `titles` stands in the caption bar, `pages` takes the desktops.
    TWorkspace(TPageLoader& loader, controls::TTabControlExHead& titles, controls::TTabControlEx& pages);

    /// The desktops of the last run. The one that was in front is opened; it is in use once it can be seen.
    void Load();
    /// False with the first failure's sentence.
    bool Save(QString* error);

    TDesktop* GetActive() const;
    QList<TDesktop*> GetDesktops() const;
    /// The desktop on which the component stands, else the one in front.
    TDesktop* FindDesktop(const QObject* component) const;
    void Activate(TDesktop* desktop);

    /// A copy of the desktop in front under a new name; false with a sentence when the name can't be taken.
    bool Create(const QString& name, QString* error);
    /// The files stay, so it can be opened again. The last desktop can't be closed.
    void Close(TDesktop* desktop);
    QStringList GetClosed() const;
    void OpenClosed(const QString& name);

    /// Codes that pages were given last, for the subscription.
    std::vector<datacenter::TQuoteCode> GetHandedCodes() const;

private:
    TDesktop* Add(const QString& name);
    void FitTitles();

    TPageLoader& loader_;
    controls::TTabControlExHead& titles_;
    controls::TTabControlEx& pages_;
};

}  // namespace shell
