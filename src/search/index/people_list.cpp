/*
 * Turns the file's name index into the rows that the index of people shows, and finds rows among
 * them. The constructor copies the index's entries in their order, then sorts the married names
 * and merges them in by position; rows_ stays ascending, and Turned reverses just the view that
 * callers get. FindTyped bisects for a beginning, which needs ascending names, and falls back to
 * comparing words. The texts for that are kept in words_, which ReadAhead fills in portions before
 * they are needed.
 */
#include "search/index/people_list.h"

#include <algorithm>
#include <numeric>
#include <ranges>

#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/text/composing.h"
#include "platform/base/text/folding.h"
#include "platform/base/text/locale.h"
#include "storage/file/streams.h"
#include "texts/search.h"
#include "texts/shared.h"

namespace {

constexpr int KeepsOwnName = 2;  // IND_NAME_FMT
constexpr int ProgressStep = 128;
constexpr int ReadAheadStep = 1500;  // names; a few milliseconds

// Wives of marriages proper who bear their husband's name.
bool HasMarriedName(const FamilyFile& file, RecordNo individual) {
    const RecordNo marriage = Rec_GetPrefMarriage(file, individual);
    if (!marriage || Rec_GetWife(file, marriage) != individual) return false;
    const RecordNo husband = Rec_GetHusband(file, marriage);
    const int kind = Mrg_GetKind(file, marriage);
    return husband && kind != MarriageFriends && kind != MarriagePartners && kind != MarriageSingle &&
           Ind_GetNumber(file, individual, IND_NAME_FMT) != KeepsOwnName &&
           !Name_GetPart(Ind_GetName(file, husband), NameSurname).empty();
}

// std::partition_point for a place that is expected near the beginning: looks at few rows on the way there.
template <class Place, class Test>
Place FirstFrom(Place begin, Place end, Test is_before) {
    // The step doubles until a row is no longer before the place, then the last stretch is
    // bisected. For a place 5 rows on, rows 0, 2 and 6 are tested and the rest is sought among 3
    // to 5. The cost grows with the distance, not with the length of the list.
    for (std::ptrdiff_t step = 1; step <= end - begin; step *= 2) {
        if (!is_before(begin[step - 1])) return std::partition_point(begin, begin + step - 1, is_before);
        begin += step;
    }
    return std::partition_point(begin, end, is_before);
}

// " smith john ": small letters without accents, and a blank before and behind each word.
std::u16string WordsOf(std::u16string_view text) {
    std::u16string words = u" ";
    for (const char16_t c : Text_PlainLetters(text)) {
        // The characters below '0' include the blank, comma, hyphen, apostrophe and full stop, so
        // "Smith-Jones, Mary" becomes " smith jones mary ". Several in a row give one blank, and
        // text without words gives a single blank.
        const bool ends_word = c < u'0' || Char_Type(c) & CharIsBlank;
        if (!ends_word)
            words += c;
        else if (words.back() != u' ')
            words += u' ';
    }
    if (words.back() != u' ') words += u' ';
    return words;
}

// People also type names in their usual order.
std::u16string SurnameFirst(std::u16string_view typed) {
    return Name_Format(Name_SetText(std::u16string(typed)), NameSurnameFirst);
}

}  // namespace

PeopleList::PeopleList(const FamilyFile& file, IndList list) {
    // Variants are kept so that no entry is skipped, which would set row and place apart.
    IndexOptions all{.aka_entries = true};
    *this = PeopleList(file, all, list);
}

PeopleList::PeopleList(const FamilyFile& file, IndexOptions& options, IndList list)
    : file_(&file),
      list_(list),
      by_birth_(options.by_birth),
      descending_(options.descending),
      aka_in_name_(options.aka_in_name) {
    const IndOrder order = options.by_birth ? IndOrder::ByBirth : IndOrder::ByName;
    const std::uint32_t count = NameNdx_GetCount(file, list, order);
    rows_.reserve(count);
    const WaitBoxScope progress(Text::SortingPeople);
    for (std::uint32_t place = 0; place < count; ++place) {
        const IndEntry entry = NameNdx_GetAt(file, place, list, order);
        if (entry.variant && !options.aka_entries) continue;
        rows_.push_back({entry.individual, entry.variant ? PersonRow::Aka : PersonRow::Own, place});
        // Reading the index counts as the first half of the progress, AddMarriedNames as the
        // second.
        if (place % ProgressStep == 0) WaitBox(place, 2LL * count);
    }
    if (!options.married_names || options.by_birth) return;
    // AddMarriedNames changes rows_ and has_married_ at its very end, so a stop halfway leaves the
    // plain list complete.
    try {
        AddMarriedNames();
    } catch (const ProgramError& error) {
        if (error.code() != ErrorCancelled) throw;
        options.married_names = false;
    }
}

void PeopleList::AddMarriedNames() {
    // row.place changes its meaning on the way: first the wife's own row, then the row before
    // which she is inserted, at last a place in the file's index.
    struct Wife {
        PersonRow row;
        std::u16string name;
    };
    const auto compare = [this](const std::u16string& a, const std::u16string& b) {
        return DBPrefsCompareText(*file_, a, b);
    };
    // Names are read in the order of the records: there, families lie on few pages of the file.
    std::vector<std::uint32_t> by_record(rows_.size());
    std::iota(by_record.begin(), by_record.end(), 0);
    std::ranges::sort(by_record, {}, [this](std::uint32_t i) { return rows_[i].individual; });

    std::vector<std::u16string> names(rows_.size());
    std::vector<Wife> married;
    const auto total = static_cast<long long>(rows_.size());
    for (long long done = 0; const std::uint32_t i : by_record) {
        if (++done % ProgressStep == 0) WaitBox(total + done, 2 * total);
        const PersonRow& row = rows_[i];
        names[i] =
            Name_Format(Ind_GetName(*file_, row.individual, row.name == PersonRow::Aka ? IND_AKA : IND_NAME),
                        NameSurnameFirst);
        if (row.name == PersonRow::Own && HasMarriedName(*file_, row.individual))
            married.push_back({{row.individual, PersonRow::Married, i},
                               Name_Format(Name_MarriedName(*file_, row.individual), NameSurnameFirst)});
    }
    std::ranges::sort(married, [&](const Wife& a, const Wife& b) {
        const int order = compare(a.name, b.name);
        return order ? order < 0 : a.row.place < b.row.place;
    });

    // Each one's place is near the last one's.
    auto place = names.begin();
    for (Wife& wife : married) {
        // married is sorted, so no wife belongs before the last one's position and the search goes
        // on from there. The test is strict: a married name goes before rows with an equal name.
        place = FirstFrom(place, names.end(),
                          [&](const std::u16string& name) { return compare(name, wife.name) < 0; });
        wife.row.place = static_cast<std::uint32_t>(place - names.begin());
    }

    std::vector<PersonRow> merged;
    merged.reserve(rows_.size() + married.size());
    auto next = married.begin();
    // One turn more than there are rows, for the married names behind the last one.
    for (std::size_t i = 0; i <= rows_.size(); ++i) {
        for (; next != married.end() && next->row.place == i; ++next) {
            merged.push_back(next->row);
            // She takes the place of the row that follows, so places never descend: between rows
            // at 4 and 7 she gets 7, behind a last row at 7 she gets 8.
            merged.back().place = i < rows_.size() ? rows_[i].place
                                  : rows_.empty()  ? 0
                                                   : rows_.back().place + 1;
        }
        if (i < rows_.size()) merged.push_back(rows_[i]);
    }
    rows_ = std::move(merged);
    // Without a single married name FindRow can go on using the file's index.
    has_married_ = !married.empty();
}

std::u16string PeopleList::NameAt(int row) const {
    const PersonRow& person = At(row);
    return Db_ReadDamaged([&] {
        const NameValue aka = Ind_GetName(*file_, person.individual, IND_AKA);
        const NameValue name = person.name == PersonRow::Aka ? aka
                               : person.name == PersonRow::Married
                                   ? Name_MarriedName(*file_, person.individual)
                                   : Ind_GetName(*file_, person.individual);
        NameFormat format{.style = NameSurnameFirst};
        format.placeholder = true;
        if (aka_in_name_ && person.name != PersonRow::Aka) format.nickname = Name_Nickname(aka);
        return Name_Format(name, format);
    });
}

int PeopleList::FindPerson(RecordNo individual, PersonRow::Name name) const {
    for (int row = 0; row < Count(); ++row)
        if (At(row).individual == individual && At(row).name == name) return row;
    return name == PersonRow::Own ? -1 : FindPerson(individual);
}

int PeopleList::FindTyped(std::u16string_view typed) const {
    if (typed.empty() || by_birth_ || descending_) return -1;
    const int row = FindBeginning(typed);
    return row >= 0 ? row : FindWords(typed);
}

int PeopleList::FindBeginning(std::u16string_view typed) const {
    for (const std::u16string& beginning : {std::u16string(typed), SurnameFirst(typed)})
        if (const int row = FindRow(beginning); row >= 0) return row;
    return -1;
}

int PeopleList::FindWords(std::u16string_view typed) const {
    std::vector<std::u16string> sought;
    const std::u16string words = WordsOf(typed);
    // Each word keeps the blank before it but not the one behind: "jo sm" gives " jo" and " sm".
    // Both are found in " smith john ", in whatever order, but not in the middle of a word.
    for (std::size_t at = 0, end; (end = words.find(u' ', at + 1)) != words.npos; at = end)
        sought.push_back(words.substr(at, end - at));
    // all_of is true for an empty list, so text without words would match the first row.
    if (sought.empty()) return -1;
    for (int row = 0; row < Count(); ++row) {
        const std::u16string& name = WordsAt(row);
        if (std::ranges::all_of(sought,
                                [&](const std::u16string& word) { return name.find(word) != name.npos; }))
            return row;
    }
    return -1;
}

const std::u16string& PeopleList::WordsAt(int row) const {
    const auto index = static_cast<std::size_t>(row);
    // Texts are added in the order of the rows, so a caller must not skip ahead. Adding one can
    // move the others in memory: a returned reference holds until the next text is added.
    if (index == words_.size()) words_.push_back(WordsOf(NameAt(row)));
    return words_[index];
}

bool PeopleList::ReadAhead() const {
    // Goes on where the last call or FindWords stopped. With 3200 names the calls end at 1500,
    // 3000 and 3200, and the third returns false.
    const int from = static_cast<int>(words_.size()), end = std::min(from + ReadAheadStep, Count());
    for (int row = from; row < end; ++row) WordsAt(row);
    return end < Count();
}

int PeopleList::FindRow(std::u16string_view beginning) const {
    if (beginning.empty()) return -1;
    if (!has_married_) {  // else the file's index doesn't know all names
        const std::u16string_view shorter = beginning.substr(0, beginning.size() - 1);
        const std::uint32_t place = NameNdx_FindPrefix(*file_, beginning, shorter, list_);
        // Left-out variants leave gaps in the places, so the row is sought by its place: with
        // places 0, 1 and 3, place 3 is row 2.
        const auto row = std::ranges::lower_bound(rows_, place, {}, &PersonRow::place);
        return row == rows_.end() ? -1 : static_cast<int>(row - rows_.begin());
    }
    const auto compare = [&](int row) {
        // Cutting the name to the typed length makes a beginning compare as equal: "Smith, John"
        // is cut to "Smi" for "Smi". The comparison must agree with the order of the rows, or
        // bisecting goes astray.
        const std::u16string begins = NameAt(row).substr(0, beginning.size());
        return DBPrefsUsesLocaleSort(*file_) ? Locale_StringCompare(begins, beginning, IgnoreCaseAndAccents)
                                             : Text_CompareFolded(begins, beginning);
    };
    const auto rows = std::views::iota(0, Count());
    const auto first = std::ranges::partition_point(rows, [&](int row) { return compare(row) < 0; });
    return first != rows.end() && compare(*first) == 0 ? *first : -1;
}

int PeopleList::FindAnywhere(std::u16string_view text, int from, bool forward) const {
    const std::u16string sought = Text_PlainLetters(text);
    if (sought.empty()) return -1;
    const WaitBoxScope progress(Text::Searching);
    const int step = forward ? 1 : -1;
    // The row at `from` itself isn't looked at, and the search doesn't wrap: -1 forward starts at
    // row 0, Count() backward at the last row.
    for (int row = from + step, done = 0; row >= 0 && row < Count(); row += step, ++done) {
        if (Text_PlainLetters(NameAt(row)).find(sought) != std::u16string::npos) return row;
        if (done % ProgressStep == 0) WaitBox(done, Count());
    }
    return -1;
}
