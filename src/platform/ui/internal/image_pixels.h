#pragma once
// The inside of an image.

#include <QImage>

#include "platform/ui/images/image.h"

struct ImagePixels {
    QImage image;
    bool line_art = false;  // made from two colours: a PDF file mustn't blur it
    bool cut_off = false;   // the file was damaged, and only its beginning is here
};

// Without the texts that the image's file had.
PicImage Image_FromQt(QImage image, bool line_art = false, bool cut_off = false);
inline QImage ToQt(const PicImage& image) { return image ? image.pixels->image : QImage(); }
