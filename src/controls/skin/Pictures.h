#pragma once

#include <QSize>

class QPainter;
class QRectF;

/// The small pictures of tabs, scroll bars, drop-down buttons and charts. Each is a PNG file in the program's
/// Image folder, so that users can replace it; the built-in ones are drawn anew at every size and pixel
/// ratio.
namespace controls {

enum class TPicture {
    leftafter,  // scroll button of a tab set, pushed
    leftbefore,
    rightafter,
    rightbefore,
    Unselecttab,  // every tab
    Selectedtab,  // over it, for the selected one
    Addtab,
    leftorupbutton,  // first arrow of a scroll bar; a quarter turn to the right makes it point up
    moverect,        // thumb of a level scroll bar
    rightorbottom,
    CheckListdownButton,

    selfcode_1,  // corner of a page that follows the desk's code
    selfcode_2,  // of one that keeps a code of its own
    active,      // top edge of the active page
    LGTitle,     // ground of titles and tabs, stretched
    buy,
    close,
    reshow,
    eraser,
    refresh,
    comment,
    pz,  // settings
    pz2,
    pen,  // mouse cursor, its tip at the bottom left
};

/// Writes the built-in pictures that the Image folder lacks; a user's own stay as they are. Once, before the
/// first window. What can't be written is logged; the program then draws the built-in picture.
void ExtractBuiltInPictures();

/// Its own size; that of the user's picture when there is one.
QSize PictureSize(TPicture picture);
void DrawPicture(QPainter& painter, TPicture picture, const QRectF& target);
/// Reads the files again at the next use.
void ForgetPictures();

}  // namespace controls
