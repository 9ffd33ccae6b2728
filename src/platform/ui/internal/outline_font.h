#pragma once
// A small font made from the outlines of glyphs, as PDF files hold it (Compact Font Format). Whatever kind of
// font the glyphs come from, only these take room.

#include <QByteArray>
#include <QPainterPath>
#include <cstdint>
#include <string>
#include <vector>

struct OutlineGlyph {
    std::uint8_t code = 0;   // that stands for it in texts
    std::u32string letters;  // that it stands for
    double width = 0;        // 1/1000 of the font's size
    QPainterPath outline;    // the same unit, up is negative
};

QByteArray OutlineFont_Make(const QByteArray& name, const std::vector<OutlineGlyph>& glyphs);
