#pragma once
// The inside of an image.

#include <QImage>

#include "platform/ui/images/image.h"

struct ImagePixels {
    QImage image;
    bool line_art = false;  // made from two colours: a PDF file mustn't blur it
};

inline PicImage Image_FromQt(QImage image, bool line_art = false) {
    if (image.isNull()) return {};
    line_art = line_art || image.depth() == 1;
    return {std::make_shared<const ImagePixels>(ImagePixels{std::move(image), line_art})};
}
inline QImage ToQt(const PicImage& image) { return image ? image.pixels->image : QImage(); }
