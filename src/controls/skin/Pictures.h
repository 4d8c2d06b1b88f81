#pragma once

#include <QSize>

class QPainter;
class QRectF;

/// The small pictures of tabs, scroll bars, drop-down buttons and charts. Each is a PNG file in the program's
/// Image folder, so that users can replace it. The built-in ones are not read from there but drawn, so they
/// are sharp at every size.
namespace controls {

enum class TPicture {
    leftafter,  // scroll button of a tab set, pushed
    leftbefore,
    rightafter,
    rightbefore,
    Unselecttab,  // background of every tab
    Selectedtab,  // drawn over it for the selected tab
    Addtab,
    leftorupbutton,  // first arrow of a scroll bar: points left, or up if turned by 90 degrees
    moverect,        // thumb of a horizontal scroll bar
    rightorbottom,
    CheckListdownButton,

    selfcode_1,  // corner of a page that follows the desktop's code
    selfcode_2,  // corner of a page that keeps a code of its own
    active,      // top edge of the active page
    LGTitle,     // background of titles and tabs, stretched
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

/// Writes the built-in pictures that the Image folder lacks. To be called once, before the first window.
/// Errors are only logged, as the program draws these pictures itself.
void ExtractBuiltInPictures();

/// The size of the built-in picture, or of the one with which the user has replaced it.
QSize PictureSize(TPicture picture);
void DrawPicture(QPainter& painter, TPicture picture, const QRectF& target);
/// Makes the next use read the files again.
void ForgetPictures();

}  // namespace controls
