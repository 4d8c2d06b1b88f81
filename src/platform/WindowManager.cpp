#include "platform/WindowManager.h"

#ifdef Q_OS_LINUX
#include <QCoreApplication>
#include <QLibrary>
#include <QVariant>

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <string_view>
#endif

namespace platform {

#ifdef Q_OS_LINUX

namespace {

/// Finds a function of the library xcb, which Qt loads if it uses X11. Programs without windows aren't linked
/// to it.
QFunctionPointer Find(const char* name) {
    static QLibrary library(QStringLiteral("xcb"), 1);
    return library.resolve(name);
}
#define CALL(function, ...) reinterpret_cast<decltype(&function)>(Find(#function))(__VA_ARGS__)

struct TFree {
    void operator()(void* answer) const { std::free(answer); }
    void operator()(xcb_connection_t* display) const {
        // Waits for an answer, so that all requests are done before Qt sends the next one on its own
        // connection.
        std::free(CALL(xcb_get_input_focus_reply, display, CALL(xcb_get_input_focus, display), nullptr));
        CALL(xcb_disconnect, display);
    }
};
template <typename T>
using TOwned = std::unique_ptr<T, TFree>;

/// Opens a connection beside Qt's, which reads all of its events itself. Null on other window systems.
TOwned<xcb_connection_t> Connect() {
    if (QCoreApplication::instance()->property("platformName") != QStringLiteral("xcb")) return nullptr;
    TOwned<xcb_connection_t> display(CALL(xcb_connect, nullptr, nullptr));
    return CALL(xcb_connection_has_error, display.get()) ? nullptr : std::move(display);
}

/// Returns the X server's time, which is part of the event for a changed property.
xcb_timestamp_t GetTime(xcb_connection_t* display, xcb_window_t window) {
    const quint32 notices = XCB_EVENT_MASK_PROPERTY_CHANGE;
    CALL(xcb_change_window_attributes, display, window, XCB_CW_EVENT_MASK, &notices);
    CALL(xcb_change_property, display, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_PRIMARY, XCB_ATOM_INTEGER, 32,
         0, nullptr);
    CALL(xcb_flush, display);
    const TOwned<xcb_generic_event_t> event(CALL(xcb_wait_for_event, display));
    return event && event->response_type == XCB_PROPERTY_NOTIFY
               ? reinterpret_cast<const xcb_property_notify_event_t&>(*event).time
               : XCB_CURRENT_TIME;
}

void AskManager(xcb_connection_t* display, xcb_window_t window, std::string_view request, quint32 first,
                quint32 second = 0) {
    const TOwned<xcb_intern_atom_reply_t> type(
        CALL(xcb_intern_atom_reply, display,
             CALL(xcb_intern_atom, display, false, quint16(request.size()), request.data()), nullptr));
    if (!type) return;
    const xcb_client_message_event_t message{.response_type = XCB_CLIENT_MESSAGE,
                                             .format = 32,
                                             .sequence = 0,
                                             .window = window,
                                             .type = type->atom,
                                             .data = {.data32 = {first, second}}};
    CALL(xcb_send_event, display, false,
         CALL(xcb_setup_roots_iterator, CALL(xcb_get_setup, display)).data->root,
         XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
         reinterpret_cast<const char*>(&message));
}

}  // namespace

bool PassKeyboard(quintptr closing, quintptr next) {
    const TOwned<xcb_connection_t> display = Connect();
    if (!display) return false;
    // Nothing to do if the user has switched to another program while this one was busy.
    const TOwned<xcb_get_input_focus_reply_t> focus(
        CALL(xcb_get_input_focus_reply, display.get(), CALL(xcb_get_input_focus, display.get()), nullptr));
    if (!focus || focus->focus != xcb_window_t(closing)) return true;
    const auto id = xcb_window_t(next);
    // Some window managers give the focus to the owner of the closing window, so the next one becomes its
    // owner.
    CALL(xcb_change_property, display.get(), XCB_PROP_MODE_REPLACE, xcb_window_t(closing),
         XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, 32, 1, &id);
    CALL(xcb_set_input_focus, display.get(), XCB_INPUT_FOCUS_PARENT, id, XCB_CURRENT_TIME);
    return true;
}

bool TakeKeyboard(quintptr window) {
    constexpr quint32 Application = 1;
    const TOwned<xcb_connection_t> display = Connect();
    if (!display) return false;
    const auto id = xcb_window_t(window);
    AskManager(display.get(), id, "_NET_ACTIVE_WINDOW", Application, GetTime(display.get(), id));
    return true;
}

bool Minimise(quintptr window) {
    constexpr quint32 Iconic = 3;
    const TOwned<xcb_connection_t> display = Connect();
    if (!display) return false;
    AskManager(display.get(), xcb_window_t(window), "WM_CHANGE_STATE", Iconic);
    return true;
}

#else

bool PassKeyboard(quintptr /*closing*/, quintptr /*next*/) {
    return false;
}

bool TakeKeyboard(quintptr /*window*/) {
    return false;
}

bool Minimise(quintptr /*window*/) {
    return false;
}

#endif

}  // namespace platform
