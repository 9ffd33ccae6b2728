/*
 * Draws SVG by starting the program a second time, and is both sides of that exchange. The
 * parent's questions go through Ask, which passes the drawing to the child's standard input and
 * the wanted size as arguments. In the child, Drawing_IsDone answers on standard output, with two
 * numbers or a PNG file. The parent remembers sizes by hash, and 0 x 0 there means that a drawing
 * isn't to be tried.
 */
#include "platform/ui/images/drawing_process.h"

#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <map>
#include <string>

#include "platform/base/process.h"

namespace {

constexpr std::string_view kDraw = "--draw";
constexpr int kMostSeconds = 10;

bool has_process = false;

// By the drawing's hash. One that took too long isn't tried again: its place is painted often.
std::map<std::size_t, Size> sizes;

std::string Ask(std::string_view svg, Size size) {
    return Process_Run({.arguments = {"/proc/self/exe", std::string(kDraw), std::to_string(size.cx),
                                      std::to_string(size.cy)},
                        .input = svg,
                        .most_seconds = kMostSeconds})
        .output;
}

std::string ReadInput() {
    std::string all, piece(1 << 16, '\0');
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), stdin))
        all.append(piece, 0, count);
    return all;
}

}  // namespace

bool Drawing_IsDone(int count, char** arguments) {
    if (count != 4 || arguments[1] != kDraw) {
        has_process = true;
        return false;
    }
    // Has to come before Qt starts its platform: the child needs no display.
    setenv("QT_QPA_PLATFORM", "offscreen", 1);
    const std::string svg = ReadInput();
    const Size size{std::atoi(arguments[2]), std::atoi(arguments[3])};
    std::string answer;
    // 0 x 0 asks for the drawing's own size.
    if (size == Size{}) {
        const Size own = Image_DrawingSize(svg);
        answer = std::to_string(own.cx) + " " + std::to_string(own.cy);
    } else {
        answer = Image_EncodePng(Image_FromDrawing(svg, size));
    }
    std::fwrite(answer.data(), 1, answer.size(), stdout);
    return true;
}

bool Drawing_HasProcess() { return has_process; }

Size Drawing_AskSize(std::string_view svg) {
    // The new entry starts as 0 x 0, and an empty answer leaves it so: a failure is remembered as
    // well.
    const auto [known, is_new] = sizes.try_emplace(std::hash<std::string_view>()(svg));
    if (is_new) std::sscanf(Ask(svg, {}).c_str(), "%d %d", &known->second.cx, &known->second.cy);
    return known->second;
}

PicImage Drawing_Ask(std::string_view svg, Size size) {
    if (Drawing_AskSize(svg) == Size{}) return {};
    PicImage image = Image_Decode(Ask(svg, size));
    // From now on Drawing_AskSize answers 0 x 0, so the next call for this drawing, in whatever
    // size, returns before it starts a process.
    if (!image) sizes[std::hash<std::string_view>()(svg)] = {};
    return image;
}
