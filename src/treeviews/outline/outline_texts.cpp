/*
 * Turns collected rows into the words of the outline, one cell at a time. The constructor reads
 * the numbering and the gap once, while Cell looks up box formats and record data at each call.
 * Cell hands a repeated row to RepeatedText and the others to Outline_FieldText, which joins the
 * parts and occurrences of one box line. The view and its file are held by reference: both must
 * outlive the object, and the file must be open when it is made.
 */
#include "treeviews/outline/outline_texts.h"

#include <algorithm>

#include "boxes/line_values.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/kin/kin_words.h"
#include "model/names/name_format.h"
#include "model/names/record_names.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/treeviews.h"

namespace {

constexpr int kMostBlankLines = 99;

// The separator goes in only between two texts that both hold something, so an empty part leaves
// no stray blank.
void Append(std::u16string& text, std::u16string_view between, const std::u16string& part) {
    if (!text.empty() && !part.empty()) text += between;
    text += Text_AsPiece(part);
}

}  // namespace

OutlineTexts::OutlineTexts(const ViewState& view, std::vector<OutlineRow> rows)
    : view_(view), file_(*view.owner->file), rows_(std::move(rows)) {
    const auto setting = [&](StyleKey key) { return Style_GetValue(file_, view.style, key); };
    if (setting(Opt::LabelGenerations)) first_number_ = static_cast<std::uint16_t>(setting(Opt::FirstNumber));
    const int points = Style_GetFont(file_, view.style, Opt::Font | SlotSmallText).height;
    // Points count 72 to the inch: two blank lines at 9 points are 18 points, a quarter of
    // ViewInch. Dividing last keeps the fractions.
    gap_ = static_cast<int>(std::min<std::uint32_t>(setting(Opt::BlankLines), kMostBlankLines)) * points *
           ViewInch / 72;
}

std::u16string OutlineTexts::Number(std::size_t row) const {
    if (!first_number_ || rows_[row].kind != OutlineRow::Descendant) return {};
    // Depth is 0 for the root, so with a first number of 1 a row whose depth field is 3 says 3.
    return ToUtf16(std::to_string(*first_number_ + Depth(row)));
}

std::u16string OutlineTexts::Cell(std::size_t index, int column) const {
    const OutlineRow& row = rows_[index];
    if (row.kind == OutlineRow::Repeated) return column == 0 ? RepeatedText(row) : u"";
    const std::u16string text =
        column < Box_Look(view_).line_count() ? Outline_FieldText(row, column + 1) : u"";
    return column == 0 && row.kind == OutlineRow::Spouse ? String_Load(Text::SpouseMark) + Text_AsPiece(text)
                                                         : text;
}

std::u16string OutlineTexts::Outline_FieldText(const OutlineRow& row, int line) const {
    const BoxFormat& format = Box_GetFormat(view_, line);
    // A descendant's own row has marriage 0, so a marriage field has no record to read there.
    if (!row.marriage && Field_GetClass(format.code) == FieldClass::Marriage) return {};
    const BoxContent content{
        .individual = row.individual, .marriage = row.marriage, .printed_number = row.duplicate};
    // Without any fact one pass is still made, and occurrences are numbered only from two upwards.
    const int occurrences =
        format.all_occurrences
            ? std::max(Field_FactCount(file_, {row.individual, row.marriage}, format.code), 1)
            : 1;
    std::u16string all;
    for (int occurrence = 0; occurrence < occurrences; ++occurrence) {
        std::u16string parts;
        LinePart part{.occurrence = occurrence, .numbered = occurrences > 1, .commas = true};
        // One occurrence may come in several parts; sub_line moves on until the value reports no
        // more.
        for (bool more = true; more; ++part.sub_line) {
            const LineValue value = Box_LineText(view_, line, content, part);
            if (!value.text.empty())
                Append(parts, part.sub_line ? String_Load(Text::BetweenParts) : u"", value.text);
            more = value.more;
        }
        Append(all, ToUtf16(Label(Name::Blank)), parts);
    }
    return all;
}

// "*2nd Wife of John Smith:", "*Child of John Smith:"
std::u16string OutlineTexts::RepeatedText(const OutlineRow& row) const {
    const std::vector<BoxFormat>& lines = Box_Look(view_).lines;
    // The search starts at element 1, in step with the columns, and the index found is used as the
    // line number.
    const auto name_line = std::find_if(lines.begin() + 1, lines.end(),
                                        [](const BoxFormat& line) { return line.code == IND_NAME; });
    const std::u16string name = name_line == lines.end()
                                    ? Rec_IndName(file_, row.individual, NameFull)
                                    : Outline_FieldText(row, static_cast<int>(name_line - lines.begin()));
    // Without a spouse the row introduces the children of the marriage instead of a further
    // partner.
    if (!Rec_GetSpouse(file_, row.individual, row.marriage)) {
        const bool only = Rec_GetChildCount(file_, row.marriage) == 1;
        return String_Load(Text::RepeatedMark) +
               Text_Format(String_Load(only ? Text::OneChild : Text::ChildrenOf), {Text_AsPiece(name)});
    }
    // The caption is that of the other partner: if the row's person is the husband, the wife's is
    // taken.
    const FIELDCODE spouse = Rec_GetHusband(file_, row.marriage) == row.individual ? MRG_WIFE : MRG_HUSBAND;
    std::u16string role = KinText_Ordinal(row.ordinal);
    Append(role, ToUtf16(Label(Name::Blank)),
           Field_GetCaption(&file_, spouse, Caption::Report, row.marriage));
    return String_Load(Text::RepeatedMark) + role + String_Load(Text::Of) + Text_AsPiece(name) +
           String_Load(Text::RepeatedEnd);
}
