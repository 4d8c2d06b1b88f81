#pragma once

#include "typing/Program.h"

/// A program with one of its windows, for a simulated user who works with the mouse.
struct TDesk {
    static TDesk Open(const QString& window, unsigned seed);
    static QStringList GetWindows();

    /// Enters an order, so that only its button has to be clicked. Windows with lists only need nothing.
    /// Returns false if the window isn't open yet.
    bool EnterOrder(const QString& code) const;
    /// Switches to another list, or to another way of ordering.
    void Turn() const;

    std::unique_ptr<TProgram> Program;
    bool HasOrderWindow;
};
