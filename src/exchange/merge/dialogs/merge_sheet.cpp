/*
 * Turns a pair of records into the rows of a merge dialog, and the choices made there back into
 * the fields to take over. Two people go through PeopleSheet, which fills the overview and then
 * the differences: ties to relatives, the two themselves, and their marriages to a shared spouse.
 * Two sources take a shorter path of their own. The left column comes from the pair's second
 * member, the right from its first. MakeRow prepares the texts, while a choice also notes which
 * field it stands for and on which side it starts. Once the user has changed these sides, Taken()
 * collects the choices that stand on the left.
 */
#include "exchange/merge/dialogs/merge_sheet.h"

#include <algorithm>
#include <utility>

#include "model/fields/field_text.h"
#include "model/fields/field_values.h"
#include "model/fields/report_text.h"
#include "model/kin/family_links.h"
#include "model/people/side_record.h"
#include "model/sources/sources.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/exchange.h"

namespace {

bool IsFact(FIELDCODE code) { return Fact_Number(code) != FactNone; }

std::u16string CaptionOf(const FamilyFile& file, FIELDCODE code) {
    return Field_GetCaption(&file, code, Caption::Heading);
}

// Long values are shown from where they part.
MergeRow MakeRow(std::u16string caption, std::u16string left, std::u16string right) {
    // Of "London, Kent" and "London, Surrey" this is 8. Where one text begins with the whole of
    // the other, it is the length of the shorter.
    const auto position = static_cast<std::size_t>(std::ranges::mismatch(left, right).in1 - left.begin());
    // `same` is settled here because the first call may move its text away, and a later comparison
    // would see only what is left. Equal texts part nowhere, so they are shown from the start.
    const auto shown = [&, same = left == right](std::u16string& text) {
        return text.empty() ? String_Load(Text::EmptyValue)
                            : MergeDlg_Shorten(std::move(text), same ? 0 : position);
    };
    return {MergeRow::Values, std::move(caption), shown(left), shown(right)};
}

void AddFileRow(const MergeJob& job, MergeSheet& sheet) {
    if (job.appends)
        sheet.overview.push_back(
            MakeRow(String_Load(Text::MergeFamilyFile), job.source_title, File_Title(job.file.path)));
}

class PeopleSheet {
  public:
    PeopleSheet(MergeJob& job, const PairEntry& pair)
        : job_(job), file_(job.file), gone_(pair.second), survivor_(pair.first) {}

    // Good for one call, since it moves the sheet out. The steps append to the same list, so their
    // order is the order of the rows.
    MergeSheet Make() {
        AddOverview();
        for (const TieConflict& ties : Merge_FindTieConflicts(file_, gone_, survivor_)) AddTies(ties);
        AddDifferences(IndRef(gone_), IndRef(survivor_));
        for (const PairEntry& marriages : Merge_FindSharedSpouses(file_, gone_, survivor_))
            AddMarriageDifferences(marriages);
        // Noted before the message goes in, which would make the list non-empty. WhyAsked() uses
        // the matcher without a test, so it may run only if there is one.
        sheet_.nothing_differs = sheet_.differences.empty();
        if (const int text = sheet_.nothing_differs && job_.matcher ? WhyAsked() : 0)
            sheet_.differences.push_back({MergeRow::Message, String_Load(text)});
        return std::move(sheet_);
    }

  private:
    std::u16string NameOf(RecordNo individual) const {
        return individual ? Field_FormatAll(file_, {individual}, IND_NAME) : u"";
    }
    MergeRow SpouseRow(std::u16string caption, RecordNo left, RecordNo right) const {
        return MakeRow(std::move(caption), NameOf(left ? Rec_GetSpouse(file_, gone_, left) : 0),
                       NameOf(right ? Rec_GetSpouse(file_, survivor_, right) : 0));
    }
    // The text comes back unchanged unless the birth date is unknown and the matcher has bounds
    // for it. With a span of "1850", an empty text becomes "< Est 1850 >" and "?" becomes "?, <
    // Est 1850 >".
    std::u16string WithEstimate(RecordNo individual, std::u16string text) const {
        if (!job_.matcher || !Dup_DateUnknown(Ind_GetFactDate(file_, individual, IND_DATE_0))) return text;
        const std::optional<YearBounds> years = job_.matcher->EstimateBirth(individual);
        if (!years) return text;
        const std::u16string date = DateToString(&file_, Dup_EstimateDate(*years));
        // The date may bring a word of its own for being estimated.
        const std::u16string span = date.substr(std::min(date.find_first_of(u"0123456789"), date.size()));
        return (text.empty() ? text : text + u", ") + u"< Est " + span + u" >";
    }

    // Adds two rows, the husband's and then the wife's. The exchange leaves 0 behind, so only the
    // first can bear the caption; a caption of 0 leaves both without one.
    void AddParents(int caption, int position) {
        const RecordNo left = Rec_GetParents(file_, gone_, position),
                       right = Rec_GetParents(file_, survivor_, position);
        for (const auto parent : {Rec_GetHusband, Rec_GetWife})
            sheet_.overview.push_back(MakeRow(caption ? String_Load(std::exchange(caption, 0)) : u"",
                                              NameOf(left ? parent(file_, left) : 0),
                                              NameOf(right ? parent(file_, right) : 0)));
    }

    void AddOverview() {
        std::vector<MergeRow>& rows = sheet_.overview;
        rows.push_back(MakeRow(CaptionOf(file_, IND_NAME), NameOf(gone_), NameOf(survivor_)));
        rows.back().highlight = true;
        const auto birth = [&](RecordNo n) {
            return WithEstimate(n, Field_FormatAll(file_, {n}, IND_DATE_0));
        };
        rows.push_back(MakeRow(CaptionOf(file_, IND_DATE_0), birth(gone_), birth(survivor_)));
        rows.push_back(SpouseRow(String_Load(Text::MergeSpouse), Rec_GetPrefMarriage(file_, gone_),
                                 Rec_GetPrefMarriage(file_, survivor_)));
        AddParents(Text::MergeParents, 1);
        AddFileRow(job_, sheet_);

        // The larger count decides: with 3 and 1 sets of parents, positions 2 and 3 are added.
        // Position 1 is already shown above.
        const int families =
            std::max(Rec_GetParentsCount(file_, gone_), Rec_GetParentsCount(file_, survivor_));
        for (int position = 2; position <= families; ++position) {
            rows.push_back({position == 2 ? MergeRow::Rule : MergeRow::ValueRule});
            AddParents(position == 2 ? Text::OtherParents : 0, position);
        }
        std::vector<RecordNo> left = Rec_GetMarriages(file_, gone_),
                              right = Rec_GetMarriages(file_, survivor_);
        // The preferred marriages have their row above. With 5 preferred, {5, 7, 9} becomes {7,
        // 9}.
        std::erase(left, Rec_GetPrefMarriage(file_, gone_));
        std::erase(right, Rec_GetPrefMarriage(file_, survivor_));
        // Both lists get the longer one's length, filled up with 0, which SpouseRow shows as an
        // empty value. The rows pair marriages by their place in the lists, not by who the spouse
        // is.
        left.resize(std::max(left.size(), right.size()));
        right.resize(left.size());
        for (std::size_t i = 0; i < left.size(); ++i)
            rows.push_back(SpouseRow(i ? u"" : String_Load(Text::OtherMarriage), left[i], right[i]));
    }

    // What must be chosen comes first, then the facts; both by their captions.
    std::vector<Difference> ListInOrder(RecordRef gone, RecordRef survivor) const {
        std::vector<Difference> list = Merge_Differences(file_, gone, survivor).list;
        // Occurrences of one field compare as equal, so the stable sort leaves them in the rising
        // order in which Merge_Differences lists them. The field code decides last, which keeps
        // two fields with the same caption from mixing.
        std::ranges::stable_sort(list, [&](const Difference& a, const Difference& b) {
            if (IsFact(a.field) != IsFact(b.field)) return IsFact(b.field);
            const int order = Locale_StringCompareIDigits(MergeDlg_Caption(file_, a.field),
                                                          MergeDlg_Caption(file_, b.field));
            return order ? order < 0 : a.field < b.field;
        });
        return list;
    }

    void AddDifferences(RecordRef gone, RecordRef survivor) {
        const std::vector<Difference> list = ListInOrder(gone, survivor);
        for (const Difference& difference : list) {
            const FIELDCODE field = difference.field;
            std::u16string caption = MergeDlg_Caption(file_, field);
            // Numbers count from 1, so occurrence 1 becomes " 2:". A fact of which just one
            // occurrence is listed gets no number, even if it isn't the first.
            if (std::ranges::count(list, field, &Difference::field) > 1)
                caption += Text_Format(u" %d:", {difference.occurrence + 1});
            const auto text = [&](RecordRef record) {
                const std::u16string value = MergeDlg_FieldText(file_, record, difference);
                return difference == Difference{IND_DATE_0} ? WithEstimate(record.number, value) : value;
            };
            MergeRow row = MakeRow(std::move(caption), text(gone), text(survivor));
            // What isn't a fact has room for one value, so the user must choose even if one side
            // is empty. The choice then starts on the side that has something.
            if (difference.IsChoice()) {
                row.kind = MergeRow::Choice;
                row.keep_left = Merge_IsFieldEmpty(file_, survivor, field);
            } else if (difference.IsShownOnce()) {
                // Facts can all be kept, so here the choice is only which one is shown. It needs
                // something on both sides; otherwise the row stays a plain display of values.
                const FactContent left = Merge_ReadFact(file_, gone, field, 0),
                                  right = Merge_ReadFact(file_, survivor, field, 0);
                if (!left.IsEmpty() && !right.IsEmpty()) {
                    row.kind = MergeRow::Choice;
                    row.keep_left = Merge_SaysMore(left, right);
                }
            }
            // Names the record that goes as the place to take the value from, which Taken() hands
            // on.
            if (row.kind == MergeRow::Choice) row.field = {gone, field};
            sheet_.differences.push_back(std::move(row));
        }
    }

    void AddTies(const TieConflict& ties) {
        const auto word = [](int parentage) { return FldValue_Text(ValueTable::Parentage, parentage); };
        const int caption = ties.is_parent ? Text::TieToParent : Text::TieOfChild;
        // The field belongs to the relative, not to either of the pair, because the relative's
        // record is where the two ties meet. `keep_left` stays false, so the survivor's tie is the
        // one first proposed.
        sheet_.differences.push_back({.kind = MergeRow::Choice,
                                      .caption = Text_Format(String_Load(caption), {NameOf(ties.relative)}),
                                      .left = word(ties.of_gone),
                                      .right = word(ties.of_survivor),
                                      .field = {IndRef(ties.relative), TieField}});
    }

    void AddMarriageDifferences(const PairEntry& marriages) {
        const RecordRef gone = MrgRef(marriages.second), survivor = MrgRef(marriages.first);
        // Without this test, a shared marriage that is the same on both sides would still get a
        // heading row, and the sheet would no longer count as having no differences.
        if (Merge_Differences(file_, gone, survivor).list.empty()) return;
        // The rule parts this marriage from the rows before it, so there is none when it comes
        // first.
        if (!sheet_.differences.empty()) sheet_.differences.push_back({MergeRow::Rule});
        sheet_.differences.push_back(SpouseRow(CaptionOf(file_, IND_SPOUSE), gone.number, survivor.number));
        AddDifferences(gone, survivor);
    }

    // Why two who differ in nothing weren't merged without a question. 0 when there is nothing to say.
    int WhyAsked() const {
        // The comparisons with codes rely on the order in which CheckCode lists them. The reasons
        // are tried from the strongest down: a relative who doesn't match outweighs missing data,
        // and that outweighs mere counts.
        const std::vector<CheckCode> codes = job_.matcher->Merge_ExplainPair(gone_, survivor_);
        if (std::ranges::any_of(codes, [](CheckCode code) { return code >= ChildrenNotExact; }))
            return Text::RelativesDiffer;
        if (job_.matcher->Merge_LacksMatchData(gone_)) return Text::NothingDiffersButUnknown;
        const bool counts =
            std::ranges::any_of(codes, [](CheckCode code) { return code <= ParentCountsDiffer; });
        return counts ? Text::RelativeCountsDiffer : 0;
    }

    MergeJob& job_;
    const FamilyFile& file_;
    const RecordNo gone_, survivor_;
    MergeSheet sheet_;
};

}  // namespace

std::u16string MergeDlg_Caption(const FamilyFile& file, FIELDCODE field, int number) {
    return Field_GetCaption(&file, field, IsFact(field) ? Caption::Name : Caption::Heading, 0, {number});
}

std::u16string MergeDlg_Shorten(std::u16string text, std::size_t position) {
    constexpr std::size_t most = 120, before = 20;
    // Without any other character the search gives npos, and npos + 1 is 0, so a text of nothing
    // but line breaks becomes empty.
    text.erase(text.find_last_not_of(u"\r\n") + 1);
    if (text.size() <= most) return text;
    // Keeps the window of 120 inside the text: of 300 characters, a position of 150 starts it at
    // 130, 290 at 180 and 5 at 0. The return above ensures that the upper bound isn't below the
    // lower, as std::clamp demands.
    const std::size_t start = std::clamp(position, before, text.size() - (most - before)) - before;
    const bool goes_on = start + most < text.size();
    // The tail is cut before the head, whose replacement would shift every position after it. Both
    // cuts go through Text_CharacterStart so that no character is split.
    if (goes_on) text.replace(Text_CharacterStart(text, start + most - 3), text.npos, u" ...");
    if (start) text.replace(0, Text_CharacterStart(text, start + 4), u"... ");
    return text;
}

std::u16string MergeDlg_FieldText(const FamilyFile& file, RecordRef record, const Difference& difference) {
    const auto [field, occurrence] = difference;
    // A report would show the address of whom the person lives with, and a number made of the record's.
    if (Field_IsAddress(field)) return Rec_GetFieldText(file, record, field);
    if (Field_GetType(field) == FieldType::RefNum) {
        const std::u16string number = Side_GetRefNum(file, record);
        return number.empty() ? String_Load(Text::NoNumber) : number;
    }
    if (!IsFact(field)) return Field_FormatAll(file, Field_GetRow(record), field);

    const FactContent content = Merge_ReadFact(file, record, field, occurrence);
    std::u16string text = DateToString(&file, content.date);
    // A separator goes only between two parts that are both there: "1850" and "London" give "1850,
    // London", but without a date it is just "London".
    const auto add = [&](std::u16string_view separator, const std::u16string& part) {
        text.append(text.empty() || part.empty() ? u"" : separator).append(part);
    };
    add(u", ", field == IND_NAME ? Name_Format(Name_SetText(content.text), NameFull) : content.text);
    // Citations are shown to help the user decide; Merge_IsSameFact compares only date and text,
    // so they don't make a difference by themselves.
    add(u", \r\n", Field_FormatAll(file, Field_GetRow(record), Field_FactPart(field, FactCitations),
                                   {.occurrence = occurrence, .citation_texts = true, .join = Join::Blanks}));
    return text;
}

// A choice left on the right adds nothing, because the survivor has that value already. An empty
// result thus means that he stays as he is in all these fields.
std::vector<TakenField> MergeSheet::Taken() const {
    std::vector<TakenField> taken;
    for (const MergeRow& row : differences)
        if (row.kind == MergeRow::Choice && row.keep_left) taken.push_back(row.field);
    return taken;
}

MergeSheet MergeSheet_OfPeople(MergeJob& job, const PairEntry& pair) { return PeopleSheet(job, pair).Make(); }

MergeSheet MergeSheet_OfSources(const MergeJob& job, const PairEntry& pair) {
    const auto text = [&](RecordNo source, FIELDCODE field) {
        return Cite_GetSourceField(job.file, source, field);
    };
    const auto row_of = [&](FIELDCODE field) {
        return MakeRow(CaptionOf(job.file, field), text(pair.second, field), text(pair.first, field));
    };
    MergeSheet sheet;
    sheet.overview.push_back(row_of(SRC_TITLE));
    AddFileRow(job, sheet);
    // `nothing_differs` is left false for sources, even if this loop finds nothing.
    for (const Difference& difference : MergeSrc_ListDifferences(job.file, pair.second, pair.first)) {
        MergeRow& row = sheet.differences.emplace_back(row_of(difference.field));
        row.kind = MergeRow::Choice;
        // The value is read again, since `row.right` holds the words for an empty value when there
        // is none.
        row.keep_left = text(pair.first, difference.field).empty();
        // The record is left unset: PairReview::MergePair takes both sources from the pair and
        // needs only the field.
        row.field.field = difference.field;
    }
    return sheet;
}
