#pragma once

#include <QSize>

class QImage;
class QPainter;
class QRectF;

/// The small pictures of tabs, scroll bars and drop-down buttons. Each is a PNG file in the program's Image
/// folder, so that users can replace it; the built-in ones are drawn anew at every size and pixel ratio.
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
};

/// Writes the built-in pictures that the Image folder lacks; a user's own stay as they are. Once, before the
/// first window. What can't be written is logged; the program then draws the built-in picture.
void ExtractBuiltInPictures();

/// Its own size; that of the user's picture when there is one.
QSize PictureSize(TPicture picture);
void DrawPicture(QPainter& painter, TPicture picture, const QRectF& target);
/// Reads the files again at the next use.
void ForgetPictures();

/// What chart and detail pages share: the marks of pages with a code of their own, of the active page, and
/// the ground of titles.
enum class TChartPicture { selfcode_1, selfcode_2, active, LGTitle };
/// From the Image folder, loaded once; empty when the file is missing.
const QImage& SharedChartPicture(TChartPicture picture);

}  // namespace controls
