#pragma once
// The pages of a sheet, down to the place of every line of text: drawing them decides nothing any more, so
// the screen and the paper can't differ.

#include "reports/fgs/sheet.h"

struct SheetPage {
    struct Text {
        Rect place;  // of one line
        std::u16string text;
        TextItem look;
    };
    struct Line {
        Point from, to;
        int width;
    };
    struct Picture {
        Rect place;
        PictureLine picture;
    };
    std::vector<Text> texts;
    std::vector<Line> lines;
    std::vector<Picture> pictures;
    std::vector<RecordNo> people;  // for a book's index; may hold 0, and some twice
};

struct SheetLook {
    Size page;
    std::vector<TextItem> entries;  // font and colour, by SheetBlock::entry
    // At the top of each page, left and right.
    TextItem title = {};
    std::u16string_view date = {};
};

struct SheetPages {
    std::vector<SheetPage> pages;
    bool family_page_cramped = false;  // the columns don't fit: see SheetColumns::fits
    bool sections_cramped = false;
};

// A block that is longer than a page goes on on the next: nothing is cut.
SheetPages Fgs_Paginate(const RenderContext& context, const Sheet& sheet, const SheetLook& look);
void Fgs_DrawPage(const RenderContext& context, const SheetPage& page, const Rect& visible,
                  ColorRef line_color);
