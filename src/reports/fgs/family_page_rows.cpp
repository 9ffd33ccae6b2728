// The family page of a sheet: husband, wife, children, and who prepared it.

#include "model/facts/facts.h"
#include "model/fields/field_values.h"
#include "model/kin/family_links.h"
#include "model/kin/kin_words.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/text/direction.h"
#include "platform/base/text/locale.h"
#include "reports/fgs/sheet_writer.h"
#include "storage/styles/style.h"
#include "texts/reports.h"

namespace {

constexpr std::size_t kTempleCode = 9;  // characters of an ordinance's place

// What the people of somebody's marriages are called.
struct SpouseWords {
    // Numbers of texts, one for each kind of marriage; SpouseLabel picks among them.
    int married, friends, partners;
};
constexpr SpouseWords kSpouse{Text::SheetSpouse, Text::SheetFriend, Text::SheetPartner},
    kOtherSpouses{Text::SheetOtherSpouses, Text::SheetOtherFriends, Text::SheetOtherPartners};

// Write goes through the family in the order of the page. BeginPerson begins a block and puts the
// person and the marriage into out_.whose, from which the methods for rows take their record, so
// it has to come before any of them. The options are read once, in the constructor.
class FamilyPageWriter {
  public:
    FamilyPageWriter(SheetWriter& out, SheetEntry entry);
    void Write();

  private:
    // Basic is birth, marriage and death, WithBurial adds the burial, and All lists whatever is
    // recorded.
    enum class Facts { Basic, WithBurial, All };

    void BeginPerson(SheetPlan plan, RecordNo person, RecordNo marriage);
    void NameRows(FIELDCODE label, bool spouse);
    void Pair(FIELDCODE date, int occurrence = 0, int number = 0, FIELDCODE label = 0);
    bool TellsPlace(FIELDCODE date) const;
    void Fact(FIELDCODE date);
    void AllFacts(RecordRef record);
    void FactRows(bool with_marriage);
    void Ordinance(int word, FIELDCODE date);
    FIELDCODE Baptism() const;
    SheetCell SpouseLabel(const SpouseWords& words, std::span<const RecordNo> marriages) const;

    void Spouse(RecordNo person, FIELDCODE role);
    void OtherSpouses(RecordNo person);
    void Child(RecordNo child, int number);
    void ChildMarriages(RecordNo child);
    void NotesOf(RecordRef record);
    void Preparer();

    SheetWriter& out_;
    const FamilyFile& file_;
    const SheetFamily& family_;
    const int entry_, group_;
    const bool lds_;
    bool missing_spouse_ = true;  // has an empty block
    // These values hold for sheets that follow no style; for SheetOfStyle the constructor replaces
    // them.
    bool questionnaire_ = true, blank_children_ = true, all_marriages_ = true;
    bool pictures_ = false, reference_numbers_ = false, notes_ = false;
    Facts facts_ = Facts::WithBurial;
};

FamilyPageWriter::FamilyPageWriter(SheetWriter& out, SheetEntry entry)
    : out_(out),
      file_(out.file),
      family_(out.family),
      entry_(entry.line),
      group_(out.NewGroup()),
      lds_(out.sheet.lds) {
    // These switches live in the shared writer, so they are set anew here and stay as this page
    // leaves them.
    out.citations = out.preferred_only = false;
    if (out.source.mode == SheetOfStyle) {
        // The church's form has no room for these extras, so it turns them off whatever the style
        // says.
        const auto chosen = [&](StyleKey key) { return !lds_ && out.Setting(key); };
        missing_spouse_ = family_.blank || out.Setting(Opt::EmptyLabels | entry_);
        // On the church's form this is true in every mode, so its rows stand even when empty.
        // Ordinance depends on that.
        questionnaire_ = missing_spouse_ || lds_;
        blank_children_ = family_.blank || out.Setting(Opt::BlankChildRows | entry_);
        all_marriages_ = out.Setting(Opt::Spouses | entry_);
        // The writer may come without a source of pictures, and BeginPerson and Write call it
        // without a test of their own.
        pictures_ = out.source.picture && !lds_ &&
                    (entry.code == FGS_FGS_OBJ_PAGE || out.Setting(Opt::SheetPictures));
        reference_numbers_ = chosen(Opt::SheetRefNumbers);
        notes_ = chosen(Opt::SheetNotes);
        // Basic facts win when both settings are on; with neither, all facts are listed.
        facts_ = out.Setting(Opt::SheetBasicFacts) ? Facts::Basic
                 : out.Setting(Opt::SheetBurial)   ? Facts::WithBurial
                                                   : Facts::All;
        out.citations = chosen(Opt::SheetSources);
        out.preferred_only = lds_ || out.Setting(Opt::SheetPreferredOnly);
    }
    // Joined and not assigned, so a page without pictures doesn't take the column away from
    // another that has them.
    out.sheet.picture_column |= pictures_;
}

void FamilyPageWriter::BeginPerson(SheetPlan plan, RecordNo person, RecordNo marriage) {
    out_.whose = {person, marriage};
    // Somebody who is missing gets rows to fill in, even where empty rows are otherwise left out.
    out_.empty_rows = questionnaire_ || !person;
    SheetBlock& block = out_.Begin({.plan = plan,
                                    .group = group_,
                                    .entry = entry_,
                                    .flow = SheetBlock::Running,
                                    .joined = true,
                                    .people = {person}});
    if (pictures_ && person) block.picture = out_.source.picture(entry_, IND_PHOTO_OBJ, {person});
}

// `spouse` stands for the larger form of the heading: bold, over the wide slot, with a rule below.
// A child's name is plain.
void FamilyPageWriter::NameRows(FIELDCODE label, bool spouse) {
    std::u16string name = out_.Text(IND_NAME);
    // An empty number adds nothing; number 12 makes the name end in " (ref #12)".
    if (const std::u16string number = reference_numbers_ ? out_.Text(IND_REF_NUM) : u""; !number.empty())
        name += u" (ref #" + number + u')';
    SheetCell caption = out_.Label(label);
    caption.bold = spouse;
    out_.Add({caption, {SlotWide, name, TextAlignment::Left, spouse}});
    if (spouse && lds_)
        out_.AddToRow({{SlotOrdinanceHeading, String_Load(Text::Ordinances), TextAlignment::Left, true}});
    if (spouse) out_.Rule(SheetThickRule);
    out_.Citations(IND_NAME, 0, SlotValue);
    // Further names are for a page with all facts and all occurrences. Otherwise the count is 0
    // and the loop does not run. With three names it writes occurrences 1 and 2, labelled as 2 and
    // 3.
    const int count =
        facts_ == Facts::All && !out_.preferred_only ? Field_FactCount(file_, out_.whose, IND_NAME) : 0;
    for (int i = 1; i < count; ++i) {
        out_.Line(out_.Label(IND_NAME, i + 1), out_.Text(IND_NAME, i), spouse ? SlotWide : SlotValue);
        out_.Citations(IND_NAME, i, SlotValue);
    }
}

// Of other facts the text may as well be an occupation or a description.
bool FamilyPageWriter::TellsPlace(FIELDCODE date) const {
    const FIELDCODE base = Field_BaseField(date);
    return lds_ || base == IND_DATE_0 || base == IND_DATE_1 || base == MRG_DATE_0 || base == MRG_DATE_1 ||
           date == out_.facts.burial || date == out_.facts.christening || date == out_.facts.plain_baptism;
}

// Date and place side by side, and the sources below.
void FamilyPageWriter::Pair(FIELDCODE date, int occurrence, int number, FIELDCODE label) {
    // `label` gives the caption when it differs from the field that is read, as Fact needs for
    // marriages; 0 means the field's own.
    const std::u16string when = out_.Text(date, occurrence),
                         where = out_.Text(Field_FactPart(date, FactText), occurrence);
    // An undated fact whose text need not be a place, such as an occupation, takes one plain line.
    // With a date it gets the usual row, but the caption before the text is cleared.
    if (when.empty() && !where.empty() && !TellsPlace(date)) {
        out_.Line(out_.Label(label ? label : date, number), where);
    } else if (!when.empty() || !where.empty() || out_.empty_rows) {
        out_.Add({out_.Label(label ? label : date, number), {SlotValue, when}});
        SheetCell place = lds_ ? SheetWriter::Word(Text::SheetPlace) : out_.Label(IND_LINE_0);
        place.slot = SlotPlaceLabel;
        if (!TellsPlace(date)) place.text.clear();
        // AddToRow extends the row added just above, so the place can't be written without the
        // date's cell, empty or not.
        if (!where.empty() || out_.empty_rows) out_.AddToRow({place, {SlotPlace, where}});
    }
    out_.Citations(date, occurrence, SlotValue);
}

void FamilyPageWriter::Fact(FIELDCODE date) {
    // 0 stands for a fact that this sheet has no field for.
    if (!date) return;
    // Couples that were friends before they married have a date for either. Here stands only the latter.
    const RecordNo marriage = out_.whose.marriage;
    const FIELDCODE own =
        date == MRG_DATE_0 && marriage ? Field_MrgKindField(file_, marriage, MRG_DATE_0) : date;
    const int count = out_.preferred_only ? 1 : Field_FactCount(file_, out_.whose, own);
    // Without any occurrence Pair still runs once, which gives a form its empty row. One
    // occurrence has no number; three are numbered 1 to 3.
    for (int i = 0; i < std::max(count, 1); ++i) Pair(own, i, count > 1 ? i + 1 : 0, date);
}

void FamilyPageWriter::AllFacts(RecordRef record) {
    for (const RecordedFact& fact : out_.FactsOf(record))
        Pair(fact.code, fact.occurrence, out_.NumberOf(fact));
}

void FamilyPageWriter::FactRows(bool with_marriage) {
    // A page with rows to fill in keeps to the fixed facts, since a list of recorded ones would
    // have no empty rows.
    const bool all = facts_ == Facts::All && !out_.empty_rows;
    const auto marriage = [&] {
        if (!with_marriage) return;
        if (out_.block().plan == SheetPlan::Children)
            Pair(MRG_DATE_0);  // the rest stands on the sheet of that family
        else if (!all)
            Fact(MRG_DATE_0);
        else if (out_.whose.marriage)
            AllFacts(MrgRef(out_.whose.marriage));
    };
    if (all) {
        AllFacts(IndRef(out_.whose.individual));
        return marriage();
    }
    // The marriage stands between birth and death. In the full list above it follows all of the
    // person's own facts.
    Fact(IND_DATE_0);
    marriage();
    Fact(IND_DATE_1);
    if (facts_ == Facts::WithBurial) Fact(out_.facts.burial);
}

// At the right of the last row.
void FamilyPageWriter::Ordinance(int word, FIELDCODE date) {
    // Adds to the last row, so a Pair must have written one just before. On the church's form it
    // does, as empty rows are on there and citations, which would come between, are off.
    std::u16string place = date ? out_.Text(Field_FactPart(date, FactText)) : u"";
    // Cut at the start of a character, so that one made of two UTF-16 units is not split by the
    // limit.
    if (place.size() > kTempleCode) place.resize(Text_CharacterStart(place, kTempleCode));
    out_.AddToRow({{SlotOrdinance, String_Load(word), TextAlignment::Right},
                   {SlotOrdinanceDate, out_.Text(date)},
                   {SlotOrdinancePlace, place}});
}

// The church's own, else any.
FIELDCODE FamilyPageWriter::Baptism() const {
    // The church's field counts only if its first occurrence has something in it. Without a
    // person, or without such a field, the plain baptism is read.
    const RecordNo person = out_.whose.individual;
    const FIELDCODE own = out_.facts.baptism;
    return person && own && !Fact_IsEmpty(Fact_Get(file_, IndRef(person), own, 0)) ? own
                                                                                   : out_.facts.plain_baptism;
}

SheetCell FamilyPageWriter::SpouseLabel(const SpouseWords& words, std::span<const RecordNo> marriages) const {
    const auto all_are = [&](int kind) {
        // all_of is true for an empty list, so that is ruled out first. An empty list, a missing
        // marriage or a mixture of kinds gets the word for married people.
        return !marriages.empty() && std::ranges::all_of(marriages, [&](RecordNo marriage) {
            return marriage && Mrg_GetKind(file_, marriage) == kind;
        });
    };
    return SheetWriter::Word(all_are(MarriageFriends)    ? words.friends
                             : all_are(MarriagePartners) ? words.partners
                                                         : words.married);
}

void FamilyPageWriter::Spouse(RecordNo person, FIELDCODE role) {
    // With a wife and no husband, her block takes the marriage. On the church's form his empty
    // block keeps it, if there is one. With neither, it stands in the husband's empty block.
    if (!person && !missing_spouse_) return;
    // The marriage stands once: with the husband, or with the wife when he has no block.
    const bool with_marriage = role == MRG_HUSBAND ? person || lds_ || !family_.wife
                                                   : !family_.husband && person && !(lds_ && missing_spouse_);
    BeginPerson(SheetPlan::Spouses, person, family_.marriage);
    out_.Rule(SheetThickRule);
    NameRows(role, true);
    if (lds_) {
        // Each row has a fact at the left and an ordinance at the right: birth with baptism,
        // christening with endowment, marriage with the sealing to the spouse, death with the
        // sealing to the parents. The order of the calls makes these pairs.
        Pair(IND_DATE_0);
        Ordinance(Text::Baptized, Baptism());
        Pair(out_.facts.christening);
        // Puts the form's own word in place of the label. Pair's row is still the last one here.
        out_.block().rows.back().cells.front() = SheetWriter::Word(Text::Christened);
        Ordinance(Text::Endowed, out_.facts.endowment);
        if (with_marriage) {
            Pair(MRG_DATE_0);
            Ordinance(Text::SealedToSpouse, out_.facts.sealing_to_spouse);
        }
        Pair(IND_DATE_1);
        Ordinance(Text::SealedToParents, out_.facts.sealing_to_parents);
        Fact(out_.facts.burial);
    } else {
        FactRows(with_marriage);
    }
    out_.Field(IND_FATHER);
    out_.Field(IND_MOTHER);
    // The parents are named in this block, so they are entered among its people like the person.
    if (person)
        out_.block().people.insert(out_.block().people.end(), {Rec_GetFather(file_, person, false),
                                                               Rec_GetMother(file_, person, false)});
    OtherSpouses(person);
    out_.Rule(SheetThickRule);
    // Notes begin a block of their own, so the rows and the closing rule of this one must be
    // finished before.
    NotesOf(IndRef(person));
    if (person && (role == MRG_HUSBAND || !family_.husband)) NotesOf(MrgRef(family_.marriage));
}

void FamilyPageWriter::OtherSpouses(RecordNo person) {
    std::vector<RecordNo> marriages;
    std::u16string names;
    for (const RecordNo marriage :
         person&& all_marriages_ ? Rec_GetMarriages(file_, person) : std::vector<RecordNo>()) {
        const RecordNo spouse = Rec_GetSpouse(file_, person, marriage);
        // Leaves out the marriage this sheet is about, and those without a known spouse. The label
        // is then chosen from the marriages that are left.
        if (marriage == family_.marriage || !spouse) continue;
        marriages.push_back(marriage);
        names += (names.empty() ? u"" : u", ") + Text_AsPiece(out_.NameAmongWords(spouse));
        out_.block().people.push_back(spouse);
    }
    SheetCell label = SpouseLabel(kOtherSpouses, marriages);
    label.slot = SlotBelowLabel;
    out_.Line(label, names, SlotBelow);
}

// Each with its date, its place and the spouse.
void FamilyPageWriter::ChildMarriages(RecordNo child) {
    // BeginPerson has put the child's preferred marriage here. It is kept, because the loop below
    // overwrites out_.whose.marriage.
    const RecordNo preferred = out_.whose.marriage;
    std::vector<RecordNo> marriages =
        child && all_marriages_ ? Rec_GetMarriages(file_, child) : std::vector<RecordNo>();
    // One marriage, or none, has stood between birth and death.
    const bool dated = lds_ || !marriages.empty();
    // Comes after `dated`, which must tell whether the list was empty. The preferred marriage may
    // be 0, and then the round writes a spouse row without a name.
    if (marriages.empty()) marriages = {preferred};
    // By reference, because SpouseLabel gets a span of one that points at the element itself.
    for (const RecordNo& marriage : marriages) {
        out_.whose.marriage = marriage;
        if (dated) Pair(MRG_DATE_0);
        // The endowment is the child's and not the marriage's, so it stands once, beside the
        // first.
        if (lds_ && marriage == marriages.front()) Ordinance(Text::Endowed, out_.facts.endowment);
        SheetCell label = SpouseLabel(kSpouse, {&marriage, 1});
        // When only the preferred marriage is shown, a later one says so: position 2 puts the
        // ordinal of 2 before the word for the spouse, and position 1 leaves the word alone.
        if (const int position = marriage && !all_marriages_ ? Rec_FindMarriage(file_, marriage, child) : 0;
            position > 1)
            label.text = Text_Format(String_Load(Text::NthSpouse), {KinText_Ordinal(position), label.text});
        const RecordNo spouse = marriage ? Rec_GetSpouse(file_, child, marriage) : 0;
        out_.Line(label, out_.Name(spouse));
        out_.block().people.push_back(spouse);
    }
}

// Without a child, a row to fill in.
void FamilyPageWriter::Child(RecordNo child, int number) {
    // The heading of the children comes with number 1, so a family without children still gets it
    // if there is a blank row.
    if (number == 1) {
        out_.Begin(
            {.plan = SheetPlan::Children, .group = group_, .entry = entry_, .flow = SheetBlock::Heading});
        out_.Rule(SheetThinRule);
        out_.Add({SheetWriter::Word(Text::SheetChildren, true)});
        if (lds_)
            out_.AddToRow(
                {{SlotOrdinanceHeading, String_Load(Text::ChildOrdinances), TextAlignment::Left, true}});
        out_.Rule(SheetThinRule);
    }
    BeginPerson(SheetPlan::Children, child, child ? Rec_GetPrefMarriage(file_, child) : 0);
    // Taken after BeginPerson, so it is the child's block and not the heading's. NotesOf may begin
    // another, so it comes last.
    SheetBlock& block = out_.block();
    if (!child) block.flow = SheetBlock::BlankChild;
    block.divided = true;
    block.child_number = number;
    if (child) block.sex = FldValue_Text(ValueTable::Sex, Ind_GetSex(file_, child), ValueForm::Short);
    out_.Rule(SheetThinRule);
    NameRows(IND_NAME, false);
    if (lds_) {
        Pair(IND_DATE_0);
        Ordinance(Text::Baptized, Baptism());
        ChildMarriages(child);
        Pair(IND_DATE_1);
        Ordinance(Text::SealedToParents, out_.facts.sealing_to_parents);
    } else {
        // The counterpart of `dated` in ChildMarriages: the marriage stands among the facts when
        // that method will not write its date.
        FactRows(!all_marriages_ || !out_.whose.marriage);
        ChildMarriages(child);
    }
    out_.Rule(SheetThinRule);
    NotesOf(IndRef(child));
}

// Nothing is written for record 0. A record without a note gets a block only on a questionnaire.
void FamilyPageWriter::NotesOf(RecordRef record) {
    // A questionnaire asks for those to come.
    if (!notes_ || !record.number || !(questionnaire_ || Rec_HasNote(file_, record))) return;
    out_.Begin({.entry = entry_, .flow = SheetBlock::Running});
    out_.Notes(record);
}

// Name and address, the phone beside them, and on the church's form its own questions. Its stake and unit are
// kept where other styles have names.
void FamilyPageWriter::Preparer() {
    const auto text = [&](StyleKey key) { return Style_GetString(file_, out_.source.style, key); };
    const std::u16string phone = text(Opt::UserPhone), stake = lds_ ? text(Opt::UserMiddleName) : u"",
                         unit = lds_ ? text(Opt::UserLastName) : u"";
    std::u16string address;
    for (const StyleKey key : {Opt::UserFirstName, Opt::UserAddress1, Opt::UserAddress2, Opt::UserCity})
        if (const std::u16string line = text(key); !line.empty()) address += line + u'\n';
    // With none of these filled in there is no block, not even on a questionnaire.
    if ((address + phone + stake + unit).empty()) return;

    std::u16string beside, questions;
    // A questionnaire shows the caption of the phone without a number, to be filled in.
    if (!phone.empty() || questionnaire_)
        beside = Field_GetCaption(&file_, IND_PHONE, Caption::Report, 0, {.colon = true}) + u"  " + phone;
    if (lds_) beside += u'\n' + stake + u'\n' + String_Load(Text::UnitNumber) + unit;
    // Relies on the texts from FirstRelation to LastRelation being numbered consecutively. On
    // other forms the loop does not run and the cell stays empty.
    for (int question = Text::FirstRelation; lds_ && question <= Text::LastRelation; ++question)
        questions += String_Load(question) + u'\n';
    out_.Begin({.plan = SheetPlan::Preparer, .group = group_, .entry = entry_, .flow = SheetBlock::AtFoot});
    out_.Add(
        {{SlotLabel, String_Load(lds_ ? Text::Submitter : Text::PreparedBy), TextAlignment::Left, true}});
    out_.Add({{SlotLabel, address}, {SlotValue, beside}, {SlotPlace, questions}});
    if (lds_) out_.Add({{SlotFull, u'\n' + String_Load(Text::LdsFooter)}});
}

void FamilyPageWriter::Write() {
    // The picture of the marriage gets a block of its own, between two thick rules, before the
    // husband. Without a picture there is no such block.
    if (const auto picture = pictures_
                                 ? out_.source.picture(entry_, MRG_PHOTO_OBJ, {.marriage = family_.marriage})
                                 : std::nullopt) {
        out_.Begin({.entry = entry_, .picture = picture});
        out_.Rule(SheetThickRule);
        out_.Rule(SheetThickRule);
    }
    Spouse(family_.husband, MRG_HUSBAND);
    Spouse(family_.wife, MRG_WIFE);
    // The blank row goes on counting: after three children it is number 4, in an empty family
    // number 1.
    int number = 0;
    for (const RecordNo child : family_.children) Child(child, ++number);
    if (blank_children_) Child(0, ++number);
    // The preparer's details are strings of the style, so they are only for a sheet that follows
    // one.
    if (out_.source.mode == SheetOfStyle) Preparer();
}

}  // namespace

void Fgs_BuildMainPage(SheetWriter& out, SheetEntry entry) { FamilyPageWriter(out, entry).Write(); }
