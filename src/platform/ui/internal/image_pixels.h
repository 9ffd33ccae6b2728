#pragma once
// The inside of an image.

#include <QImage>

#include "platform/ui/images/image.h"

struct ImagePixels {
    QImage image;
    bool line_art = false;  // made from two colours: a PDF file mustn't blur it
};

// Without the texts that the image's file had.
PicImage Image_FromQt(QImage image, bool line_art = false);
inline QImage ToQt(const PicImage& image) { return image ? image.pixels->image : QImage(); }
