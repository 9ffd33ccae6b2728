// The additional pages of a sheet: for each person a heading, and the sections that were chosen.

#include <utility>

#include "model/fields/field_values.h"
#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "platform/base/text/direction.h"
#include "reports/fgs/sheet_writer.h"
#include "texts/reports.h"

namespace {

// Decides whose marriage the sections tell, whether the marriage sections are shown at all, and
// the label in the heading.
enum class Role { Husband, Wife, Child };

// Write sets the person, the marriage and the role, Section sets the entry, and the methods that
// add rows read them from the members. Rows go into the block begun last, so a block has to be
// begun before any row is added.
class PersonPagesWriter {
  public:
    PersonPagesWriter(SheetWriter& out, std::span<const SheetEntry> entries)
        : out_(out),
          file_(out.file),
          family_(out.family),
          mode_(out.source.mode),
          entries_(entries),
          group_(out.NewGroup()) {}

    // Person 0 writes an empty form. A child's sections tell its own preferred marriage, the
    // parents' sections that of the sheet's family.
    void Write(RecordNo person, Role role) {
        person_ = person;
        role_ = role;
        marriage_ = role == Role::Child && person ? Rec_GetPrefMarriage(file_, person) : family_.marriage;
        // The family's marriage stands once, with the husband.
        const bool with_marriage = role != Role::Wife || (!family_.husband && !family_.blank);
        // A wife's marriage sections are left out when a husband carries them or the sheet is
        // blank. A child keeps them, since they tell a marriage of its own.
        const auto is_shown = [&](const SheetEntry& entry) {
            return with_marriage || (entry.code != FGS_FACTS_MRG && entry.code != FGS_NOTES_MRG);
        };
        // Leaves before the heading, so nobody gets a heading without sections. An empty list ends
        // here too, which Heading relies on when it takes the first entry.
        if (std::ranges::none_of(entries_, is_shown)) return;
        // Text, Field and Label are called without a record, so whose pages these are must be set
        // before the first row.
        out_.whose = {person, marriage_};
        Heading();
        for (const SheetEntry& entry : entries_)
            if (is_shown(entry)) Section(entry);
    }

  private:
    SheetBlock& Begin(SheetBlock::Flow flow = SheetBlock::Whole) {
        return out_.Begin({.plan = SheetPlan::Sections,
                           .group = group_,
                           .entry = entry_,
                           .flow = flow,
                           .divided = true,
                           .people = {person_}});
    }

    SheetCell Bold(SheetCell cell) const { return cell.bold = true, cell; }

    void Heading() {
        // The heading counts as part of the first entry, even if that entry is left out for this
        // person.
        entry_ = entries_.front().line;
        out_.empty_rows = true;
        SheetBlock& block = Begin(SheetBlock::Heading);
        block.new_page = mode_ == SheetOfStyle && out_.Setting(Opt::PersonOnNewPage);
        block.divided = mode_ == SheetOfStyle;
        const int rule = mode_ == SheetOfStyle ? SheetThinRule : SheetThickRule;
        out_.Rule(rule);
        if (mode_ == SheetOfPerson || mode_ == SheetPersonNotes) {
            out_.Add({{SlotWide, out_.Name(person_), TextAlignment::Left, true}});
            // The name above stands even when empty. Other names get an empty row on a blank sheet
            // only.
            out_.empty_rows = family_.blank;
            out_.Field(IND_AKA);
        } else if (mode_ == SheetOfStyle) {
            out_.Line(role_ == Role::Child ? SheetWriter::Word(Text::SheetChild, true)
                                           : Bold(out_.Label(role_ == Role::Wife ? MRG_WIFE : MRG_HUSBAND)),
                      out_.Name(person_));
        } else {
            out_.Line(Bold(out_.Label(MRG_HUSBAND)), out_.Name(family_.husband));
            out_.Line(Bold(out_.Label(MRG_WIFE)), out_.Name(family_.wife));
        }
        out_.Rule(rule);
    }

    void Section(const SheetEntry& entry) {
        entry_ = entry.line;
        // Settings are kept for each entry, by joining the key with the entry's line. Outside
        // SheetOfStyle every choice counts as made: empty labels, sources and all occurrences are
        // on.
        const auto chosen = [&](StyleKey key) { return mode_ != SheetOfStyle || out_.Setting(key | entry_); };
        out_.empty_rows = family_.blank || chosen(Opt::EmptyLabels);
        out_.citations = chosen(Opt::Sources);
        out_.preferred_only = !chosen(Opt::AllOccurrences);
        switch (entry.code) {
            case FGS_LINEAGE: return Ruled(&PersonPagesWriter::Lineage);
            case FGS_ADDRESS: return Ruled(&PersonPagesWriter::Address);
            case FGS_MEDICAL: return Ruled(&PersonPagesWriter::Medical);
            case FGS_FACTS_IND: return Ruled(&PersonPagesWriter::PersonFacts);
            case FGS_FACTS_MRG:
                // One entry makes two blocks here, and either is left out by itself when it has no
                // rows.
                Ruled(&PersonPagesWriter::Marriage);
                return Ruled(&PersonPagesWriter::MarriageFacts);
        }
        // Any other code is a notes section: the marriage's for FGS_NOTES_MRG, else the person's.
        out_.Begin({.entry = entry_, .flow = SheetBlock::Running, .people = {person_}});
        out_.Notes(entry.code == FGS_NOTES_MRG ? MrgRef(marriage_) : IndRef(person_));
    }

    // A section without any row is left out.
    void Ruled(void (PersonPagesWriter::*rows)()) {
        Begin();
        out_.Rule(SheetThinRule);
        (this->*rows)();
        // A single row is the rule just added, so the section wrote nothing and its block is taken
        // back. This holds only while `rows` begins no block of its own, since both the count and
        // pop_back go by the last one.
        if (out_.block().rows.size() == 1)
            out_.sheet.blocks.pop_back();
        else
            out_.Rule(SheetThinRule);
    }

    // Of the sheet's family when the person is its child, else of the preferred parents.
    void Parents() {
        // A person who is not a child of this family gets position 0, which is raised to 1 below.
        // A child whose link to this family is its second keeps 2, and so gets these parents and
        // not the first ones.
        const int position =
            person_ && family_.marriage ? Rec_FindParents(file_, family_.marriage, person_) : 0;
        const ParentLink link =
            person_ ? Rec_GetParentLink(file_, person_, std::max(position, 1)) : ParentLink();
        const auto line = [&](FIELDCODE label, RecordNo parent, ParentSide side) {
            out_.Line(out_.Label(label), parent ? Text_AsPiece(out_.NameAmongWords(parent)) + u" - " +
                                                      FldValue_Text(ValueTable::Parentage, side.parentage)
                                                : u"");
            out_.block().people.push_back(parent);
        };
        line(IND_FATHER, link.marriage ? Rec_GetHusband(file_, link.marriage) : 0, link.father);
        line(IND_MOTHER, link.marriage ? Rec_GetWife(file_, link.marriage) : 0, link.mother);
    }

    // A place without a date stands on the line of the fact's label.
    void Fact(FIELDCODE date) {
        const std::u16string when = out_.Text(date), where = out_.Text(Place(date));
        // A date calls for two lines, with or without a place. With neither, a form still gets
        // both lines to fill in. A place alone takes the first line and there is no second.
        const bool two_lines = !when.empty() || (where.empty() && out_.empty_rows);
        out_.Line(out_.Label(date), two_lines ? when : where);
        if (two_lines) out_.Line(out_.Label(Place(date)), where);
        out_.Citations(date);
    }

    static FIELDCODE Place(FIELDCODE date) { return Field_FactPart(date, FactText); }

    void Lineage() {
        // On a SheetOfPerson the heading has this row already.
        if (mode_ != SheetOfPerson) out_.Field(IND_AKA);
        out_.Citations(IND_NAME);
        Fact(IND_DATE_0);
        Fact(IND_DATE_1);
        Parents();
        out_.Field(IND_REF_NUM);
    }

    void Address() {
        out_.Add({SheetWriter::Word(Text::Address, true)});
        // Relies on the field codes from the first street line to the phone being consecutive.
        for (FIELDCODE code = IND_STREET_1; code <= IND_PHONE; ++code) out_.Field(code);
    }

    void Medical() {
        // Ruled has begun this block with the plan of ordinary sections; here it is changed before
        // the rows are added.
        out_.block().plan = SheetPlan::Medical;
        out_.block().divided = false;
        out_.Add({{SlotFull, String_Load(Text::Medical), TextAlignment::Left, true}});
        for (const FIELDCODE code : {IND_HEIGHT, IND_WEIGHT}) out_.Field(code);
        // Rows from this index on hold words and not measures. The count includes the rule at the
        // top, so it can be compared with the row index below.
        const std::size_t measures_end = out_.block().rows.size();
        out_.Field(IND_DEATH_CAUSE);
        out_.Citations(IND_DEATH_CAUSE);
        if (std::u16string text = out_.Text(IND_MEDICAL); !text.empty() || out_.empty_rows) {
            out_.Add({{SlotFull, String_Load(Text::MedicalNotes), TextAlignment::Left, true}});
            out_.Add({{SlotFull, std::move(text)}});
            out_.Citations(IND_MEDICAL);
        }
        // What is told in words keeps a distance of its own from its longer labels.
        std::vector<SheetRow>& rows = out_.block().rows;
        for (std::size_t row = 0; row < rows.size(); ++row)
            for (SheetCell& cell : rows[row].cells) {
                cell.alignment = TextAlignment::Left;
                // Label cells move to SlotBelowLabel and the others to SlotBelow. Cells over the
                // full width stay where they are.
                if (row >= measures_end && cell.slot != SlotFull)
                    cell.slot = cell.slot == SlotLabel ? SlotBelowLabel : SlotBelow;
            }
    }

    // `told`: facts whose first occurrence stands elsewhere.
    void FactList(RecordRef record, std::initializer_list<FIELDCODE> told) {
        out_.block().flow = SheetBlock::Running;
        // Only what is recorded is listed, so a record without facts adds no row and Ruled drops
        // the section.
        out_.empty_rows = false;
        if (!record.number) return;
        // With IND_DATE_0 told, its occurrence 0 is skipped, but a second one, occurrence 1, is
        // still listed.
        for (const RecordedFact& fact : out_.FactsOf(record))
            if (fact.occurrence > 0 || !std::ranges::count(told, fact.code)) ListedFact(fact);
    }

    // The place stands below the date, without a label.
    void ListedFact(const RecordedFact& fact) {
        // The label goes to the first part that has a text, and exchange leaves an empty label
        // cell for the next. A fact with a place and no date thus has its label beside the place.
        SheetCell label = out_.Label(fact.code, out_.NumberOf(fact));
        for (const FIELDCODE part : {fact.code, Place(fact.code)})
            if (std::u16string text = out_.Text(part, fact.occurrence); !text.empty())
                out_.Add({std::exchange(label, {SlotLabel}), {SlotWide, std::move(text)}});
        out_.Citations(fact.code, fact.occurrence);
    }

    void PersonFacts() { FactList(IndRef(person_), {IND_DATE_0, IND_DATE_1}); }

    void Marriage() {
        out_.Add(
            {SheetWriter::Word(out_.IsUnwed(marriage_) ? Text::SheetRelationship : Text::Marriage, true)});
        const RecordNo spouse = marriage_ ? Rec_GetSpouse(file_, person_, marriage_) : 0;
        // A marriage record tells which side the person is on. Without one the sex decides, so
        // that the empty row asks for a wife or a husband.
        const bool is_husband = marriage_ ? person_ == Rec_GetHusband(file_, marriage_)
                                          : person_ && Ind_GetSex(file_, person_) == SexMale;
        out_.Line(out_.Label(!person_ ? IND_SPOUSE : is_husband ? MRG_WIFE : MRG_HUSBAND), out_.Name(spouse));
        out_.block().people.push_back(spouse);
        for (const auto& [date, what] : {std::pair{MRG_DATE_0, MRG_KIND}, {MRG_DATE_1, MRG_STATUS}}) {
            out_.Field(date);
            out_.Field(what);
            // "In" would not tell what happened there.
            SheetCell place = out_.Label(Place(date));
            place.text = Field_GetCaption(&file_, Place(date), Caption::Name, marriage_, {.colon = true});
            out_.Line(place, out_.Text(Place(date)));
            out_.Citations(date);
        }
        out_.Field(MRG_REF_NUM);
    }

    void MarriageFacts() {
        // The marriage's own fields for the two dates are named as told, since Marriage has
        // written those rows; their further occurrences are listed here.
        if (marriage_)
            FactList(MrgRef(marriage_), {Field_MrgKindField(file_, marriage_, MRG_DATE_0),
                                         Field_MrgKindField(file_, marriage_, MRG_DATE_1)});
    }

    // The writer, the file and the family are held by reference and the entries as a span, so this
    // object must not outlive what it was made from.
    SheetWriter& out_;
    const FamilyFile& file_;
    const SheetFamily& family_;
    const SheetMode mode_;
    const std::span<const SheetEntry> entries_;
    const int group_;

    // Whose pages are being written, and which section.
    RecordNo person_ = 0, marriage_ = 0;
    Role role_ = Role::Husband;
    int entry_ = 0;
};

}  // namespace

void Fgs_BuildAddtRun(SheetWriter& out, std::span<const SheetEntry> entries) {
    const SheetFamily& family = out.family;
    PersonPagesWriter pages(out, entries);
    // In the other modes the wife gets pages only when there were none for a husband. The order of
    // the calls is the order of the pages.
    const bool everybody = out.source.mode == SheetOfStyle;
    const bool with_husband = family.husband || family.blank;
    if (with_husband) pages.Write(family.husband, Role::Husband);
    if ((family.wife || family.blank) && (everybody || !with_husband)) pages.Write(family.wife, Role::Wife);
    // A blank sheet has one empty child beside any that the family lists.
    if (family.blank && everybody) pages.Write(0, Role::Child);
    for (const RecordNo child : family.children) pages.Write(child, Role::Child);
}
