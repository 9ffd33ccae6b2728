/*
 * Turns a loaded old file into people, families and facts of the current database. It goes over
 * the old people three times: to make everyone who isn't dropped, to make the families in which
 * they are partners, and to link the children. The order matters, since a family needs the new
 * numbers of its partners and a child that of its family; two tables from old number to new one
 * carry them from pass to pass. Notes are read only now, at the places in the file that the loader
 * remembered. A new database also takes over labels and settings.
 */
#include "exchange/oldformats/dos_convert.h"

#include <algorithm>

#include "exchange/gedcom/tags.h"
#include "exchange/oldformats/record_file.h"
#include "model/facts/fact_codes.h"
#include "model/facts/own_labels.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/people/marriage.h"
#include "model/people/side_record.h"
#include "model/sources/notes.h"
#include "platform/base/dates/date_format.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/units.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/exchange.h"

namespace {

// The tags of the labels that name facts.
constexpr int kDatedFacts = 1, kEvents = 3, kFamilyFact = 6, kConditions = 11;
// Runs parallel to the text facts of a details record: entry 0 there goes by label 24, entry 4 by
// label 7. Sorting this list would give the facts wrong names.
constexpr int kTextFacts[] = {24, 25, 26, 27, 7, 8, 9, 10};
// What the first six are called in the LDS layout.
constexpr GedTag kLdsFacts[] = {GedCHR, GedBURI, GedBAPL, GedENDL, GedSLGC, GedSLGS};
// Labels such as "Immigrated from" have a shorter form for a fact's name.
constexpr std::pair<int, int> kShortLabels[] = {
    {25, Text::DosImmigration}, {26, Text::DosNaturalized}, {27, Text::DosOther}};
// These labels name no facts. Each goes to a preference field, and only when the user has changed
// it.
constexpr std::pair<int, FIELDCODE> kWordLabels[] = {{19, MRG_HUSBAND}, {20, MRG_WIFE}, {21, IND_LINE_0},
                                                     {22, GLB_ABOUT},   {23, GLB_ABT},  {28, GLB_MARRIAGE},
                                                     {29, GLB_MARRIED}};

// By the old status.
constexpr struct {
    // Indexed by a family's status without a test. The reader keeps three bits of that, so all of
    // 0 to 7 need an entry; 2 is a marriage that ended in divorce.
    int kind, status;
} kMarriages[] = {{MarriageUnknown, StatusNone},      {MarriageMarried, StatusNone},
                  {MarriageMarried, StatusDivorced},  {MarriageMarried, StatusAnnulled},
                  {MarriageMarried, StatusSeparated}, {MarriageFriends, StatusNone},
                  {MarriagePartners, StatusNone},     {MarriageOther, StatusNone}};

// The lowest three bits don't count: a packed 5 is still no date, while 8 is one.
bool IsEmptyDate(OldDate date) { return date >> 3 == 0; }

// A place or source number of 0 leads to record 0, whose text is empty, so a missing one needs no
// test of its own.
bool SaysNothing(const OldFile& old, const OldEvent& event) {
    return IsEmptyDate(event.date) && old.records[event.place].text.empty() &&
           old.records[event.source].text.empty();
}

// Nobody has typed anything about the person, apart from the number.
bool IsEmptyPerson(const OldFile& old, const OldInd& person) {
    // These lookups can follow a 0 because record 0 stays blank. The sex isn't looked at, so
    // somebody of whom only that is known counts as empty.
    const OldRec &more = old.records[person.extension], &details = old.records[more.details],
                 &events = old.records[more.events];
    const auto no_text = [&](OldNumber record) { return old.records[record].text.empty(); };
    return person.name.empty() && SaysNothing(old, person.birth) && SaysNothing(old, person.death) &&
           !more.note && no_text(more.birth_source) && no_text(more.death_source) &&
           SaysNothing(old, more.facts[0]) && SaysNothing(old, more.facts[1]) && details.text.empty() &&
           !details.height && !details.weight && std::ranges::all_of(details.text_facts, no_text) &&
           std::ranges::none_of(details.conditions, [](int mark) { return mark == 1 || mark == 2; }) &&
           std::ranges::all_of(events.event_dates, IsEmptyDate) &&
           std::ranges::all_of(events.event_texts, &std::u16string::empty);
}

// Without this partner the family could go, and what is known of the marriage with it. Of several families he
// is the only link: their children are half-siblings.
bool HoldsFamilies(const OldFile& old, OldNumber person) {
    // A single family holds the person if it has fewer than two children and something is known of
    // the marriage. With two children it has two members even without this partner.
    const std::vector<OldNumber> families = OldFile_Families(old, person);
    return families.size() > 1 || std::ranges::any_of(families, [&](OldNumber n) {
               const OldRec& family = old.records[n];
               return OldFile_Children(old, n).size() < 2 &&
                      !(SaysNothing(old, family.marriage) && IsEmptyDate(family.third_date) &&
                        family.text.empty());
           });
}

// Empty people without parents, and the empty children of two such.
std::vector<bool> FindDropped(const OldFile& old) {
    std::vector<bool> dropped(old.people.size());
    std::vector<OldNumber> work;
    // Marks before queueing, so that nobody gets into the work list twice and the loop below ends
    // even if the ancestors form a circle.
    const auto drop = [&](OldNumber n) {
        if (dropped[n] || !IsEmptyPerson(old, old.people[n]) || HoldsFamilies(old, n)) return;
        dropped[n] = true;
        work.push_back(n);
    };
    // Everybody without parents is judged before the first child, since a child needs both parents
    // dropped. If 1 and 2 are empty partners with the only child 3, both are dropped here, and
    // then 3 is tried in the loop below.
    for (OldNumber n = 1; n < old.people.size(); ++n)
        if (!old.people[n].parents) drop(n);
    while (!work.empty()) {
        const OldNumber parent = work.back();
        work.pop_back();
        // A missing partner has number 0, which is never marked, so the children of a single
        // recorded parent stay.
        for (const OldNumber family : OldFile_Families(old, parent))
            if (dropped[old.records[family].husband] && dropped[old.records[family].wife])
                std::ranges::for_each(OldFile_Children(old, family), drop);
    }
    return dropped;
}

// The DOS editor ended every line with a return, and a paragraph with a code behind that.
std::u16string ReadNote(const RecordFile& file, std::uint64_t position) {
    constexpr std::size_t head_size = 18, longest = 15360;
    constexpr std::uint8_t escape = 27, paragraph = 28;
    // The head carries the mark NT and, at offset 4, the length of the text behind it. A length
    // beyond the limit is refused before anything of that size is read.
    const FileRecord head = file.Read(position, head_size);
    if (!head.bytes().starts_with("NT") || head.Word(4) > longest) file.Fail();
    const FileRecord block = file.Read(position + head_size, head.Word(4));
    // The text ends at the first NUL. Without one, find gives npos and the size of the block wins.
    const std::size_t size = std::min(block.bytes().find('\0'), block.bytes().size());
    std::u16string text;
    // A return becomes a blank, unless the paragraph code or the end of the text follows. The
    // bytes a, return, b, return, 28, x, c give "a b", a line break and "c": either code takes the
    // byte behind it along.
    for (std::size_t i = 0; i < size; ++i) {
        const std::uint8_t byte = block.Byte(i);
        if (byte == escape || byte == paragraph)
            ++i;
        else if (byte == '\r')
            text += i + 1 == size || block.Byte(i + 1) == paragraph ? u"\r\n" : u" ";
        else
            text += block.Decode(byte);
    }
    return text;
}

// Keeps a reference to the loaded file, which must outlive it. The links must have passed
// OldFile_CheckLinks, because their numbers serve as indexes here without another test.
class Converter : OldImport {
  public:
    // Both tables start with zeros, which mean not made. Families share their numbering with all
    // other records, hence the size of family_of_.
    Converter(const OldFile& old, const OldTarget& target)
        : OldImport(old.path, target),
          old_(old),
          notes_(old.path, CodePage::Dos, ErrorOldFileDamaged, ErrorOldFileDamaged),
          person_of_(old.people.size()),
          family_of_(old.records.size()) {}

    OldImported Run() {
        const std::vector<bool> dropped = FindDropped(old_);
        ForEachPerson(Text::BringingInPeople, 0, 60, [&](OldNumber n) {
            if (!dropped[n]) ConvertPerson(n);
        });
        // Both partners lead to the same family. ConvertFamily makes it at the first and returns
        // at once for the second.
        ForEachPerson(Text::BringingInFamilies, 60, 75, [&](OldNumber n) {
            for (const OldNumber family : OldFile_Families(old_, n)) ConvertFamily(family);
        });
        // Only the first child starts the linking, so a chain of siblings is gone through once.
        // For somebody without parents this looks at record 0, which has no first child.
        ForEachPerson(Text::Links, 75, 100, [&](OldNumber n) {
            if (const OldNumber parents = old_.people[n].parents; old_.records[parents].first_child == n)
                LinkChildren(parents);
        });
        WaitBox_SetLabel(Text::Finishing);
        // An existing database keeps its own labels and settings.
        if (is_new) TakePreferences();
        return Finish(false);
    }

  private:
    template <class Each>
    void ForEachPerson(int label, int from, int to, Each each) {
        WaitBox_SetLabel(label);
        WaitBox_SetRange(from, to);
        for (OldNumber n = 1; n < old_.people.size(); ++n) {
            WaitBox(n, std::ssize(old_.people));
            each(n);
            // Comes after the callback, so that the work on one person is complete at this point.
            Cache_CommitIfSpilled(file);
        }
    }

    const std::u16string& TextAt(OldNumber record) const { return old_.records[record].text; }
    // The loader fills in the defaults before it reads, so finding a label isn't enough: it has to
    // differ from the default.
    bool HasOwnLabel(int tag) const {
        return !old_.labels[tag].empty() &&
               Locale_StringCompare(old_.labels[tag], OldFile_DefaultLabel(tag), IgnoreNothing) != 0;
    }
    // The first rule that fits wins. In the LDS layout tag 3 gets the name of BAPL, whatever the
    // user typed. Tag 25 gets the user's wording if there is one, else the short form.
    std::u16string FactLabelOf(int tag) const {
        if (old_.lds_layout && tag <= kFamilyFact) return Ged_TagFactName(kLdsFacts[tag - 1]);
        if (HasOwnLabel(tag)) return old_.labels[tag];
        if (tag == kFamilyFact) return Text_Format(String_Load(Text::FamilyFact), {u"", u""});
        for (const auto& [labelled, text] : kShortLabels)
            if (labelled == tag) return String_Load(text);
        return OldFile_DefaultLabel(tag);
    }

    void Store(RecordRef record, FIELDCODE fact, OldDate packed, const std::u16string& text,
               std::u16string source) {
        // From the top, a packed date has 16, 7, 6 and 3 bits: 124520032 splits into 1900, 3, 12
        // and 0. An empty one doesn't go through Checked.
        const DateValue date =
            IsEmptyDate(packed)
                ? DateEmpty
                : Checked(record, fact,
                          DateSet(packed >> 16, packed >> 9 & 127, packed >> 3 & 63, packed & 7));
        // The occurrence ties the source to this very fact, as a record may have several with the
        // same code.
        const int occurrence = AddFact(record, fact, date, text);
        if (!String_Trim(source).empty())
            Rec_SetFieldText(file, record, Field_FactPart(fact, FactCitations), occurrence, source, nullptr);
    }
    // The fact is made only for who has something of it.
    void StoreLabelled(RecordRef record, int tag, OldDate date, const std::u16string& text,
                       const std::u16string& source = {}) {
        // FactNamed is reached only behind this test. For labels that nobody used, TakePreferences
        // calls it separately.
        if (!IsEmptyDate(date) || !text.empty() || !source.empty())
            Store(record, FactNamed(FactLabelOf(tag), record.marriage), date, text, source);
    }
    void StoreReference(RecordRef record, int number) {
        if (number) Side_SetRefNum(file, record, ToUtf16(std::to_string(number)));
    }

    void ConvertPerson(OldNumber n) {
        const OldInd& person = old_.people[n];
        const OldRec& more = old_.records[person.extension];
        // The new number goes into the table at once, because the later passes find people only
        // there. A sex above SexFemale, which two bits allow, becomes unknown.
        const RecordRef record =
            IndRef(person_of_[n] = NewPerson(person.sex <= SexFemale ? Sex(person.sex) : SexUnknown));
        Ind_SetName(file, record.number, IND_NAME, Name_SetText(Name_CollapseBlanks(person.name)));
        // Birth and death have fixed facts, so no label plays a part and the test in StoreLabelled
        // doesn't apply.
        Store(record, IND_DATE_0, person.birth.date, TextAt(person.birth.place), TextAt(more.birth_source));
        Store(record, IND_DATE_1, person.death.date, TextAt(person.death.place), TextAt(more.death_source));
        StoreReference(record, person.reference);
        // These two facts take labels 1 and 2; the three events further down take 3 to 5.
        for (int i = 0; i < std::ssize(more.facts); ++i)
            StoreLabelled(record, kDatedFacts + i, more.facts[i].date, TextAt(more.facts[i].place),
                          TextAt(more.facts[i].source));
        ConvertDetails(record.number, old_.records[more.details]);
        const OldRec& events = old_.records[more.events];
        for (int i = 0; i < std::ssize(events.event_dates); ++i)
            StoreLabelled(record, kEvents + i, events.event_dates[i], events.event_texts[i]);
        // The number is a position in the file, and 0 means that there is no note.
        if (more.note) Note_Set(file, record, ReadNote(notes_, more.note));
    }

    void ConvertDetails(RecordNo individual, const OldRec& details) {
        for (std::size_t i = 0; i < details.text_facts.size(); ++i)
            StoreLabelled(IndRef(individual), kTextFacts[i], 0, TextAt(details.text_facts[i]));
        constexpr float grams_in_pound = 453.59237f;
        // The old height is in millimetres. 1753 gives 17530 / 254 = 69 whole inches, stored as
        // 175.26 cm; a metric database gets 175.3 cm instead.
        const int whole_inches = details.height * 10 / 254;
        if (details.height)
            Ind_SetMeasure(file, individual, IND_HEIGHT,
                           DBPrefsIsMetric(&file) ? static_cast<float>(details.height) / 10
                                                  : Units_InchesToCm(static_cast<float>(whole_inches)));
        // Pounds become grams: 150 turn into about 68039.
        if (details.weight)
            Ind_SetMeasure(file, individual, IND_WEIGHT, static_cast<float>(details.weight) * grams_in_pound);
        if (!details.text.empty()) Ind_SetFactLine(file, individual, IND_DEATH_CAUSE, details.text);

        constexpr int present = 1, possible = 2;
        std::u16string medical;
        for (std::size_t i = 0; i < details.conditions.size(); ++i) {
            // Marks 0 and 3 are passed over. Marks that begin with 1, 0, 2 give label 11, the
            // separator, then the word for possible and label 13.
            const int mark = details.conditions[i];
            if (mark != present && mark != possible) continue;
            if (!medical.empty()) medical += String_Load(Text::BetweenConditions);
            medical += (mark == possible ? String_Load(Text::Possibly) : u"") + old_.labels[kConditions + i];
        }
        if (!medical.empty()) Ind_SetFactLine(file, individual, IND_MEDICAL, medical);
    }

    // With its partners, unless it has fewer than two members.
    void ConvertFamily(OldNumber n) {
        const OldRec& family = old_.records[n];
        // A partner who was dropped has number 0 here and counts as absent.
        const RecordNo husband = person_of_[family.husband], wife = person_of_[family.wife];
        if (family_of_[n] || (husband != 0) + (wife != 0) + OldFile_Children(old_, n).size() < 2) return;
        const RecordRef record = MrgRef(family_of_[n] = NewFamily());
        Mrg_SetKind(file, record.number, kMarriages[family.status].kind);
        Mrg_SetStatus(file, record.number, kMarriages[family.status].status);
        if (husband) LinkSpouse(husband, record.number, true);
        if (wife) LinkSpouse(wife, record.number, false);
        Store(record, MRG_DATE_0, family.marriage.date, TextAt(family.marriage.place),
              TextAt(family.marriage.source));
        // Has to follow the storing of the date, as the partners were linked while the marriage
        // had none.
        Rec_ResortMarriage(file, record.number);
        StoreLabelled(record, kFamilyFact, family.third_date, family.text);
        StoreReference(record, family.reference);
    }

    void LinkChildren(OldNumber family) {
        ConvertFamily(family);  // that of siblings without parents hasn't come up yet
        for (const OldNumber n : OldFile_Children(old_, family)) {
            const RecordNo child = person_of_[n];
            // Leaves out children who were dropped, and those who got parents from another family
            // before.
            if (!family_of_[family] || !child || Rec_GetFirstParents(file, child)) continue;
            // The lower two bits are the kind of parentage. The third only matters when that isn't
            // natural: it turns the second member off. Both parents get the same tie.
            const auto parentage = static_cast<std::uint8_t>(old_.people[n].tie & 3);
            const ParentSide tie{parentage, parentage != ParentageNatural && !(old_.people[n].tie & 4)};
            LinkChild(child, {family_of_[family], tie, tie});
        }
    }

    void TakePreferences() {
        constexpr int date_formats[] = {0, DateBits::DayFirst, DateBits::Brief,
                                        DateBits::Brief | DateBits::DayFirst};
        if (old_.cutoff_year > 0) DBPrefsSetCutoffYear(file, old_.cutoff_year);
        // The loader lets formats up to 8 through, but 5 to 8 have no counterpart here and leave
        // the preference as it is.
        if (old_.date_format >= 1 && old_.date_format <= std::ssize(date_formats))
            DBPrefsSetDateFormat(file, date_formats[old_.date_format - 1]);
        DBPrefsSetLdsLayout(file, old_.lds_layout);
        for (const auto& [tag, field] : kWordLabels)
            if (HasOwnLabel(tag)) DBPrefsSetLabelText(file, field, old_.labels[tag]);
        // What the user called a fact is kept even when nobody has one yet.
        const auto keep_name = [&](int tag) {
            if (HasOwnLabel(tag)) FactNamed(FactLabelOf(tag), tag == kFamilyFact);
        };
        for (int tag = kDatedFacts; tag <= kFamilyFact; ++tag) keep_name(tag);
        std::ranges::for_each(kTextFacts, keep_name);
        // Whoever was current but has been left out gives 0 here.
        SetCurrent(person_of_[old_.current_person], family_of_[old_.current_family]);
    }

    const OldFile& old_;
    const RecordFile notes_;
    std::vector<RecordNo> person_of_, family_of_;  // by the old numbers; 0 for what is left out
};

}  // namespace

OldImported OldFile_Convert(const OldFile& old, const OldTarget& target) {
    // Must be open before Run, whose passes set the label and range of this box.
    const WaitBoxScope progress(Text::BringingInPeople);
    return Converter(old, target).Run();
}
