#pragma once
// The pages in the editor's window, one below the other and as wide as it: painting, scrolling, the mouse and
// the keys. Enough of a text field's messages are answered (controls.h) for the check of spelling.

#include <chrono>

#include "books/text/text_editing.h"
#include "books/text/text_view.h"

class TextCanvas {
  public:
    static constexpr int Id = 100;  // the parent hears EN_CHANGE

    TextCanvas(TextEdView& view, TextEditing& editing) : view_(view), editing_(editing) {}
    TextCanvas(const TextCanvas&) = delete;
    TextCanvas& operator=(const TextCanvas&) = delete;

    void Create(Window parent, bool read_only);
    Window window() const { return window_; }
    // After the text, the selection or the pages have changed: shows the caret.
    void Follow();

  private:
    static LResult Procedure(Window window, unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> OnMessage(unsigned message, WParam wParam, LParam lParam);
    std::optional<LResult> OnFieldMessage(unsigned message, WParam wParam, LParam lParam);
    bool IsReadOnly() const;

    // ---- where things are: text_canvas.cpp ----
    Size PageSize() const;  // pixels
    int Pixels(int length) const;
    Rect PageRect(std::size_t page) const;
    Point TextCorner(std::size_t page) const;
    Rect CaretRect() const;
    struct Hit {
        RichPosition position;
        std::optional<TextPicture> picture;
    };
    Hit HitTest(Point pixel) const;
    void ScrollTo(int top);
    void OnScroll(int code, int thumb);
    int ScrollUnit() const;
    int TotalHeight() const;

    // ---- painting ----
    void Blink();  // begins anew, with the caret shown
    void Paint();
    void PaintPage(Device device, std::size_t page);
    void PaintSelection(Device device, std::size_t page) const;
    void PaintCaret(Device device) const;

    // ---- the user: canvas_input.cpp ----
    void OnButton(Point pixel, bool extend, bool twice);
    void OnDrag(Point pixel);
    bool OnKey(int key);
    void OnChar(char16_t unit);

    TextEdView& view_;
    TextEditing& editing_;
    Window window_ = nullptr;
    int top_ = 0;  // pixels scrolled
    bool caret_on_ = true;
    std::uint64_t told_revision_ = 0;
    std::optional<Point> dragged_to_;  // while the mouse selects
    char16_t first_half_ = 0;          // of a character whose second is to come

    std::chrono::steady_clock::time_point third_click_until_;
    enum Timer { BlinkTimer = 1, DragTimer };
};
