// A page of 5,000 boxes with text, as a large chart paints it.

#include <benchmark/benchmark.h>

#include <string>

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/drawing/picture.h"

namespace {

// Paints the same page of boxes by two routes, straight into a bitmap, and into a recording that
// is then played into a bitmap. PaintBoxes takes whatever device it is given and so serves both,
// which makes the difference between the two times the price of recording and playing.
constexpr int kBoxes = 5000;

std::u16string Digits(int number) {
    const std::string digits = std::to_string(number);
    return {digits.begin(), digits.end()};
}

void PaintBoxes(Device device) {
    // 2400 units map to 96 pixels, so 25 units are one pixel and the font height of 250 is 10
    // pixels.
    DC_SetMapping(device, {{0, 0}, {2400, 2400}, {0, 0}, {96, 96}});
    DC_SetBkMode(device, TRANSPARENT);
    const Font font = Font32_Create({.height = -250, .face = u"Times New Roman"});
    const Pen pen = Pen32_Create(PS_SOLID, 24, Color_FromRGB(0, 0, 128));
    const BrushRef brush = Brush_Create(Color_FromRGB(255, 255, 230));
    for (int i = 0; i < kBoxes; ++i) {
        // Fifty boxes to a row. Box 4999 is in column 49 and row 99, at x = 44200 and y = 35740,
        // and ends at pixel 1800 by 1442, still inside the bitmap of 1900 by 1500.
        const int x = i % 50 * 900 + 100, y = i / 50 * 360 + 100;
        DC_SelectPen(device, pen);
        DC_SelectBrush(device, brush);
        G32_Rectangle(device, {x, y, x + 800, y + 300});
        DC32_SelectFont(device, font);
        DC_SetTextColor(device, 0);
        const std::u16string text = u"Anna " + Digits(i);
        const Size size = G32_GetTextExtentPoint(device, text);
        // Centred by the measured width: a text 500 wide starts 150 units into the box.
        DC_ExtTextOut(device, x + (800 - size.cx) / 2, y + 10, 0, nullptr, text);
    }
}

void PageOfBoxes(benchmark::State& state) {
    const BitmapRef page = Bitmap_Create(1900, 1500);
    for (auto _ : state) {
        BitmapDevice device(page);
        PaintBoxes(device);
    }
}
BENCHMARK(PageOfBoxes)->Unit(benchmark::kMillisecond);

void RecordAndPlayBoxes(benchmark::State& state) {
    const BitmapRef page = Bitmap_Create(1900, 1500);
    for (auto _ : state) {
        PictureDevice recorder;
        PaintBoxes(recorder);
        BitmapDevice device(page);
        MetaFile_Play(device, {0, 0, 1900, 1500}, MetaFile_SetPict(1900, 1500, 96, 96, recorder.Close()));
    }
}
BENCHMARK(RecordAndPlayBoxes)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
