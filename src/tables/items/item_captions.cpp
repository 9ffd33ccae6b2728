/*
 * Builds the texts by which chosen items are known in a list, and the samples of names and dates
 * for the option dialogs. ItemCaption_Get reads an item's field from its line in the style and
 * lets the kind of field decide: names and dates are written out as their options ask, pictures
 * and custom texts get a detail put into their caption, and the rest have a plain caption. The
 * line is joined to each option key, which keeps the options of one item apart from those of the
 * next.
 */
#include "tables/items/item_captions.h"

#include "boxes/box_formats.h"
#include "model/fields/item_format.h"
#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/tables.h"

namespace {

constexpr std::uint32_t kByCategory = 3;

std::u16string NameItem(const ItemsOwner& owner, FIELDCODE code, unsigned line) {
    const auto value = [&](StyleKey key) { return Style_GetValue(owner.file, owner.style, key | line); };
    const std::u16string name = Field_GetCaption(&owner.file, code, Caption::Name);
    // Labels keep their name options in an ItemFormat, so they are done before the single keys
    // below are read.
    if (owner.style_index == PermLabels) {
        const ItemFormat format = Style_GetItemOptions(owner.file, owner.style, Opt::NameOptions | line);
        return format.use_aka && format.aka_mode == AkaInQuotes
                   ? name + u" \"" + String_Load(Text::Aka) + u'"'
                   : name;
    }
    NameSample sample{static_cast<int>(value(Opt::NameFormat))};
    if (owner.style_index != PermList && code != IND_AKA) {
        sample.number = value(Opt::StandardNumber) || value(Opt::ReferenceNumber);
        sample.title = value(Opt::NameTitle) && Items_HasTreeNames(owner.style_index);
        if (value(Opt::UseAka) && value(Opt::AkaPlace) == 1) sample.aka = AkaUse::Within;
    }
    const std::u16string whose = code == IND_NAME  ? u""
                                 : code == IND_AKA ? String_Load(Text::AkaCaption)
                                                   : name + u": ";
    return whose + ItemCaption_Name(sample);
}

// What stands for the %s in the caption of a picture or a custom text.
std::u16string Detail(const ItemsOwner& owner, FIELDCODE code, unsigned line) {
    if (code == RPT_CUSTOMFLD) return Style_GetString(owner.file, owner.style, Opt::CustomText | line);
    const std::uint32_t choice = Style_GetValue(owner.file, owner.style, Opt::PictureChoice | line);
    if (choice == kByCategory) return Style_GetString(owner.file, owner.style, Opt::PictureCategory | line);
    // The stored choice counts from 0 and the text from 1: choice 0 is put in as 1.
    return Text_Format(String_Load(Text::PreferredOne), {choice + 1});
}

}  // namespace

// The last test takes in each style numbered from PermVerticalTree to PermTimeline, so a new style
// with a number in between would count as well.
bool Items_HasTreeNames(int style_index) {
    return style_index == PermAncestorTree || style_index == PermDescendantTree ||
           style_index == PermAllInOneTree ||
           (style_index >= PermVerticalTree && style_index <= PermTimeline);
}

std::u16string ItemCaption_Name(const NameSample& sample, std::u16string_view line_break) {
    std::u16string text = sample.number ? String_Load(Text::SampleNumber) : u"";
    NameFormat format{.style = sample.format, .title = sample.title ? String_Load(Text::SampleTitle) : u""};
    // The other name replaces the whole name, so the format has nothing to act on; number and
    // title still lead.
    if (sample.aka == AkaUse::Instead)
        return text + (sample.title ? format.title + u' ' : u"") + String_Load(Text::Aka);
    if (sample.aka == AkaUse::Within) format.nickname = u'"' + String_Load(Text::Aka) + u'"';
    // A format for two lines is a plain one raised by NameOnTwoLines. Name_Format gets the plain
    // one, and the break is put in afterwards.
    const bool two_lines = format.style > NameOnTwoLines;
    if (two_lines) format.style -= NameOnTwoLines;
    std::u16string name = Name_Format(Name_SetText(String_Load(Text::SampleName)), format);
    // The break replaces one blank: the one behind the first comma, else the last. "First M. Last"
    // becomes "First M. / Last", and "Last, First M." becomes "Last, / First M.". A name without a
    // blank stays whole.
    const std::size_t comma = name.find(u", "), blank = comma != name.npos ? comma + 1 : name.rfind(u' ');
    if (two_lines && blank != name.npos) name.replace(blank, 1, line_break);
    return text + name;
}

std::u16string ItemCaption_Date(const FamilyFile& file, FIELDCODE code, unsigned flags, bool sample) {
    constexpr unsigned any_caption = DateLineCaption | DateLineShortCaption,
                       with_place = DateLineDateAndPlace | DateLinePlaceBelow | DateLinePlace;
    if (!sample && !(flags & DateLineShortCaption))
        flags |= DateLineCaption;  // a list must tell which fact it is
    // Has to follow the step above, which would otherwise put a caption back.
    if (flags & DateLineLifeSpan && code == IND_DATE_0) flags &= ~any_caption;
    const Caption wording = flags & DateLineShortCaption ? Caption::Short
                            : sample                     ? Caption::Report
                                                         : Caption::Item;
    const auto caption = [&](FIELDCODE of, bool colon) {
        return flags & any_caption
                   ? Field_GetCaption(&file, of, wording, 0, {.colon = colon && wording != Caption::Short}) +
                         u' '
                   : u"";
    };
    const bool place_word = flags & DateLinePlaceCaption;
    // When only a place is shown and its own word leads it, the caption runs on into that word and
    // gets no colon.
    std::u16string text = caption(code, !(flags & DateLinePlace && place_word));
    const std::u16string date =
        sample ? DateToString(&file, DateSet(1876, 4, 23, DatePlain)) : String_Load(Text::SampleDate);
    if (flags & DateLineDate) {
        text += date;
    } else if (flags & with_place) {
        // In a box the place below begins a new line; a list has a single line for the item and
        // marks the break with a slash.
        if (!(flags & DateLinePlace))
            text += date + (!(flags & DateLinePlaceBelow) ? u" " : sample ? u"\n" : u" / ");
        text += place_word ? Field_GetLabel(&file, IND_LINE_0) + u' ' + String_Load(Text::SamplePlace)
                           : String_Load(Text::CommentOrPlace);
    } else if (flags & DateLineLifeSpan) {
        // Returns before the sources, which the date dialog doesn't offer with a range either.
        return text + String_Load(Text::SampleRange);
    }
    if (flags & DateLineSources)
        text += sample ? u'\n' + caption(IND_SOURCE_0, true) + String_Load(Text::SampleSource)
                       : String_Load(Text::WithSources);
    return text;
}

std::u16string ItemCaption_Get(const ItemsOwner& owner, unsigned line) {
    const auto code = static_cast<FIELDCODE>(Style_GetValue(owner.file, owner.style, Opt::Field | line));
    const FieldType type = Field_GetType(code);
    // Names come before the test for reports and scrapbooks, because they show their format there
    // too and not just a heading.
    if (type == FieldType::Name) return NameItem(owner, code, line);
    if (owner.style_index == PermList || owner.style_index == PermScrapbook)
        return Field_GetCaption(&owner.file, code, Caption::Heading);
    if (type == FieldType::Date)
        return ItemCaption_Date(owner.file, code,
                                Style_GetValue(owner.file, owner.style, Opt::DateFlags | line), false);
    const std::u16string caption = Field_GetCaption(&owner.file, code, Caption::Item);
    if (code == RPT_CUSTOMFLD || code == IND_PHOTO_OBJ || code == MRG_PHOTO_OBJ)
        return Text_Format(caption, {Detail(owner, code, line)});
    // FGS_FGS_PAGE itself lies outside the range and keeps its plain caption.
    return code > FGS_FGS_PAGE && code <= FGS_NOTES_MRG ? String_Load(Text::AdditionalPage) + caption
                                                        : caption;
}
