// Which picture a line of a box shows, and what stands below it.

#include "boxes/line_values.h"
#include "model/fields/report_text.h"
#include "model/people/attachment_list.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/styles/view_type.h"
#include "texts/shared.h"

namespace {

// An object type of this value in the format lets attachments of every type pass.
constexpr int kAnyType = 1;
// Choices from here on search the list; smaller ones name a fixed position.
constexpr int kByCategory = 3;
// Places of preferred pictures in a list of attachments.
constexpr int kForGroupSheets = 2, kForLabels = 3, kFirstForTrees = 4;

// Takes the first match in list order, beginning behind the fixed positions, and 0 when there is
// none. Positions without an attachment are skipped.
RecordNo FirstOfCategory(const FamilyFile& file, RecordRef owner, const PictureFormat& format) {
    // This lifts only the test of the category; the object type still has to match.
    const bool any = format.category.empty() || format.category == String_Load(Text::AllCategories);
    for (int position = AttchFixedPositions + 1, count = Rec_GetAttchCount(file, owner); position <= count;
         ++position) {
        const RecordNo attachment = Rec_GetAttch(file, owner, position);
        if (!attachment) continue;
        if (format.object_type != kAnyType && Attch_GetObjType(file, attachment) != format.object_type)
            continue;
        if (any || Locale_StringCompare(Attch_GetText(file, attachment, ATTCH_CATEGORY), format.category,
                                        IgnoreCase) == 0)
            return attachment;
    }
    return 0;
}

// Choice 0 depends on the view: position 2 for group sheets, 3 for labels, 4 for the others.
// Choices 1 and 2 give positions 5 and 6 in every view.
RecordNo Chosen(const ViewState& view, RecordRef owner, const PictureFormat& format) {
    const FamilyFile& file = *view.owner->file;
    if (!owner.number) return 0;
    if (format.choice >= kByCategory) return FirstOfCategory(file, owner, format);
    if (format.choice == 0 && view.type == GroupSheet) return Rec_GetAttch(file, owner, kForGroupSheets);
    if (format.choice == 0 && view.type == LabelsView) return Rec_GetAttch(file, owner, kForLabels);
    return Rec_GetAttch(file, owner, kFirstForTrees + format.choice);
}

}  // namespace

RecordNo Box_GetPicture(const ViewState& view, int line, const BoxContent& content) {
    return Box_GetPicture(view, line, content, Box_GetFormat(view, line).code);
}

RecordNo Box_GetPicture(const ViewState& view, int line, const BoxContent& content, FIELDCODE code) {
    const PictureFormat& format = Box_GetFormat(view, line).picture;
    const RecordRef owner = code == MRG_PHOTO_OBJ ? MrgRef(content.family_suppressed ? 0 : content.marriage)
                                                  : IndRef(content.individual);
    const RecordNo chosen = Chosen(view, owner, format);
    return chosen ? chosen : format.stand_in;
}

MissingPicture Box_MissingPicture(const PictureFormat& format) {
    constexpr int nothing = 0, frame = 1;
    // Values above 1 all mean the symbol.
    return format.when_missing == nothing ? MissingPicture::Nothing
           : format.when_missing == frame ? MissingPicture::Frame
                                          : MissingPicture::Symbol;
}

// The number of texts depends on the format alone. Without an attachment they are empty but still
// there: a format with caption and date gives two empty strings.
std::vector<std::u16string> Box_PictureTexts(const ViewState& view, int line, RecordNo attachment) {
    const PictureFormat& format = Box_GetFormat(view, line).picture;
    const auto text = [&](FIELDCODE code) {
        return attachment ? Field_FormatAll(*view.owner->file, {.attachment = attachment}, code)
                          : std::u16string();
    };
    std::vector<std::u16string> texts;
    if (format.caption) texts.push_back(text(ATTCH_CAPTION));
    if (format.date) texts.push_back(text(ATTCH_DATE_ORIGIN));
    return texts;
}
