// The tests of links that have two sides. mend_links.cpp repairs them.
#include <algorithm>
#include <set>

#include "model/check/check_model.h"
#include "model/kin/link_lists.h"
#include "model/kin/raw_links.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/record_layout.h"

namespace {

// Each record that is listed more than once, once.
void ReportRepeated(CheckContext& context, std::vector<RecordNo> list, int test,
                    std::u16string_view message) {
    // The list is a copy, so sorting it leaves the caller's order alone. Sorting brings equal
    // numbers together: 7, 3, 7, 0, 0 becomes 0, 0, 3, 7, 7.
    std::ranges::sort(list);
    for (auto at = list.begin(); at != list.end();) {
        const auto end = std::find_if(at, list.end(), [at](RecordNo n) { return n != *at; });
        // A run of zeros is passed over, since 0 stands for an empty place. In the example only
        // the two sevens are reported, in one finding with the count 2.
        if (*at && end - at > 1)
            Check_LogError(context, test, message, {Check_Number(end - at), Check_Number(*at)});
        at = end;
    }
}

// Looks for a filled entry with an empty one right before it, so a gap is reported once however
// wide it is, and empty entries at the end aren't reported. For 5, 0, 0, 8 the number given is 3:
// the last empty place, counted from one.
void ReportGaps(CheckContext& context, const std::vector<RecordNo>& list, FIELDCODE field, int test,
                std::u16string_view message) {
    for (std::size_t i = 1; i < list.size(); ++i)
        if (list[i] && !list[i - 1])
            Check_LogError(context, test, message, {Check_FieldLabel(context, field), Check_Number(i)});
}

// True only for a person in use. Otherwise it logs base + 1 for a number beyond the table and base
// + 2 for a free record inside it. Callers sort out 0 beforehand, since it means no link and not a
// bad one.
bool CheckIndividual(CheckContext& context, RecordNo n, FIELDCODE field, int base) {
    if (Ind_IsInUse(context.file, n)) return true;
    const bool exists = n < Ind_GetTableSize(context.file);
    Check_LogError(context, base + (exists ? 2 : 1),
                   exists ? u"deleted %s IND (%lu)" : u"out-of-range %s (%lu)",
                   {Check_FieldLabel(context, field), Check_Number(n)});
    return false;
}

void CheckIndividualLinks(CheckContext& context, RecordNo n) {
    const FamilyFile& file = context.file;
    const std::vector<RecordNo> marriages = Raw_Marriages(file, n);
    ReportGaps(context, marriages, IND_MARRIAGES, 10100, u"a %s #%ld of MRG_NONE followed by MRG");
    for (int i = 0; i < std::ssize(marriages); ++i) {
        const RecordNo marriage = marriages[static_cast<std::size_t>(i)];
        // The links in the individual's own record have a test number each.
        const int base = i < IndInlineMarriages ? 10570 + 10 * i : 10100;
        // What fails here isn't read any further: the partners of a record that is no marriage
        // would mean nothing.
        if (!marriage || !Aux_CheckRef(context, marriage, AUX_MRG, base)) continue;
        if (Rec_GetHusband(file, marriage) != n && Rec_GetWife(file, marriage) != n)
            Check_LogError(context, 10105, u"a MRG (%lu) where IND (%lu) isn't a spouse",
                           {Check_Number(marriage), Check_Number(n)});
    }
    ReportRepeated(context, marriages, 10190, u"%lu references to spousal MRG %lu");

    std::vector<RecordNo> families;
    // By birth everybody has two, and each may be the husband in one family and the wife in another.
    std::set<RecordNo> natural;
    // The set is shared by both sides and by all the families, and a parent who is already in it
    // adds nothing. Husband 4 and wife 5 in one family and husband 6 in the next make three, so 6
    // logs the error; the same couple met twice stays at two.
    const auto add_natural = [&](RecordNo parent, const ParentSide& side, int test,
                                 std::u16string_view message) {
        if (!parent || side.parentage != ParentageNatural || !natural.insert(parent).second) return;
        if (natural.size() > 2) Check_LogError(context, test, message, {Check_Number(n)});
    };
    for (const ParentLink& link : Rec_GetParentLinks(file, n)) {
        families.push_back(link.marriage);
        // Runs before the family's number is tested, so the parentages of an entry without a
        // family are looked at as well.
        const auto range = [&](int test, FIELDCODE field, int parentage) {
            if (parentage > 6)
                Check_LogError(context, test, u"an out-of-range %s (%lu)",
                               {Check_FieldLabel(context, field), static_cast<long long>(parentage)});
        };
        range(10076, IND_PARENTAGES_1, link.father.parentage);
        range(10077, IND_PARENTAGES_2, link.mother.parentage);
        if (!link.marriage) {
            Check_LogError(context, 10080, u"empty parentage found in IND (%lu)", {Check_Number(n)});
            continue;
        }
        // The family has already been added to the list, so a size of 1 marks the first link,
        // which has a test number of its own.
        if (!Aux_CheckRef(context, link.marriage, AUX_MRG, families.size() == 1 ? 10560 : 10070)) continue;
        if (!Rec_FindChild(file, link.marriage, n))
            Check_LogError(context, 10075, u"a parent's MRG (%lu) where IND (%lu) isn't a child",
                           {Check_Number(link.marriage), Check_Number(n)});
        add_natural(Rec_GetHusband(file, link.marriage), link.father, 10078,
                    u"an IND (%lu) with multiple natural fathers");
        add_natural(Rec_GetWife(file, link.marriage), link.mother, 10079,
                    u"an IND (%lu) with multiple natural mothers");
    }
    ReportRepeated(context, families, 10190, u"%lu references to parental MRG %lu");
}

void CheckMarriageLinks(CheckContext& context, RecordNo n) {
    const FamilyFile& file = context.file;
    // With base 20060, a husband out of range gives 20061, a deleted one 20062, and one in use
    // whose marriages lack this one 20065. An empty place is no error.
    const auto partner = [&](FIELDCODE field, RecordNo who, int base) {
        if (!who || !CheckIndividual(context, who, field, base) || Rec_FindMarriage(file, n, who)) return;
        Check_LogError(context, base + 5, u"a %s (%lu) who doesn't reference MRG (%lu)",
                       {Check_FieldLabel(context, field), Check_Number(who), Check_Number(n)});
    };
    partner(MRG_HUSBAND, Rec_GetHusband(file, n), 20060);
    partner(MRG_WIFE, Rec_GetWife(file, n), 20070);
    const std::vector<RecordNo> children = Raw_Children(file, n);
    ReportGaps(context, children, MRG_CHILDREN, 20100, u"a %s #%ld of IND_NONE followed by another IND");
    // The order of the conditions matters: a child's parents are looked up only after
    // CheckIndividual has found the child in use.
    for (const RecordNo child : children) {
        if (!child || !CheckIndividual(context, child, MRG_CHILDREN, 20100) ||
            Rec_FindParents(file, n, child))
            continue;
        Check_LogError(context, 20105, u"an IND (%lu) where MRG (%lu) isn't the parent",
                       {Check_Number(child), Check_Number(n)});
    }
    ReportRepeated(context, children, 20190, u"%lu references to child IND %lu");
}

void CheckAttchList(CheckContext& context, RecordRef record, int base) {
    const FamilyFile& file = context.file;
    const std::vector<RecordNo> list = Raw_Attchs(file, record);
    // Clamped to the length, so that a list shorter than the fixed positions gets an empty
    // scrapbook and not an iterator past its end.
    const auto scrapbook = list.begin() + std::min<std::ptrdiff_t>(std::ssize(list), AttchFixedPositions);
    const auto report = [&](int offset, std::u16string_view message, std::uint64_t n) {
        Check_LogError(context, base + offset, message, {Check_Number(n)});
    };
    for (std::size_t i = 0; i < list.size(); ++i) {
        const RecordNo n = list[i];
        const bool is_note = i + 1 == AttchNotePosition, in_scrapbook = i >= std::size_t{AttchFixedPositions};
        // A preferred entry repeats one from the scrapbook. Its owner and type are tested there,
        // so here it only has to be found again; an empty one is fine.
        if (!is_note && !in_scrapbook) {
            if (n && std::find(scrapbook, list.end(), n) == list.end())
                report(18, u"a preferred ATTCH (%lu) not in scrapbook", n);
            continue;
        }
        if (!n) {
            if (in_scrapbook) report(8, u"ATTCH_NONE in scrapbook position (#%lu)", i + 1);
            continue;
        }
        if (!Aux_CheckRef(context, n, AUX_ATTCH, base + 10)) continue;
        if (Raw_AttchOwner(file, n, record.marriage) != record.number)
            report(15, u"an ATTCH (%lu) not owned by it", n);
        const int type = Attch_GetType(file, n);
        if (type == AttchNote && in_scrapbook) report(16, u"a NOTE ATTCH (%lu) in scrapbook", n);
        // The note's position also accepts the type AttchNone, and it may be empty without a
        // finding.
        if (type != AttchNote && type != AttchNone && is_note)
            report(17, u"a non-NOTE ATTCH (%lu) as a NOTE", n);
    }
}

}  // namespace

void Check_RecordLinks(CheckContext& context, RecordRef record) {
    if (record.marriage)
        CheckMarriageLinks(context, record.number);
    else
        CheckIndividualLinks(context, record.number);
    // CheckAttchList adds its offsets to these bases: offset 18 becomes 10098 for an individual
    // and 20098 for a marriage.
    CheckAttchList(context, record, record.marriage ? 20080 : 10080);
}

void Check_AttchOwner(CheckContext& context, RecordNo n) {
    const FamilyFile& file = context.file;
    // What belongs to the clipboard or to a style must not name a record as its owner as well.
    // Such an attachment is done after this test, since no record's list has to hold it.
    const bool on_clipboard = Attch_GetFlag(file, n, ATTCH_CLIPBOARD_OWNER);
    if (on_clipboard || Attch_GetFlag(file, n, ATTCH_STYLE_OWNER)) {
        if (const RecordNo owner = Aux_GetOwner(file, n))
            Check_LogError(context, 30091,
                           on_clipboard ? u"an owner (%lu) yet it is on the clipboard"
                                        : u"an owner (%lu) yet it is owned by a style",
                           {Check_Number(owner)});
        return;
    }
    // When both owners are set, the marriage decides and the individual isn't looked at.
    const RecordNo marriage = Attch_GetMrgOwner(file, n), individual = Attch_GetIndOwner(file, n);
    // Texts of books and pictures of charts belong to no record: a style names them.
    if (!marriage && !individual) return;
    const int base = marriage ? 30070 : 30050;
    const FIELDCODE field = marriage ? ATTCH_MRG_OWNER : ATTCH_IND_OWNER;
    if (marriage ? !Aux_CheckRef(context, marriage, AUX_MRG, base)
                 : !CheckIndividual(context, individual, field, base))
        return;
    const RecordRef owner = marriage ? MrgRef(marriage) : IndRef(individual);
    const std::vector<RecordNo> list = Raw_Attchs(file, owner);
    // Only the first place and the scrapbook count as a reference. A preferred position isn't
    // enough, because CheckAttchList wants its entry in the scrapbook too.
    for (std::size_t i = 0; i < list.size(); ++i)
        if (list[i] == n && (i == 0 || i >= std::size_t{AttchFixedPositions})) return;
    Check_LogError(context, base + 19, u"a %s (%lu) that doesn't reference ATTCH (%lu)",
                   {Check_FieldLabel(context, field), Check_Number(owner.number), Check_Number(n)});
}
