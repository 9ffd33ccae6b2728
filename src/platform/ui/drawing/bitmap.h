#pragma once
// Bitmaps: pictures with transparency, mostly from resources/bitmaps. Drawings (SVG) are sharp at any size
// and take their lines' colour from the desktop.

#include <memory>
#include <string>
#include <string_view>

#include "platform/ui/drawing/device.h"

struct Bitmap;
using BitmapRef = std::shared_ptr<Bitmap>;

// By the name that labels and dialog templates use. A missing one is an error.
BitmapRef Bitmap_Load(std::string_view name);
BitmapRef Bitmap_Create(int width, int height);  // all transparent
Size Bitmap_Size(const Bitmap& bitmap);          // pixels at 96 to the inch

// Draws on a bitmap. The device's pixels are the bitmap's.
class BitmapDevice {
  public:
    explicit BitmapDevice(BitmapRef bitmap);
    ~BitmapDevice();
    BitmapDevice(const BitmapDevice&) = delete;
    BitmapDevice& operator=(const BitmapDevice&) = delete;
    operator Device() const { return device_; }

  private:
    BitmapRef bitmap_;
    Device device_;
};

enum BitmapState { BitmapNormal, BitmapDisabled };  // disabled: pale and without colour
// Stretched into the rectangle; what is transparent stays as it was.
void Bitmap_Paint(Device device, const Rect& rect, const Bitmap& bitmap, BitmapState state = BitmapNormal);
// One cell of a strip, or any other part of the bitmap, in its pixels.
void Bitmap_PaintPart(Device device, const Rect& rect, const Bitmap& bitmap, const Rect& part,
                      BitmapState state = BitmapNormal);
void Bitmap_Tile(Device device, const Rect& rect, const Bitmap& bitmap);
// Fills with the bitmap, side by side; where it is transparent, with ColorFace.
BrushRef Brush_CreatePattern(BitmapRef bitmap);
