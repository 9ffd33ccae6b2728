// All that a family group sheet can say of one large family, compared with tests/looks: the usual sheet, and
// what each setting and each kind of sheet changes in it.

#include "reports/fgs/sheet.h"
#include "reports/known_family.h"
#include "support/changed_lines.h"

namespace {

// Each test of this kind gathers headings and rows in `text`: first the usual sheet in full, then
// what differs from it.
struct SheetForms : KnownFamily {
    SheetForms() {
        Style_SetString(db(), style, Opt::UserFirstName, u"Anna Quist");
        Style_SetString(db(), style, Opt::UserPhone, u"555 99");
        // John gets the church's own baptism fact and Mary an ordinary fact with the label
        // Baptism, so the kept text shows how the sheet treats each.
        Tell(IndRef(john), Field_FactPart(LdsFacts(db()).baptism, FactText), u"Manti Utah Temple");
        Fact(IndRef(mary), u"Baptism", u"1853", u"Rye");
    }

    // A line for each row that has cells, with | between them.
    std::vector<std::string> Rows(SheetMode mode, RecordNo individual) {
        std::vector<std::string> rows;
        const auto picture = [](int, FIELDCODE code, FieldRow whose) {
            // The number tells whose picture was asked for: person 3 gives "picture 3" and
            // marriage 3 gives "picture 103". The two stay apart as long as the numbers of people
            // don't go above 100.
            return PictureLine{.attachment = code == MRG_PHOTO_OBJ ? 100 + whose.marriage : whose.individual};
        };
        for (const SheetBlock& block : Fgs_BuildItems({db(), style, mode, individual, 0, picture}).blocks) {
            if (block.picture) rows.push_back("picture " + std::to_string(block.picture->attachment));
            for (const SheetRow& row : block.rows) {
                std::u16string text;
                // A bold cell is marked with a star, so bold "Born:" and plain "1850" become
                // "Born:*|1850". Plain empty cells at the start of a row add no bar, since the
                // text is still empty then.
                for (const SheetCell& cell : row.cells)
                    text += (text.empty() ? u"" : u"|") + cell.text + (cell.bold ? u"*" : u"");
                // A break inside a cell would split the row into two lines of the kept text.
                std::ranges::replace(text, u'\n', u'/');
                if (!row.cells.empty()) rows.push_back(ToUtf8(text));
            }
        }
        return rows;
    }
    void Note(const std::string& heading, const std::vector<std::string>& rows) {
        text += heading + "\n";
        for (const std::string& row : rows) text += "  " + row + "\n";
    }
    void NoteChanges(const std::string& heading, const std::vector<std::string>& usual) {
        Note(heading, ChangedLines(usual, Rows(SheetOfStyle, john)));
    }

    const RecordNo style = StyleOf(PermFamilyGroupSheet);
    std::string text;
};

TEST_F(SheetForms, SayAllThatIsKnown) {
    // Taken before any setting is touched; the changes below mean something only if the style
    // returns to this state each time.
    const std::vector<std::string> usual = Rows(SheetOfStyle, john);
    Note("the usual sheet", usual);
    const std::pair<const char*, std::vector<StyleKey>> settings[] = {
        {"all facts", {Opt::SheetBasicFacts}},
        {"basic facts and the burial", {Opt::SheetBasicFacts, Opt::SheetBurial}},
        {"reference numbers", {Opt::SheetRefNumbers}},
        {"preferred facts only", {Opt::SheetPreferredOnly}},
        {"sources", {Opt::SheetSources}},
        {"pictures", {Opt::SheetPictures}},
        {"notes", {Opt::SheetNotes}}};
    // Flips each value, so a heading means the opposite of what the style had before. A second
    // call restores it, provided the values are 0 or 1: a 2 would become 0 and then 1.
    const auto turn = [&](const std::vector<StyleKey>& keys) {
        for (const StyleKey key : keys) Style_SetValue(db(), style, key, !Style_GetValue(db(), style, key));
    };
    for (const auto& [name, keys] : settings) {
        turn(keys);
        NoteChanges(name, usual);
        turn(keys);
    }
    const std::pair<const char*, StyleKey> line_settings[] = {{"all spouses", Opt::Spouses},
                                                              {"empty labels", Opt::EmptyLabels},
                                                              {"blank rows", Opt::BlankChildRows},
                                                              {"sources of sections", Opt::Sources},
                                                              {"all occurrences", Opt::AllOccurrences}};
    for (const auto& [name, key] : line_settings) {
        std::vector<StyleKey> keys;
        // A setting of a line has the line's number, counted from 1, combined with its key. With 8
        // lines in the style the keys run from key | 1 to key | 8.
        while (keys.size() < Style_EnumValues(db(), style).size())
            keys.push_back(key | static_cast<StyleKey>(keys.size() + 1));
        turn(keys);
        NoteChanges(std::string(name) + " the other way", usual);
        turn(keys);
    }
    const std::pair<const char*, SheetMode> modes[] = {{"family page", SheetFamilyPage},
                                                       {"person", SheetOfPerson},
                                                       {"marriage", SheetOfMarriage},
                                                       {"person's notes", SheetPersonNotes},
                                                       {"marriage notes", SheetMarriageNotes}};
    // Other kinds of sheet are noted in full and not as changes.
    for (const auto& [name, mode] : modes) Note(name, Rows(mode, john));
    Note("notes of partners", Rows(SheetMarriageNotes, eve));
    Note("partners", Rows(SheetOfMarriage, eve));
    Note("a blank form", Rows(SheetOfStyle, 0));
    // The layout isn't turned back, so this has to stay the last sheet of the test.
    DBPrefsSetLdsLayout(db(), true);
    Note("of the church", Rows(SheetOfStyle, john));
    ExpectAsKept("sheet_forms", text);
}

}  // namespace
