#pragma once
// What the user has done to a picture. It is kept beside the picture's file, which stays as it was, and
// applied whenever the picture is shown: first the part is cut out, then it is mirrored, then turned.

#include <string>
#include <string_view>

#include "platform/ui/drawing/geometry.h"

struct PictureEdit {
    Rect part;  // in pixels of the upright original; empty: all of it
    bool mirrored = false;
    int quarter_turns = 0;  // clockwise, 0 to 3
    bool operator==(const PictureEdit&) const = default;

    // Each of them as the user sees the picture now.
    void Turn(int quarters);
    void Mirror();  // left and right change places
    void Flip();    // top and bottom do
    void Crop(const Rect& shown, Size original);

    Rect PartOf(Size original) const;  // never empty, never outside
    Size SizeOf(Size original) const;  // of what is shown
};

std::string PicEdit_Encode(const PictureEdit& edit);
PictureEdit PicEdit_Decode(std::string_view bytes);  // no edit for bytes that make no sense

// Reduced so that its longer side is at most `longest`, and its shorter one at least 1.
Size Pic_FitSize(Size size, int longest);
