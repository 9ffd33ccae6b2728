// All that a family group sheet can say of one large family, compared with tests/looks: the usual sheet, and
// what each setting and each kind of sheet changes in it.

#include "model/facts/fact_labels.h"
#include "model/facts/own_labels.h"
#include "model/fields/field_text.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "reports/fgs/sheet.h"
#include "reports/lds_facts.h"
#include "support/kept_text.h"
#include "tables/table_test.h"

namespace {

struct SheetForms : TableTest {
    SheetForms() {
        const auto fact = [&](RecordRef record, std::u16string_view label, std::u16string_view date,
                              std::u16string_view text, int occurrence = 0) {
            const FactNo number = FactLabel_FindOrAdd(db(), record.marriage, label);
            Tell(record, Fact_FieldCode(number, FactDate), date, occurrence);
            Tell(record, Fact_FieldCode(number, FactText), text, occurrence);
        };
        john = Person(u"John Berg", SexMale, u"3 May 1850");
        mary = Person(u"Mary Dahl", SexFemale, u"1852");
        const RecordNo ida = Person(u"Ida Berg", SexFemale, u"1875"),
                       tim = Person(u"Tim Berg", SexMale, u"1877"), pat = Person(u"Pat Berg", SexUnknown);
        Couple(Person(u"Otto Berg"), Person(u"Olga Elm", SexFemale), {john});
        const RecordNo marriage = Couple(john, mary, {ida, tim, pat});
        eve = Person(u"Eve Ash", SexFemale);
        const RecordNo other = Couple(john, eve);
        Mrg_SetKind(db(), other, MarriagePartners);
        Note_Set(db(), MrgRef(other), u"They never married.");
        Rec_AddChild(db(), tim,
                     {Couple(0, Person(u"Una Fay", SexFemale)), {ParentageAdopted}, {ParentageFoster}});
        for (const auto& [husband, kind] : {std::pair(u"", MarriageFriends), {u"Bob Roe", MarriageMarried}}) {
            const RecordNo idas = Couple(Person(husband), ida);
            Mrg_SetKind(db(), idas, kind);
            Tell(MrgRef(idas), MRG_DATE_0, u"1899");
            Tell(MrgRef(idas), MRG_LINE_0, u"Voss");
        }

        Ind_SetNumber(db(), ida, IND_PREF_MRG, 2);

        const RecordRef he = IndRef(john), couple = MrgRef(marriage);
        Ind_SetName(db(), john, IND_AKA, Name_SetText(u"Jack Hill"));
        for (const auto& [code, text] : {std::pair(IND_LINE_0, u"Voss, Norway"),
                                         {IND_DATE_1, u"1920"},
                                         {IND_LINE_1, u"Oslo"},
                                         {IND_REF_NUM, u"47"},
                                         {IND_STREET_1, u"1 Main St."},
                                         {IND_CITY, u"Oslo"},
                                         {IND_PHONE, u"555 12"},
                                         {IND_HEIGHT, u"1.80"},
                                         {IND_DEATH_CAUSE, u"Fever"},
                                         {IND_MEDICAL, u"Limped."}})
            Tell(he, code, text);
        Tell(he, IND_DATE_0, u"1851", 1);
        fact(he, u"Burial", u"1921", u"Oslo");
        fact(he, u"Occupation", u"", u"Smith");
        fact(he, u"Occupation", u"1880", u"Farmer", 1);
        fact(IndRef(mary), u"Christening", u"1852", u"Rye");
        Tell(couple, MRG_DATE_0, u"4 Jun 1874");
        Tell(couple, MRG_LINE_0, u"Rye");
        fact(couple, u"Engagement", u"1873", u"");
        const LdsFacts lds(db());
        Tell(he, lds.baptism, u"1860");
        Tell(IndRef(ida), lds.endowment, u"1900");
        Tell(couple, lds.sealing_to_spouse, u"1890");
        Note_Set(db(), he, u"He sang.");
        Note_Set(db(), IndRef(ida), u"She wove.");
        Note_Set(db(), couple, u"It rained.");
        for (const FIELDCODE code : {IND_NAME, IND_DATE_0, IND_DEATH_CAUSE, IND_MEDICAL})
            Cite_Add(db(), he, code,
                     {.footnote = u"Source of " + Field_GetCaption(&db(), code, Caption::Heading)});
        Cite_Add(db(), couple, MRG_DATE_0, {.footnote = u"Banns"});
        Style_SetString(db(), style, Opt::UserFirstName, u"Anna Quist");
        Style_SetString(db(), style, Opt::UserPhone, u"555 99");
    }
    void Tell(RecordRef record, FIELDCODE code, std::u16string_view text, int occurrence = 0) {
        std::u16string value(text);
        if (code && !value.empty()) Rec_SetFieldText(db(), record, code, occurrence, value, nullptr);
    }

    // A line for each row that has cells, with | between them.
    std::vector<std::string> Rows(SheetMode mode, RecordNo individual) {
        std::vector<std::string> rows;
        const auto picture = [](int, FIELDCODE code, FieldRow whose) {
            return PictureLine{.attachment = code == MRG_PHOTO_OBJ ? 100 + whose.marriage : whose.individual};
        };
        for (const SheetBlock& block : Fgs_BuildItems({db(), style, mode, individual, 0, picture}).blocks) {
            if (block.picture) rows.push_back("picture " + std::to_string(block.picture->attachment));
            for (const SheetRow& row : block.rows) {
                std::u16string text;
                for (const SheetCell& cell : row.cells)
                    text += (text.empty() ? u"" : u"|") + cell.text + (cell.bold ? u"*" : u"");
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
    // What other rows there are than usually.
    void NoteChanges(const std::string& heading, const std::vector<std::string>& usual) {
        std::vector<std::string> gone = usual, changes;
        for (const std::string& row : Rows(SheetOfStyle, john))
            if (const auto same = std::ranges::find(gone, row); same != gone.end())
                gone.erase(same);
            else
                changes.push_back("+ " + row);
        for (const std::string& row : gone) changes.push_back("- " + row);
        Note(heading, changes);
    }

    const RecordNo style = StyleOf(PermFamilyGroupSheet);
    RecordNo john = 0, mary = 0, eve = 0;
    std::string text;
};

TEST_F(SheetForms, SayAllThatIsKnown) {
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
    for (const auto& [name, mode] : modes) Note(name, Rows(mode, john));
    Note("notes of partners", Rows(SheetMarriageNotes, eve));
    Note("partners", Rows(SheetOfMarriage, eve));
    Note("a blank form", Rows(SheetOfStyle, 0));
    DBPrefsSetLdsLayout(db(), true);
    Note("of the church", Rows(SheetOfStyle, john));
    ExpectAsKept("sheet_forms", text);
}

}  // namespace
