/*
 * Looks up sources by number or id, names them and their discs, and merges a newer list into a
 * report. Source numbers count from 1, with 0 for none, while the vector counts from 0. Merge may
 * reorder the sources, so whoever keeps numbers has to translate them by its answer.
 */
#include "namesearch/sources/source_list.h"

#include <algorithm>
#include <numeric>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/namesearch.h"

int NsLayout::KindOf(std::uint32_t code) {
    constexpr int kinds[] = {0, 1,  2, 3, 2, 3, 2, 3, 4, 2, 3, 7, 7, 7, 7,
                             7, 10, 8, 8, 8, 8, 9, 9, 9, 9, 9, 0, 0, 3};
    return code < std::size(kinds) ? kinds[code] : NoKind;
}

// Goes by way of the kind: code 21 is of kind 9, which is 8 wide, and an unknown code has width 0.
// Kinds from 4 up have no name but need their place in this table.
int NsLayout::WidthOf(std::uint32_t code) {
    constexpr int widths[] = {0, 2, 4, 2, 1, 2, 4, 2, 4, 8, 4};
    return widths[KindOf(code)];
}

bool NsSource::HasItem(NsLayout::Kind kind) const {
    if (layout.codes[0] == 0)
        return Has(kind == NsLayout::DateItem    ? SourceHasDate
                   : kind == NsLayout::PlaceItem ? SourceHasPlace
                                                 : SourceExtended);
    // The first code without a kind ends the search, be it the closing 0 or an unknown one.
    for (const std::uint32_t code : layout.codes) {
        if (NsLayout::KindOf(code) == NsLayout::NoKind) break;
        if (NsLayout::KindOf(code) == kind) return true;
    }
    return false;
}

const NsSource& NsReport::Source(int number) const {
    static const NsSource blank;
    return number >= 1 && number <= SourceCount() ? sources[number - 1] : blank;
}

int NsReport::FindSource(int id) const {
    const auto found = std::ranges::find(sources, id, &NsSource::id);
    return found == sources.end() ? 0 : static_cast<int>(found - sources.begin()) + 1;
}

std::u16string NsReport::SourceName(int number) const {
    return Source(number).IsOnline() ? String_Load(Text::OnlineService)
                                     : FromWindows(Source(number).names[0]);
}

std::u16string NsReport::DiscLabel(int disc) const {
    if (disc < 1 || disc > std::ssize(disc_letters)) return FromWindows(index_title);
    // A disc reaches to the letter before the next one's first: with "AGM", disc 1 is A to F and
    // disc 3 is M to Z.
    const char last = disc < std::ssize(disc_letters) ? static_cast<char>(disc_letters[disc] - 1) : 'Z';
    return Text_Format(String_Load(Text::Label), {FromWindows(disc_letters.substr(disc - 1, 1)),
                                                  FromWindows({&last, 1}), FromWindows(index_title)});
}

void NsReport::NoteVersion() {
    if (!std::ranges::count(versions, version)) versions.push_back(version);
}

std::uint32_t NsReport::MaxVersion() const { return versions.empty() ? 0 : std::ranges::max(versions); }

std::vector<int> NsReport::Merge(const NsReport& list, const std::function<bool(int)>& has_hits) {
    constexpr std::uint16_t reading_flags = SourceExtended | SourceHasDate | SourceHasPlace;
    // A copy, so that the limit can raise its error while the report is untouched. `sources` keeps
    // its old size meanwhile, which tells old numbers from added ones.
    std::vector<NsSource> merged = sources;
    for (NsSource source : list.sources) {
        if (!source.IsSearchable() || !source.code_char) continue;
        const auto known = std::ranges::find(merged, source.id, &NsSource::id);
        if (known == merged.end()) {
            merged.push_back(std::move(source));
            Ns_Require(merged.size() <= NsMostSources);
            continue;
        }
        // Known flags 33 and new flags 9 give 1 | 32 = 33: extended is kept, and the new date flag
        // isn't taken over.
        if (const int number = static_cast<int>(known - merged.begin()) + 1;
            number <= SourceCount() && has_hits(number))
            source.flags = (source.flags & ~reading_flags) | (known->flags & reading_flags);
        *known = std::move(source);
    }

    // Sources with hits stay in their order, and so do the hits of each person.
    std::vector<int> order(merged.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_partition(order, [&](int i) { return merged[i].IsExtended(); });
    // Slot 0 stays 0, for no source. A plain source 1 and an extended source 2 change places,
    // which answers {0, 2, 1}; added sources get no slot.
    std::vector<int> old_to_new(sources.size() + 1);
    sources.clear();
    for (const int i : order) {
        sources.push_back(std::move(merged[i]));
        if (i + 1 < std::ssize(old_to_new)) old_to_new[i + 1] = SourceCount();
    }

    version = list.version;
    first_disc_number = list.first_disc_number;
    disc_count = list.disc_count;
    disc_letters = list.disc_letters;
    index_title = list.index_title;
    size_figure = list.size_figure;
    return old_to_new;
}
