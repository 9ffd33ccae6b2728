/*
 * Copies, replaces and reformats ranges of a document. Rich_Copy and Rich_Replace put new
 * paragraphs together from parts of old ones with AppendPart, which carries over text, formats and
 * marks. Rich_ReplaceText first builds a small document from plain text and then goes through
 * Rich_Replace. Formats are shared by number, so a change adds a new format and never alters one
 * in the table. Ranges must lie within the document, with the begin not behind the end.
 */
#include "richtext/editing.h"

#include <algorithm>
#include <iterator>

#include "richtext/builder.h"

namespace {

// Calls each(text, format) for the runs between the two offsets.
template <typename Each>
void ForEachRun(const RichParagraph& paragraph, std::size_t begin, std::size_t end, Each each) {
    for (std::size_t run = paragraph.RunAt(begin); begin < end; ++run) {
        const std::size_t to = std::min<std::size_t>(end, paragraph.runs[run].end);
        each(std::u16string_view(paragraph.text).substr(begin, to - begin), paragraph.runs[run].format);
        begin = to;
    }
}

// Adds a part of a paragraph to one of the same or another document. A mark goes with the character behind
// it; those at the paragraph's end go with `to_end`.
void AppendPart(RichTextDoc& doc, RichParagraph& to, const RichTextDoc& source, const RichParagraph& from,
                std::size_t begin, std::size_t end, bool to_end) {
    // A format number means something only in its own document, so a format from another one is
    // entered here first.
    const auto own = [&](std::uint32_t format) {
        return &doc == &source ? format : doc.char_formats.Add(source.char_formats[format]);
    };
    ForEachRun(from, begin, end, [&](std::u16string_view text, std::uint32_t f) { to.Append(text, own(f)); });
    for (RichMark mark : from.marks) {
        if (mark.at < begin || (mark.at >= end && !to_end)) continue;
        // Counted from the end: the first letter may have joined the text before it.
        mark.at = static_cast<std::uint32_t>(to.text.size() - (end - mark.at));
        to.marks.push_back(mark);
    }
    // Nothing was added and there is no run yet, but even an empty paragraph needs one for its
    // font. The object is taken out, as no character stands for it.
    if (!to.runs.empty()) return;
    CharFormat font = source.char_formats[from.runs[from.RunAt(begin)].format];
    font.object = {};
    to.Append({}, doc.char_formats.Add(font));
}

// The part of one paragraph that the range covers: paragraphs in the middle are covered whole, and
// both offsets apply if the range begins and ends in the same one.
std::pair<std::size_t, std::size_t> Within(const RichTextDoc& doc, RichRange range, std::size_t paragraph) {
    return {paragraph == range.begin.paragraph ? range.begin.offset : 0,
            paragraph == range.end.paragraph ? range.end.offset : doc.paragraphs[paragraph].text.size()};
}

}  // namespace

RichRange Rich_WholeRange(const RichTextDoc& doc) {
    return {{}, {doc.paragraphs.size() - 1, doc.paragraphs.back().text.size()}};
}

RichTextDoc Rich_Copy(const RichTextDoc& doc, RichRange range) {
    RichTextDoc copy;
    for (std::size_t i = range.begin.paragraph; i <= range.end.paragraph; ++i) {
        const RichParagraph& from = doc.paragraphs[i];
        const auto [begin, end] = Within(doc, range, i);
        RichParagraph& to = copy.paragraphs.emplace_back();
        to.format = copy.para_formats.Add(doc.para_formats[from.format]);
        // Marks at the very end of the range belong to the character behind it and stay out of the
        // copy.
        AppendPart(copy, to, doc, from, begin, end, i < range.end.paragraph);
    }
    return copy;
}

RichRange Rich_Replace(RichTextDoc& doc, RichRange range, const RichTextDoc& text) {
    // Both references point into doc.paragraphs and are good only until the erase below, so all
    // new paragraphs are finished before it.
    const RichParagraph& first = doc.paragraphs[range.begin.paragraph];
    const RichParagraph& last = doc.paragraphs[range.end.paragraph];
    std::vector<RichParagraph> made(std::max<std::size_t>(text.paragraphs.size(), 1));
    made[0].format = first.format;
    AppendPart(doc, made[0], doc, first, 0, range.begin.offset, false);
    // A paragraph that stays empty takes the font of the empty text.
    if (made[0].text.empty() && !text.paragraphs.empty()) made[0].runs.clear();
    for (std::size_t i = 0; i < text.paragraphs.size(); ++i) {
        const RichParagraph& from = text.paragraphs[i];
        // The first paragraph keeps the document's format and the others bring their own. That is
        // how putting a copy back restores the format of the range's last paragraph.
        if (i > 0) made[i].format = doc.para_formats.Add(text.para_formats[from.format]);
        AppendPart(doc, made[i], text, from, 0, from.text.size(), true);
    }
    // Taken before the rest of the last paragraph is added. Inserting "X" and "Y" as two
    // paragraphs into "abcd" at 2 gives "abX" and "Ycd", with the end at 1 in the second.
    const RichPosition end{range.begin.paragraph + made.size() - 1, made.back().text.size()};
    AppendPart(doc, made.back(), doc, last, range.end.offset, last.text.size(), true);

    const auto place = doc.paragraphs.erase(doc.paragraphs.begin() + range.begin.paragraph,
                                            doc.paragraphs.begin() + range.end.paragraph + 1);
    doc.paragraphs.insert(place, std::move_iterator(made.begin()), std::move_iterator(made.end()));
    return {range.begin, end};
}

CharFormat Rich_TypingFormat(const RichTextDoc& doc, RichPosition position) {
    const RichParagraph& paragraph = doc.paragraphs[position.paragraph];
    // At the start of a paragraph there is no character before, so the first one gives the format.
    const std::size_t before = position.offset > 0 ? position.offset - 1 : 0;
    CharFormat format = doc.char_formats[paragraph.runs[paragraph.RunAt(before)].format];
    format.object = {};
    return format;
}

RichRange Rich_ReplaceText(RichTextDoc& doc, RichRange range, std::u16string_view text) {
    RichPosition model = range.begin;
    // Rich_TypingFormat looks one character back. For the range 1 to 3 in "abcd" it gets offset 2
    // and so takes the format of "b".
    if (range.begin != range.end) ++model.offset;  // the first character that is replaced
    RichTextDoc typed;
    RichBuilder builder(typed);
    builder.BeginParagraph(doc.para_formats[doc.paragraphs[range.begin.paragraph].format],
                           Rich_TypingFormat(doc, model));
    // An empty text leaves one empty paragraph in `typed`, so the range is deleted, and a
    // paragraph emptied by this keeps the typing font.
    builder.Add(text);
    return Rich_Replace(doc, range, typed);
}

void Rich_ChangeCharacters(RichTextDoc& doc, RichRange range,
                           const std::function<void(CharFormat&)>& change) {
    const auto changed = [&](std::uint32_t number) {
        CharFormat format = doc.char_formats[number];
        change(format);
        return doc.char_formats.Add(format);
    };
    for (std::size_t i = range.begin.paragraph; i <= range.end.paragraph; ++i) {
        RichParagraph& paragraph = doc.paragraphs[i];
        if (paragraph.text.empty()) {
            paragraph.runs[0].format = changed(paragraph.runs[0].format);
            continue;
        }
        const auto [begin, end] = Within(doc, range, i);
        // Appending the stretches anew merges neighbours whose formats are now equal. Making 1 to
        // 3 of a plain "abcd" bold gives runs that end at 1, 3 and 4. Only the runs are taken
        // over; text and marks stay as they are.
        RichParagraph made;
        const auto keep = [&](std::u16string_view text, std::uint32_t format) { made.Append(text, format); };
        ForEachRun(paragraph, 0, begin, keep);
        ForEachRun(paragraph, begin, end,
                   [&](std::u16string_view text, std::uint32_t f) { keep(text, changed(f)); });
        ForEachRun(paragraph, end, paragraph.text.size(), keep);
        paragraph.runs = std::move(made.runs);
    }
}

void Rich_ChangeParagraphs(RichTextDoc& doc, RichRange range,
                           const std::function<void(ParaFormat&)>& change) {
    // Offsets don't count here: a paragraph that the range merely touches is changed as a whole.
    for (std::size_t i = range.begin.paragraph; i <= range.end.paragraph; ++i) {
        ParaFormat format = doc.para_formats[doc.paragraphs[i].format];
        change(format);
        doc.paragraphs[i].format = doc.para_formats.Add(format);
    }
}
