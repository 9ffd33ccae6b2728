#pragma once
// A control that shows one picture at a few zooms, scrolls it, and lets the user drag a rectangle on it:
// class VKWClassImgVwr. Sizes and rectangles are in pixels of the picture, whatever the zoom.

#include <functional>
#include <vector>

#include "platform/ui/images/image.h"
#include "platform/ui/windows/message.h"

// Styles. With neither or both of the last two, the whole picture fits.
enum : unsigned { IVS_SELECT = 1, IVS_FIT_WIDTH = 2, IVS_FIT_HEIGHT = 4 };
inline constexpr int IVN_SELECTION = 1;  // notification: the user is dragging the rectangle

struct ViewedPicture {
    Size size;
    // Its pixels with a longer side of `longest`, or all that it has. Asked again at each zoom.
    std::function<PicImage(int longest)> render;
};

void ImgView_RegisterClass();  // harmless when repeated
// Without selection, and at the zoom that fits unless a standard one is wanted.
void ImgView_SetPicture(Window view, ViewedPicture picture, int zoom = 0);
int ImgView_GetZoom(Window view);  // percent
void ImgView_SetZoom(Window view, int zoom);
bool ImgView_StepZoom(Window view, bool in);  // beeps at either end
Rect ImgView_GetSelection(Window view);
void ImgView_SetSelection(Window view, const Rect& selection);

int ImgView_FitZoom(Size picture, Size room, unsigned style);  // 1 to 10,000
std::vector<int> ImgView_ZoomList(int fit_zoom);               // ascending
