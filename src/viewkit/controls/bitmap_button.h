#pragma once
// Two controls that show a bitmap, named by their text: a push button, also for toolbars (class Label(23)),
// and a picture that may be clicked (class Label(18), or VKWDIBCtrl).

#include <string_view>

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/windows/window.h"

// Styles of the button. All notify with BN_CLICKED.
enum : unsigned {
    BMB_CHECK = 0x01,     // BM_SETCHECK keeps it down
    BMB_REPEAT = 0x02,    // notifies again and again while it is held
    BMB_NO_FOCUS = 0x04,  // leaves the keyboard to its parent
    BMB_CAPTION = 0x10,   // writes the bitmap's caption under it
};
inline constexpr unsigned BMP_CLICKABLE = 1;  // of the picture

void BmButton_Register();  // all classes; harmless when repeated
// A button that leaves the keyboard to its parent, and its end; where there is none of that id, nothing
// happens.
Window Dlg_MakeBitmapButton(Window parent, std::u16string_view bitmap, const Rect& place, int id,
                            bool visible = true);
void BmButton_SetBitmapName(Window button, std::u16string_view name);
// A picture of the user's in place of the bitmap of that name.
void BmButton_SetPicture(Window button, BitmapRef picture);
// A text in place of the bitmap; it may take several lines.
void BmButton_SetCaptionBitmap(Window button, std::u16string_view caption);
// Who gets WM_COMMAND; none is the parent.
void BmButton_SetNotifyWindow(Window button, Window target);
// Between two notifications of a button that is held. Others who repeat go at the same pace.
int BmButton_GetRepeatInterval();

void BmPicture_SetBitmapName(Window picture, std::u16string_view name);
