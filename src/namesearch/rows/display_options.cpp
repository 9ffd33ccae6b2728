/*
 * Translates between the raw values of a style and the choices that say what a list shows.
 * NsOptions_Load reads the switches and fetches a list of choices only if its filter is on, so
 * that an unset option means no limit. The person to show next is handed over through the report's
 * permanent style, where one function leaves him and another takes him.
 */
#include "namesearch/rows/display_options.h"

#include <algorithm>
#include <ranges>

#include "namesearch/report/report_bytes.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/namesearch.h"

std::vector<int> NsSort_Codes(std::uint32_t value) {
    std::vector<int> codes;
    // NsUsualReportSort is 6 << 6 | 3 = 387, which gives 3 and then 6. A value of 0 gives no
    // codes.
    for (; value; value >>= 6)
        if (const int code = value & 63; !std::ranges::count(codes, code)) codes.push_back(code);
    return codes;
}

NsOptions NsOptions_Load(const FamilyFile& file, RecordNo style) {
    const auto value = [&](StyleKey key) { return Style_GetValue(file, style, key); };
    NsOptions options{.show_done = value(Opt::ShowDone) != 0,
                      .show_not_done = value(Opt::ShowNotDone) != 0,
                      .journal_sort = value(Opt::JournalSort),
                      .report_sort = value(Opt::SearchSort),
                      .all_stars = value(Opt::AllStars) != 0};
    if (value(Opt::FilterCategories)) options.categories = NsOptions_GetCategories(file, style);
    // With both filters on, the one for people wins and source_ids stays unset.
    if (value(Opt::FilterIndividuals))
        options.people = value(Opt::Group);
    else if (value(Opt::FilterSources))
        options.source_ids = NsOptions_GetSourceIds(file, style);
    return options;
}

// They are written in UTF-8. Older files have them in the Western Windows page.
std::vector<std::u16string> NsOptions_GetCategories(const FamilyFile& file, RecordNo style) {
    const Bytes bytes = Style_GetBytes(file, style, Opt::Categories);
    std::vector<std::u16string> categories;
    for (std::size_t at = 0; at < bytes.size();) {
        const std::string text = Bytes_TextAt(bytes, at);
        at += text.size() + 1;
        // Text that comes back unchanged from UTF-16 is taken as UTF-8. A lone byte E9 doesn't,
        // and is read as Windows text.
        if (!text.empty())
            categories.push_back(ToUtf8(ToUtf16(text)) == text ? ToUtf16(text) : FromWindows(text));
    }
    return categories;
}

void NsOptions_SetCategories(FamilyFile& file, RecordNo style,
                             const std::vector<std::u16string>& categories) {
    Bytes bytes;
    for (const std::u16string& category : categories) Bytes_PutText(bytes, ToUtf8(category));
    Style_SetBytes(file, style, Opt::Categories, bytes);
}

std::set<int> NsOptions_GetSourceIds(const FamilyFile& file, RecordNo style) {
    const Bytes bytes = Style_GetBytes(file, style, Opt::SearchSources);
    std::set<int> ids;
    // Each id has four bytes, of which the low two count. An incomplete one at the end is ignored.
    for (std::size_t at = 0; at + 4 <= bytes.size(); at += 4) ids.insert(Load16(&bytes[at]));
    return ids;
}

void NsOptions_SetSourceIds(FamilyFile& file, RecordNo style, const std::set<int>& ids) {
    Bytes bytes;
    for (const int id : ids) Bytes_Put32(bytes, id);
    Style_SetBytes(file, style, Opt::SearchSources, bytes);
}

void NsView_SetSubject(FamilyFile& file, RecordNo individual) {
    if (individual && !file.IsReadOnly())
        Style_SetValue(file, Style_GetPermanent(file, PermKinseekerReport), Opt::SearchIndividual,
                       individual);
}

RecordNo NsView_TakeSubject(FamilyFile& file) {
    const RecordNo style = Style_GetPermanent(file, PermKinseekerReport);
    const RecordNo individual = Style_GetValue(file, style, Opt::SearchIndividual);
    // In a read-only file the person stays stored and is returned again next time.
    if (individual && !file.IsReadOnly()) Style_SetValue(file, style, Opt::SearchIndividual, 0);
    return individual;
}

std::vector<std::u16string> Ns_CaptionLines(NsGroup group) {
    // The caption texts must be numbered in the order of NsGroup.
    const std::u16string text = Text_ReplaceTokens(String_Load(Text::FirstCaption + group));
    std::vector<std::u16string> lines;
    for (const auto line : std::views::split(text, u'\n')) lines.emplace_back(line.begin(), line.end());
    return lines;
}
