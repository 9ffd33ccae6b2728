#pragma once
// The title and the description that a picture is sent with.

#include "pictures/picture_services.h"

// False: cancelled, and both are as they were.
bool UpPicDlg_Run(Window owner, PictureUpload& upload);
