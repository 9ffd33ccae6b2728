#pragma once
// The slides of a Photo CD in two rows of four, of which one is selected: class VKWClassPCDButton.

#include "pictures/input/photo_cd.h"
#include "platform/ui/windows/message.h"

enum SlidesNotification { SlidesScrolled = 1, SlidesDoubleClicked = 2 };

void PhotoCd_RegisterClass();
// Selects the picture with that number, or the next that there is.
void PhotoCdSlides_Show(Window slides, const PhotoCd& disc, int number);
void PhotoCdSlides_Select(Window slides, int number);
int PhotoCdSlides_GetNumber(Window slides);
