/*
 * Reads, writes, copies and edits an item's text together with its pictures. A picture is one
 * kRichObject character whose format holds a number, its place in the list of pictures. Loading
 * makes the text and the list agree, and copying renumbers the pictures it takes, which saving
 * relies on. Searches see a flat text instead, with one unit for each break, and PositionOf leads
 * from its offsets back to paragraphs.
 */
#include "books/text/text_item.h"

#include <algorithm>
#include <ranges>

#include "model/sources/notes.h"
#include "richtext/builder.h"
#include "richtext/rtf/rtf_reader.h"
#include "richtext/rtf/rtf_writer.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"

namespace {

RichTextDoc ReadDocument(const FamilyFile& file, const BookItem& item) {
    const RecordNo note = Book_GetItemNote(file, item);
    const FILEID id = note ? Attch_GetObj(file, note) : 0;
    if (const std::u16string stored = id ? Note_ReadText(file, id) : u""; !stored.empty())
        return Rtf_ReadStored(stored);
    // Without a note or stored text there is still one empty paragraph, which PositionOf and
    // BookText_Flat need.
    RichTextDoc empty;
    RichBuilder(empty).BeginParagraph({}, {});
    return empty;
}

FILEID MakeNote(FamilyFile& file, const BookItem& item) {
    RecordNo note = Book_GetItemNote(file, item);
    if (!note) {
        note = Attch_Create(file, 0);
        Attch_SetType(file, note, AttchNote);
        Style_SetValue(file, Book_GetItemStyle(file, item), Opt::ItemNote, note);
    }
    // A note that was already there may lack its stream as well, so this isn't part of the branch
    // above. Later saves use the same stream again.
    if (!Attch_GetObj(file, note)) Attch_SetObj(file, note, ObjStore_NewFileId(file, ObjKind::Stream));
    return Attch_GetObj(file, note);
}

RichPosition PositionOf(const RichTextDoc& doc, std::size_t offset) {
    std::size_t paragraph = 0;
    // Each break takes one unit. With "ab" and "cde", offset 2 is the end of the first paragraph
    // and 3 the start of the second; an offset past the end of the text is cut to it.
    while (paragraph + 1 < doc.paragraphs.size() && offset > doc.paragraphs[paragraph].text.size())
        offset -= doc.paragraphs[paragraph++].text.size() + 1;
    return {paragraph, std::min(offset, doc.paragraphs[paragraph].text.size())};
}

}  // namespace

BookText BookText_Load(const FamilyFile& file, const BookItem& item, bool* lost) {
    BookText text{ReadDocument(file, item), Book_ReadObjectList(file, item)};
    for (BookObjEntry& entry : text.pictures) {
        if (!entry.attachment || BookObj_IsValid(file, entry)) continue;
        // Emptied rather than removed, because the numbers in the text are places in this list and
        // would otherwise shift.
        entry = {};
        if (lost) *lost = true;
    }
    BookText_DropPictures(text.doc, [&](const RichObject& object) {
        return object.number >= std::ssize(text.pictures) || !text.pictures[object.number].attachment;
    });

    std::vector<bool> anchored(text.pictures.size());
    for (const TextPicture& picture : BookText_FindPictures(text.doc)) {
        const BookObjEntry& entry = text.pictures[picture.object.number];
        // The list's sizes win over those in the text. The numbers are valid here, as characters
        // without a usable entry were dropped above.
        BookText_SetPicture(text.doc, {picture.at, {picture.object.number, entry.width, entry.height}});
        anchored[picture.object.number] = true;
    }
    for (int number = 0; number < std::ssize(text.pictures); ++number) {
        // A picture that no character refers to gets a paragraph at the end. Otherwise the next
        // save would lose it, since copying takes only the pictures found in the text.
        if (anchored[number] || !text.pictures[number].attachment) continue;
        RichBuilder out(text.doc);
        out.BeginParagraph({}, {});
        out.AddObject({number});
    }
    return text;
}

void BookText_Save(FamilyFile& file, const BookItem& item, const BookText& text) {
    // The list being edited may hold pictures that have left the text; the copy has only those
    // still in it.
    BookText stored = BookText_Copy(text, Rich_WholeRange(text.doc));
    const std::string rtf = Rtf_Text(stored.doc);
    Note_WriteText(file, MakeNote(file, item), std::u16string(rtf.begin(), rtf.end()));
    Book_WriteObjectList(file, item, stored.pictures);
}

BookText BookText_Copy(const BookText& text, RichRange range) {
    BookText copy{Rich_Copy(text.doc, range), {}};
    for (TextPicture picture : BookText_FindPictures(copy.doc)) {
        // The sizes in the text win here, as the user may have changed them. If the range holds
        // numbers 4 and 1 in that order, they become 0 and 1, and the source stays as it was.
        BookObjEntry entry = text.pictures.at(picture.object.number);
        entry.width = picture.object.width;
        entry.height = picture.object.height;
        picture.object.number = static_cast<int>(copy.pictures.size());
        copy.pictures.push_back(entry);
        BookText_SetPicture(copy.doc, picture);
    }
    return copy;
}

std::optional<TextPicture> BookText_PictureAt(const RichTextDoc& doc, RichPosition at) {
    const RichParagraph& paragraph = doc.paragraphs[at.paragraph];
    // The end of a paragraph is a valid position without a character.
    if (at.offset >= paragraph.text.size() || paragraph.text[at.offset] != kRichObject) return std::nullopt;
    const RichObject& object = doc.char_formats[paragraph.runs[paragraph.RunAt(at.offset)].format].object;
    return object.number >= 0 ? std::optional(TextPicture{at, object}) : std::nullopt;
}

std::vector<TextPicture> BookText_FindPictures(const RichTextDoc& doc) {
    std::vector<TextPicture> pictures;
    for (std::size_t i = 0; i < doc.paragraphs.size(); ++i) {
        const std::u16string& text = doc.paragraphs[i].text;
        for (std::size_t at = text.find(kRichObject); at != text.npos; at = text.find(kRichObject, at + 1))
            if (const std::optional<TextPicture> picture = BookText_PictureAt(doc, {i, at}))
                pictures.push_back(*picture);
    }
    return pictures;
}

// The length of the text doesn't change, so positions found earlier stay valid while a loop sets
// several pictures.
void BookText_SetPicture(RichTextDoc& doc, const TextPicture& picture) {
    Rich_ChangeCharacters(doc, picture.range(), [&](CharFormat& format) { format.object = picture.object; });
}

bool BookText_DropPictures(RichTextDoc& doc, const std::function<bool(const RichObject&)>& goes) {
    const std::vector<TextPicture> pictures = BookText_FindPictures(doc);
    bool any = false;
    // From the back, so that removing a character doesn't shift the pictures still to be looked
    // at.
    for (const TextPicture& picture : pictures | std::views::reverse) {
        if (!goes(picture.object)) continue;
        Rich_ReplaceText(doc, picture.range(), {});
        any = true;
    }
    return any;
}

RichTextDoc BookText_OfPicture(const RichObject& object, const CharFormat& letters) {
    RichTextDoc doc;
    RichBuilder out(doc);
    out.BeginParagraph({}, letters);
    out.AddObject(object);
    return doc;
}

std::u16string BookText_Flat(const RichTextDoc& doc) {
    std::u16string flat;
    for (const RichParagraph& paragraph : doc.paragraphs) flat.append(paragraph.text) += u'\n';
    // Takes off the break after the last paragraph: "ab" and "c" give "ab\nc". The line breaks are
    // then exchanged one for one, so offsets still fit PositionOf.
    flat.pop_back();
    std::ranges::replace(flat, kRichLineBreak, u'\n');
    return flat;
}

RichRange BookText_RangeOf(const RichTextDoc& doc, TextSpan span) {
    return {PositionOf(doc, span.start), PositionOf(doc, span.End())};
}

void BookText_Replace(RichTextDoc& doc, std::span<const TextSpan> spans, std::u16string_view replacement) {
    // The last span goes first, as a change shifts what is behind it: with spans at 0 and 10 and a
    // replacement that is 3 units longer, the second would otherwise have moved to 13. The spans
    // must be in text order.
    for (const TextSpan& span : spans | std::views::reverse)
        Rich_ReplaceText(doc, BookText_RangeOf(doc, span), replacement);
}
