// Whom a style names, when people get other numbers or leave the file.

#include <algorithm>

#include "storage/objects/attachment.h"
#include "storage/objects/attachment_origin.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style_store.h"

namespace {

// What was typed or arranged for one individual or marriage means nothing to another.
void DropWhatWasFor(FamilyFile& file, RecordNo style, StyleKey key) {
    const auto drop_title = [&](StyleKey title) {
        // A title that already reads as empty is left alone, which saves writing the style.
        if (!Style_GetString(file, style, title).empty()) Style_SetString(file, style, title, {});
    };
    if (key == Opt::TitleIndividual) drop_title(Opt::Title);
    if (key == Opt::TitleFamily) drop_title(Opt::FamilyTitle);
    if (key == Opt::Individual) BoxDelta_Clear(file, style);
}

// Where two become one, the moves of the one who stays count.
void MapBoxes(FamilyFile& file, RecordNo style, const IndividualMap& map) {
    const std::optional<PlacedKind> layout = BoxDelta_GetLayout(file, style);
    if (!layout) return;
    const std::vector<MovedBox> boxes = BoxDelta_LoadBoxes(file, style, *layout);
    std::vector<MovedBox> mapped;
    for (MovedBox box : boxes) {
        const RecordNo before = box.individual;
        if (before) box.individual = map(before);
        // True when the new number belongs to someone who keeps it and has a box already. If 7 is
        // merged into 3, the box of 7 is dropped when 3 has one. If 7 becomes 3 while 3 becomes 9,
        // both boxes stay, because map(3) is not 3.
        const bool stands_there = box.individual != before && map(box.individual) == box.individual &&
                                  BoxDelta_FindBox(boxes, box.individual, 0);
        // Boxes that never named an individual are kept; those whose individual maps to 0 go.
        if (!stands_there && (box.individual || !before)) mapped.push_back(box);
    }
    if (mapped != boxes) BoxDelta_StoreBoxes(file, style, *layout, std::move(mapped));
}

void MapOrigin(FamilyFile& file, RecordNo attachment, const IndividualMap& map) {
    if (!attachment || attachment >= Aux_GetCount(file) || !Attch_IsAttch(file, attachment)) return;
    const AttchOrigin before = Attch_GetOrigin(file, attachment);
    // An origin that names nobody must not get the marker below, and the marker itself is no
    // record number that could be mapped.
    if (before == AttchOrigin{} || before[0] == OriginGone) return;
    AttchOrigin now{};
    std::ranges::transform(before, now.begin(), [&](RecordNo n) { return n ? map(n) : 0; });
    // All who were named are gone. The marker keeps this apart from an origin that never named
    // anyone.
    if (now == AttchOrigin{}) now[0] = OriginGone;
    if (now != before) Attch_SetOrigin(file, attachment, now);
}

}  // namespace

// Gathers first and writes afterwards, because Style_SetValue replaces the table that the loop
// runs over. Boxes and pictures are mapped before the changed entries are stored: an Individual
// that becomes 0 clears the moved boxes.
void Style_MapPeople(FamilyFile& file, RecordNo style, const PeopleMap& map) {
    const StyleTable* table = Style_Load(file, style);
    if (!table) return;
    std::vector<StyleEntry> changed;
    std::vector<RecordNo> pictures;
    bool has_boxes = false, has_pictures = false;
    for (StyleEntry entry : table->Entries()) {
        // A value of 0 names nobody, so the maps are not asked about it.
        if (!entry.value) continue;
        has_boxes = has_boxes || entry.key == Opt::MovedBoxes;
        has_pictures = has_pictures || entry.key == Opt::PlacedPictures;
        const StyleKind kind = Style_KindOf(entry.key);
        if (kind == StyleKind::Attachment) pictures.push_back(entry.value);
        if (kind != StyleKind::Individual && kind != StyleKind::Marriage) continue;
        const RecordNo before = entry.value;
        entry.value = (kind == StyleKind::Marriage ? map.marriages : map.individuals)(before);
        if (entry.value != before) changed.push_back(entry);
    }
    if (has_boxes) MapBoxes(file, style, map.individuals);
    if (has_pictures)
        for (const PlacedPicture& picture : BoxDelta_LoadPictures(file, style))
            pictures.push_back(picture.attachment);
    for (const RecordNo picture : pictures) MapOrigin(file, picture, map.individuals);
    for (const StyleEntry& entry : changed) {
        Style_SetValue(file, style, entry.key, entry.value, entry.qualifier);
        // A map answers 0 for someone who leaves. When TitleIndividual goes from 12 to 8 the title
        // stays; when it goes from 12 to 0 the title is emptied.
        if (!entry.value) DropWhatWasFor(file, style, entry.key);
    }
}
