/*
 * Turns one line of a box into text, one sub-line at a time and in a form as short as asked for.
 * Box_LineText sets up a LineWriter for a single call, which picks a method by the field's code or
 * type and fetches the values from the family file. A caller goes on to the next sub-line while
 * `more` is set, and can raise the level until `last_form` says that nothing gets shorter.
 * Suppressed marriage facts and the printed number are dealt with last, on the finished text.
 */
#include "boxes/line_values.h"

#include <algorithm>
#include <optional>

#include "model/fields/report_text.h"
#include "model/kin/family_links.h"
#include "model/names/item_text.h"
#include "model/names/name_format.h"
#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "texts/labels.h"
#include "texts/shared.h"

namespace {

// With a blank between them when there are both.
std::u16string Spaced(std::u16string first, std::u16string_view second) {
    // When one part is empty the other comes back alone, so calls can be nested without stray
    // blanks.
    if (first.empty() || second.empty()) return first.append(second);
    return Text_AsPiece(std::move(first)) + ToUtf16(Label(Name::Blank)) +
           Text_AsPiece(std::u16string(second));
}

// Where there is no room for all of a place, the town says most.
constexpr PlaceForm kPlaceForms[] = {PlaceFull, PlaceAbbreviated, PlaceTownAndState, PlaceTown};
constexpr int kLastPlaceForm = std::size(kPlaceForms) - 1;
// Levels past the end of the table stay at the town: level 7 gives the same as level 3.
PlaceForm PlaceFormOf(int level) { return kPlaceForms[std::min(level, kLastPlaceForm)]; }

// What stands on each line of a name with NameOnTwoLines.
struct TwoLineStyle {
    int style, first, second;
    bool surname_first = false;
};
constexpr TwoLineStyle kTwoLineStyles[] = {{NameFull, NameGivenNames, NameLastAndSuffix},
                                           {NameMiddleInitial, NameGivenAndInitial, NameLastAndSuffix},
                                           {NameFirstAndLast, NameGivenOnly, NameLastAndSuffix},
                                           {NameInitials, NameGivenInitials, NameLastAndSuffix},
                                           {NameFirstInitial, NameGivenInitial, NameLastAndSuffix},
                                           {NameSurnameFirst, NameLastOnly, NameAllButSurname, true}};

// A style is a sum: a plain style, plus NameOnTwoLines, plus perhaps NameInCapitals. Without a
// match in the table the name stays on one line. The loop works on copies, so the change below
// doesn't touch the table.
std::optional<TwoLineStyle> TwoLinesOf(int style) {
    for (TwoLineStyle lines : kTwoLineStyles) {
        if (style == NameOnTwoLines + lines.style) return lines;
        // Capitals go only to the line with the surname, which is the first for NameSurnameFirst
        // and the second for the other styles.
        if (style != NameOnTwoLines + lines.style + NameInCapitals) continue;
        (lines.surname_first ? lines.first : lines.second) += NameInCapitals;
        return lines;
    }
    return {};
}

// One sub-line of one box.
class LineWriter {
  public:
    // Keeps references to the caller's view, content and part, so it mustn't outlive the call. A
    // suppressed family enters the row as marriage 0, and so the values read through the row know
    // no couple.
    LineWriter(const ViewState& view, int line, const BoxContent& content, const LinePart& part)
        : view_(view),
          file_(*view.owner->file),
          format_(Box_GetFormat(view, line)),
          code_(format_.code),
          content_(content),
          part_(part),
          row_{content.individual, content.family_suppressed ? 0 : content.marriage} {}

    LineValue Write() const {
        // These codes are settled before the field type is looked at.
        switch (code_) {
            case RPT_BLANKROW: return {ToUtf16(Label(Name::Blank))};
            case RPT_CUSTOMFLD: return {format_.custom_text};
            case RPT_STANDARDNUM: return {NumberLine()};
        }
        switch (Field_GetType(code_)) {
            case FieldType::Date: return Date();
            case FieldType::Parentage: return {Parents()};
            case FieldType::Text: return Text();
            case FieldType::Name: return format_.name.item && code_ != IND_AKA ? NameItem() : Name();
            // Other fields have two forms: level 0 is the full one, and every further level is the
            // same shortened one.
            default: return {Captioned(code_, {.shortened = part_.level > 0}), false, part_.level > 0};
        }
    }

  private:
    // ---- values and captions ----

    Caption CaptionForm() const {
        // Numbered occurrences get a caption even where the format has none, because the number is
        // part of it.
        if (!format_.caption && !part_.numbered) return Caption::None;
        return format_.short_caption ? Caption::Short : Caption::Report;
    }
    std::u16string CaptionOf(FIELDCODE code, bool colon = true) const {
        if (CaptionForm() == Caption::None) return {};
        // Occurrences count from 0 but are shown from 1; a 0 here stands for no number.
        return Field_GetCaption(&file_, code, CaptionForm(), row_.marriage,
                                {part_.numbered ? part_.occurrence + 1 : 0, colon && !format_.short_caption});
    }
    // An empty value leaves its caption standing alone, unless the format omits empty lines.
    std::u16string WithCaption(FIELDCODE code, std::u16string_view value) const {
        return value.empty() && format_.omit_empty ? std::u16string() : Spaced(CaptionOf(code), value);
    }
    // Adds what is the same for all values of this sub-line, so that callers give only the form of
    // name, date or place.
    FieldFormat Completed(FieldFormat form) const {
        form.occurrence = part_.occurrence;
        form.join = part_.commas ? Join::Commas : Join::Lines;
        return form;
    }
    std::u16string Value(FIELDCODE code, const FieldFormat& form = {}) const {
        return Field_FormatAll(file_, row_, code, Completed(form));
    }
    // Each of several values has its own caption.
    std::u16string Captioned(FIELDCODE code, const FieldFormat& form = {}) const {
        return Field_FormatAll(file_, row_, code, Completed(form),
                               {.caption = CaptionForm(),
                                .of_empty = format_.omit_empty ? Caption::None : CaptionForm(),
                                .colon = !format_.short_caption,
                                .numbered = part_.numbered});
    }
    LineValue Sources() const { return {Captioned(Field_FactPart(code_, FactCitations))}; }

    // ---- dates and places ----

    bool Wants(unsigned flags) const { return format_.date_flags & flags; }

    LineValue DateAlone(int level) const {
        const int form = DateNewFormat(Box_Look(view_).date_format, level);
        // The last form is reached when one more step leaves the date format unchanged.
        return {Value(code_, {.date_format = form}), false, DateNewFormat(form, 1) == form};
    }
    bool HasPlace() const {
        const FIELDCODE code = Field_FactPart(code_, FactText);
        // Getting the same code back means that this field has no place of its own.
        return code != code_ && !Value(code).empty();
    }
    LineValue PlaceAlone(int level) const {
        const FIELDCODE code = Field_FactPart(code_, FactText);
        if (code == code_) return {};
        std::u16string place = Value(code, {.place = PlaceFormOf(level)});
        // Trimming comes before the caption, so the function sees the bare place. It may leave
        // nothing, although HasPlace() is still true.
        if (part_.trim_place && !place.empty()) place = part_.trim_place(place);
        const bool last = place.empty() || level >= kLastPlaceForm;
        if (!place.empty() && Wants(DateLinePlaceCaption))
            place = Spaced(Field_GetCaption(&file_, code, Caption::Report, row_.marriage), place);
        return {std::move(place), false, last};
    }
    // "Born in Salem", or "Born: Salem"; "Born" when a heading says where.
    LineValue CaptionAndPlace() const {
        LineValue place = PlaceAlone(part_.level);
        if (!place.text.empty())
            place.text = Spaced(CaptionOf(code_, !Wants(DateLinePlaceCaption)), place.text);
        else
            place.text = HasPlace() ? CaptionOf(code_, false) : WithCaption(code_, {});
        return place;
    }
    // Place and date get shorter by turns.
    LineValue DateAndPlace() const {
        // The place goes first: level 1 has date 0 and place 1, level 2 has 1 and 1, level 3 has 1
        // and 2. This is the last form only when both parts are at theirs.
        const LineValue date = DateAlone(part_.level / 2);
        if (date.text.empty()) return CaptionAndPlace();
        const LineValue place = PlaceAlone((part_.level + 1) / 2);
        return {Spaced(WithCaption(code_, date.text), place.text), false, date.last_form && place.last_form};
    }
    // Either code of a pair gives the same span, from birth to death or from the first marriage
    // date to the last. One missing year leaves the dash beside the other; with both missing the
    // text is empty.
    std::u16string LifeSpan() const {
        const bool life = code_ == IND_DATE_0 || code_ == IND_DATE_1;
        const FieldFormat years{.date_format = DateYearFormat(Box_Look(view_).date_format)};
        const std::u16string first = Field_FormatAll(file_, row_, life ? IND_DATE_0 : MRG_DATE_0, years),
                             last = Field_FormatAll(file_, row_, life ? IND_DATE_1 : MRG_DATE_1, years);
        if (first.empty() && last.empty()) return {};
        const std::u16string span = Spaced(Spaced(first, ToUtf16(Label(Name::DashLabel))), last);
        // "b. 1850 - 1920" would be a birth between these years. The options offer no such label either.
        return life || first.empty() ? span : WithCaption(code_, span);
    }
    // A part that isn't wanted counts as empty, so this is true only when none of the wanted parts
    // has a value.
    bool FactIsEmpty() const {
        return (!Wants(DateLineDate | DateLineDateAndPlace | DateLinePlaceBelow) || Value(code_).empty()) &&
               (!Wants(DateLineDateAndPlace | DateLinePlaceBelow | DateLinePlace) || !HasPlace()) &&
               (!Wants(DateLineSources) || Value(Field_FactPart(code_, FactCitations)).empty());
    }
    LineValue Date() const {
        const bool span = Wants(DateLineLifeSpan), two_lines = !span && Wants(DateLinePlaceBelow);
        const int value_lines = two_lines ? 2 : 1;
        if (part_.sub_line >= value_lines) return Sources();
        const bool more = part_.sub_line + 1 < value_lines || Wants(DateLineSources);
        // Returning with `more` unset here also drops the sub-lines for place and sources. A life
        // span is exempt, as its years come from two facts and FactIsEmpty() looks at one.
        if (more && part_.sub_line == 0 && format_.omit_empty && !span && FactIsEmpty()) return {};

        LineValue value;
        if (span) {
            value.text = LifeSpan();
        } else if (part_.sub_line == 1) {
            value = PlaceAlone(part_.level);
        } else if (!two_lines && Wants(DateLineDateAndPlace)) {
            value = DateAndPlace();
        } else if (!two_lines && Wants(DateLinePlace)) {
            value = CaptionAndPlace();
        } else {
            value = DateAlone(part_.level);
            // The place below needs to be told whose it is.
            const bool place_follows = two_lines && value.text.empty() && HasPlace();
            // Without a date the caption stands alone above the place, even if empty lines are
            // omitted. It has a colon only if some of the place is left after trimming.
            value.text = place_follows ? CaptionOf(code_, !PlaceAlone(0).text.empty())
                                       : WithCaption(code_, value.text);
        }
        value.more = more;
        return value;
    }

    // ---- names ----

    // In a chart whose root has the line's first number: each parent doubles it, and a mother adds one.
    std::u16string AncestorNumber() const {
        // Halving the number down to 1 gives the way to the root, and a remainder of 1 marks a
        // mother. 13 gives 6, 3 and 1 with the remainders 1, 0, 1. Going back up from a first
        // number of 2 makes 5, 10 and 21. The digits are divided one by one, as on paper, so the
        // number may be longer than an int holds.
        if (!content_.ancestor_number) return {};
        std::vector<bool> mothers;  // from the box down to the root
        for (std::string digits = content_.ancestor_number->digits; digits > "1" || digits.size() > 1;) {
            int rest = 0;
            for (char& digit : digits) {
                rest = rest * 10 + digit - '0';
                digit = static_cast<char>('0' + rest / 2);
                rest %= 2;
            }
            mothers.push_back(rest);
            // Halving takes off one digit at most, so one erase is enough. A single digit above 1
            // never becomes 0, so the string can't run empty.
            if (digits.front() == '0') digits.erase(0, 1);
        }
        BigNum number = BigNum_FromUInt(format_.first_number);
        for (auto mother = mothers.rbegin(); mother != mothers.rend(); ++mother)
            number = *mother ? BigNum_Increment(BigNum_Double(number)) : BigNum_Double(number);
        return BigNum_ToText(number);
    }
    // Without a number there is no caption either, whatever the format says about empty lines.
    std::u16string NumberLine() const {
        const std::u16string number = AncestorNumber();
        return number.empty() ? number : Spaced(CaptionOf(code_), number);
    }

    // Of whom the line names: the box's own person or a relative.
    std::u16string NameIn(const NameOptions& options) const {
        const FieldFormat form = Completed({.name = options});
        if (code_ == IND_SPOUSE) {
            // The spouse is named only in the box of the view's primary person, and only when that
            // box has a marriage.
            const bool shown =
                row_.individual && row_.individual == view_.primary_individual && row_.marriage;
            const RecordNo spouse = shown ? Rec_GetSpouse(file_, row_.individual, row_.marriage) : 0;
            return spouse ? Rec_CoupleName(file_, row_.marriage, spouse, options) : std::u16string();
        }
        // Parents hang on the person and not on the marriage, so marriage 0 in the row wouldn't
        // hide them.
        if (content_.family_suppressed && (code_ == IND_FATHER || code_ == IND_MOTHER)) return {};
        return Field_FormatAll(file_, row_, code_, form);
    }
    std::u16string NamePrefix() const {
        const NameLineFormat& name = format_.name;
        return Spaced(name.ancestor_number ? AncestorNumber() : std::u16string(),
                      name.reference_number ? Field_FormatAll(file_, row_, IND_REF_NUM) : std::u16string());
    }
    LineValue Name() const {
        const NameLineFormat& name = format_.name;
        const std::optional<TwoLineStyle> split = TwoLinesOf(name.style);
        const bool two_lines = split.has_value(), first = part_.sub_line == 0;
        const int name_lines = two_lines ? 2 : 1;
        // The sub-line after the name, the second or third, is for its sources.
        if (part_.sub_line >= name_lines) return {Captioned(IND_NAME_SOURCE)};

        // Titles and nicknames stand with the given names.
        const bool given_names = !two_lines || first != split->surname_first;
        NameOptions options{.married = name.married, .title = name.title && given_names};
        // A name that replaces the usual one has to do so on both lines; one set within the name
        // belongs to the given names only.
        if (name.aka && !name.aka_within) options.aka = AkaUse::Instead;
        if (name.aka && name.aka_within && given_names) options.aka = AkaUse::Within;
        LineValue value{.more = part_.sub_line + 1 < name_lines || format_.sources};
        const int style = !two_lines ? name.style : first ? split->first : split->second;
        options.style = Name_StepStyle(style, part_.level, false, &value.last_form);
        value.text = NameIn(options);

        const bool own_name = code_ == IND_NAME || code_ == IND_AKA;
        // Asks for the full name, because one half of a split name can be empty though the person
        // has a name.
        if (first && content_.unknown_name && own_name && NameIn({NameFull}).empty())
            value.text = String_Load(Text::NoName);
        // A name on two lines gets no caption; the numbers before it stand on its first line only.
        if (!two_lines) value.text = WithCaption(code_, value.text);
        if (first) value.text = Spaced(NamePrefix(), value.text);
        return value;
    }
    // The level is ignored: an item has one form, so `last_form` keeps its default of true.
    LineValue NameItem() const {
        if (part_.sub_line > 0) return {Captioned(IND_NAME_SOURCE)};
        if (!row_.individual) return {.more = format_.sources};
        const GroupNo group = Style_GetValue(file_, view_.style, Opt::Group);
        // A label kind of 0 means that the box isn't a label with its own way of writing names,
        // and the individual's name is used.
        return {ItemText_Name(file_, row_.individual, row_.marriage, group, *format_.name.item,
                              content_.label_kind ? content_.label_kind : NameOfIndividual, true,
                              part_.occurrence),
                format_.sources};
    }

    // ---- the rest ----

    LineValue Text() const {
        const bool cited = format_.sources && (code_ == IND_DEATH_CAUSE || code_ == IND_MEDICAL);
        if (part_.sub_line > 0) return cited ? Sources() : LineValue{Value(IND_STREET_2)};
        const bool place =
            code_ == IND_STATE || code_ == IND_COUNTRY || code_ == IND_CITYSTZIP || code_ == IND_ZIPCITY;
        // An address keeps its postal code.
        const int form = std::min<int>(part_.level, PlaceShortest);
        // Only the address codes above get shorter with the level; other texts are at their last
        // form at once.
        return {Captioned(code_, {.place = static_cast<PlaceForm>(form)}), cited || code_ == IND_STREET_1,
                !place || form == PlaceShortest};
    }
    std::u16string Parents() const {
        return WithCaption(code_, row_.individual ? Rec_ParentagesText(file_, row_.individual) : u"");
    }

    const ViewState& view_;
    const FamilyFile& file_;
    const BoxFormat& format_;
    const FIELDCODE code_;
    const BoxContent& content_;
    const LinePart& part_;
    const FieldRow row_;
};

}  // namespace

LineValue Box_LineText(const ViewState& view, int line, const BoxContent& content, const LinePart& part) {
    LineValue value = LineWriter(view, line, content, part).Write();
    // Blanks what marriage 0 doesn't, such as a caption standing without a value. `more` is kept,
    // so the caller still goes through the same sub-lines.
    if (content.family_suppressed && Field_GetClass(Box_GetFormat(view, line).code) == FieldClass::Marriage)
        value = {.more = value.more};
    // The number appears once per box: on the look's number line, at its first sub-line and first
    // occurrence. A printed number of 0 means none.
    if (content.printed_number && line == Box_Look(view).number_line && part.sub_line == 0 &&
        part.occurrence == 0)
        value.text = Text_Format(ToUtf16(Label(Name::PrintedNumberLabel)), {content.printed_number}) +
                     Text_AsPiece(std::move(value.text));
    return value;
}
