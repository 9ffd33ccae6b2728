#pragma once
// A family group sheet as data: blocks of rows of cells, with every text in them, and no places yet.
// sheet_columns.h places the columns, sheet_pages.h makes pages.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "model/fields/fields.h"
#include "viewkit/drawing/text_block.h"

// What a sheet consists of. The Print dialog knows the numbers (PrintTraits::sheet_mode).
enum SheetMode {
    SheetOfStyle,  // the pages and sections that the user chose: the view
    SheetFamilyPage,
    SheetOfPerson,  // lineage, address, medical information and facts
    SheetOfMarriage,
    SheetPersonNotes,
    SheetMarriageNotes,
    SheetOfNothing,  // for Print Setup
};

// The columns. Which of them a block has, and where, depends on its SheetPlan.
enum SheetSlot {
    SlotNumber,  // of a child
    SlotLabel,
    SlotValue,
    SlotPlaceLabel,
    SlotPlace,
    SlotWide,        // from the values on, as far as there is room: names
    SlotBelowLabel,  // a label that begins where the values do, and what belongs to it
    SlotBelow,
    SlotOrdinance,
    SlotOrdinanceDate,
    SlotOrdinancePlace,
    SlotOrdinanceHeading,  // over those three
    SlotFull,              // across the page
    SheetSlots
};

struct SheetCell {
    SheetSlot slot;
    std::u16string text;
    TextAlignment alignment = TextAlignment::Left;
    bool bold = false;
};

inline constexpr int SheetThickRule = 72, SheetThinRule = 24;

struct SheetRow {
    std::vector<SheetCell> cells = {};
    int rule = 0;  // in place of cells: a line across the page, so wide
};

enum class SheetPlan { Spouses, Children, Sections, Medical, Preparer, FullWidth };

struct SheetBlock {
    SheetPlan plan = SheetPlan::FullWidth;
    int group = 0;  // blocks of one plan and group have their columns in common
    int entry = 0;  // the line of the style whose font it has
    std::vector<SheetRow> rows = {};

    enum Flow {
        Whole,       // goes to the next page rather than be split, unless it is longer than a page
        Running,     // is split wherever the page ends
        Heading,     // stays with what follows
        BlankChild,  // is repeated to the foot of the page
        AtFoot,
    } flow = Whole;
    bool new_page = false;
    bool joined = false;   // its first rule is also the last of the block above; else both are drawn
    bool divided = false;  // by a line down, after its first column
    int child_number = 0;  // in SlotNumber, with the child's sex below
    std::u16string sex = {};
    std::optional<PictureLine> picture = {};  // at the right; in a block of full width, across
    std::vector<RecordNo> people = {};        // whom it names: for a book's index
};

struct Sheet {
    std::vector<SheetBlock> blocks;
    bool lds = false;
    bool picture_column = false;
    bool has_text = true;  // false for a sheet of notes when there are none
};

struct SheetSource {
    const FamilyFile& file;
    RecordNo style;
    SheetMode mode = SheetOfStyle;
    // Without both, the sheet is a blank form. Without a marriage, the individual's preferred one counts.
    RecordNo individual = 0;
    RecordNo marriage = 0;
    // The picture that an entry shows of somebody (IND_PHOTO_OBJ) or a family (MRG_PHOTO_OBJ), if any.
    std::function<std::optional<PictureLine>(int entry, FIELDCODE, FieldRow)> picture = {};
};

Sheet Fgs_BuildItems(const SheetSource& source);
