#pragma once

#include "shell/Desktop.h"

namespace shell {

/// The open desktops, with their titles in the main window's caption bar. Switches between them, and creates,
/// closes and reopens them.
class TWorkspace : public QObject {
    Q_OBJECT
public:
    /// `titles` is in the caption bar, `pages` holds the desktops.
    TWorkspace(TPageLoader& loader, controls::TTabControlExHead& titles, controls::TTabControlEx& pages);

    /// Opens the desktops of the last run, and loads the one that was in front. The caller has to
    /// call that desktop's `SetInUse` once the main window is visible.
    void Load();
    /// Saves all desktops. Returns false with the message of the first one that fails.
    bool Save(QString* error);

    TDesktop* GetActive() const;
    QList<TDesktop*> GetDesktops() const;
    /// The desktop that the component is on, or else the one in front.
    TDesktop* FindDesktop(const QObject* component) const;
    void Activate(TDesktop* desktop);

    /// Creates a copy of the desktop in front, under a new name. Returns false with a message if that fails.
    bool Create(const QString& name, QString* error);
    /// Closes a desktop. Its files stay, so it can be opened again. The last open one can't be closed.
    void Close(TDesktop* desktop);
    QStringList GetClosed() const;
    void OpenClosed(const QString& name);

    /// The codes that pages were given last, to be subscribed.
    std::vector<datacenter::TQuoteCode> GetHandedCodes() const;

private:
    TDesktop* Add(const QString& name);
    void FitTitles();

    TPageLoader& loader_;
    controls::TTabControlExHead& titles_;
    controls::TTabControlEx& pages_;
};

}  // namespace shell
