#pragma once
// Recorded pictures: drawn once on a device of their own, kept as drawing, and played on any device at any
// size.

#include <memory>

#include "platform/ui/drawing/device.h"

struct Picture;
using PictureRef = std::shared_ptr<const Picture>;

// Records what is drawn until Close. The mapping that is set while recording counts in units of the picture.
class PictureDevice {
  public:
    PictureDevice();
    ~PictureDevice();  // without Close nothing is kept
    PictureDevice(const PictureDevice&) = delete;
    PictureDevice& operator=(const PictureDevice&) = delete;
    operator Device() const { return device_; }
    PictureRef Close();

  private:
    Device device_;
};

// A picture with its measures, as the clipboard takes it.
struct MetaFilePict {
    int width = 0;  // in the picture's units
    int height = 0;
    int units_per_inch_x = 2400;
    int units_per_inch_y = 2400;
    PictureRef picture;
};
MetaFilePict MetaFile_SetPict(int width, int height, int units_per_inch_x, int units_per_inch_y,
                              PictureRef picture);

// Draws it so that (0, 0) to (width, height) of the picture fills the rectangle.
void MetaFile_Play(Device device, const Rect& rect, const MetaFilePict& picture);
