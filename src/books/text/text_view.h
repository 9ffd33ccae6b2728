#pragma once
// The view of a text item. Nobody sees its window: it lays the text out and prints it, and draws the pages of
// the editor.

#include "books/text/text_item.h"
#include "richtext/layout/page_view.h"
#include "viewkit/view/view_state.h"

struct TextEdView : ViewState {
    BookText text;
    bool lost_pictures = false;  // when it was loaded
    DeviceMeasurer measurer;
    RichLayout layout{text.doc, measurer};
    // On the screen: the frame of the picture with that number.
    std::function<BrushRef(int number)> frame_of;
};

void TextEdView_Enter();
