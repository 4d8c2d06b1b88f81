#pragma once

#include "typing/Program.h"

/// A program with one of its windows, for somebody who works by mouse.
struct TDesk {
    static TDesk Open(const QString& window, unsigned seed);
    static QStringList GetWindows();

    /// Enters an order that only has to be sent, unless he works with the lists alone. False: the window has
    /// yet to open.
    bool EnterOrder(const QString& code) const;
    /// To another list, or another way to order.
    void Turn() const;

    std::unique_ptr<TProgram> Program;
    bool HasOrderWindow;
};
