#pragma once
// Points, sizes and rectangles, in pixels or in logical units. A rectangle's right and bottom edges lie
// outside.

#include <algorithm>
#include <cstdint>

struct Point {
    int x = 0;
    int y = 0;
    bool operator==(const Point&) const = default;
};

struct Size {
    int cx = 0;
    int cy = 0;
    bool operator==(const Size&) const = default;
};

struct Rect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    int width() const { return right - left; }
    int height() const { return bottom - top; }
    bool empty() const { return right <= left || bottom <= top; }
    bool contains(Point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
    Rect moved(int dx, int dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }
    Rect grown(int dx, int dy) const { return {left - dx, top - dy, right + dx, bottom + dy}; }
    bool operator==(const Rect&) const = default;
};

// The part that both share; {0, 0, 0, 0} when they only touch or lie apart.
inline Rect Rect_Intersect(const Rect& a, const Rect& b) {
    const Rect r{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                 std::min(a.bottom, b.bottom)};
    return r.empty() ? Rect{} : r;
}

// The smallest rectangle that holds both; an empty one doesn't count.
inline Rect Rect_Union(const Rect& a, const Rect& b) {
    if (a.empty()) return b;
    if (b.empty()) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

// a x b / c, rounded to the nearest; 64 bits inside. 0 when c is 0.
inline int MulDiv(int a, int b, int c) {
    if (c == 0) return 0;
    const std::int64_t product = std::int64_t{a} * b;
    const std::int64_t half = (c < 0 ? -std::int64_t{c} : std::int64_t{c}) / 2;
    return static_cast<int>((product < 0 ? product - half : product + half) / c);
}
