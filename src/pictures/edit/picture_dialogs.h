#pragma once
// The dialogs round one picture: View Picture, Edit Picture, Contrast. None of them stores anything.

#include <optional>

#include "pictures/edit/picture_view_control.h"
#include "pictures/store/stored_picture.h"

ViewedPicture Pic_AsViewed(const StoredPicture& picture, int contrast = 0);

void PicView_Run(Window owner, const ViewedPicture& picture);
// Turning, mirroring, cropping. False when the user cancelled; else `picture.edit` is what he made of it.
// `loses_detail` tells him that it is about to be compressed.
bool PicEdit_Edit(Window owner, StoredPicture& picture, int contrast = 0, bool loses_detail = false);
// The chosen contrast, -100 to 100; after Cancel the given one.
int PicContrast_Run(Window owner, const PicImage& preview, int contrast);
