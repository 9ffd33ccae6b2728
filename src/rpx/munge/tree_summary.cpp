/*
 * Builds the info record of one tree, title included, from a pass over its individuals and
 * marriages. The constructor takes sequence, submitter and date from the submission; AddIndividual
 * and AddMarriage then feed the counters, tallies and sets, with AddRecord doing the work they
 * share. Finish comes last and adds the rankings and the title to a copy of what was gathered. The
 * file and the place coder are held by reference, so they must outlive this object.
 */
#include "rpx/munge/tree_summary.h"

#include "model/facts/facts.h"
#include "model/names/name_format.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/strip_living.h"
#include "rpx/base/family_files.h"
#include "search/index_codes.h"
#include "storage/records/ind_record.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

constexpr std::size_t TitleSurnames = 3, TitleLocalities = 2;

// Gives fewer than count values when there are fewer. From a std::set these are the smallest, from
// a list the leading ones.
template <class Values>
auto First(const Values& values, std::size_t count) {
    return std::vector(values.begin(),
                       std::next(values.begin(), static_cast<long>(std::min(count, values.size()))));
}

}  // namespace

RpxTreeSummary::RpxTreeSummary(const FamilyFile& file, const RpxSubmitData& submitter, RpxPlaceCoder& places,
                               bool require_date)
    : file_(file), places_(places) {
    info_.sequence = submitter.sequence;
    if (!submitter.last.empty()) {
        const std::string name =
            Rpx_Join({submitter.first, submitter.middle, submitter.last}, Label(Name::Blank));
        info_.submitter = ToUtf8(Name_Format(Name_SetText(Name_CollapseBlanks(ToUtf16(name))), NameLastOnly));
    }
    // The submission date wins; the date of receipt is parsed only while the date is still empty.
    // A text that can't be parsed leaves it empty.
    for (const std::string& date : {submitter.submitted, submitter.received})
        if (info_.date == DateEmpty) info_.date = RpxSubmitData_ParseDate(date).value_or(DateEmpty);
    if (require_date && info_.date == DateEmpty) Rpx_RaiseError(RPX_TREE_DATA_BAD);
}

void RpxTreeSummary::AddIndividual(RecordNo individual, bool is_private) {
    const NameValue name = Ind_GetName(file_, individual);
    if (const std::u16string surname(Name_GetPart(name, NameSurname)); TreeInfo_IsRealSurname(surname))
        surnames_.Add(surname);
    if (!is_private) AddRecord(IndRef(individual));
}

void RpxTreeSummary::AddMarriage(RecordNo marriage) {
    if (Mrg_GetKind(file_, marriage) != MarriagePrivate) AddRecord(MrgRef(marriage));
}

void RpxTreeSummary::AddRecord(RecordRef record) {
    const FIELDCODE first = record.marriage ? MRG_DATE_0 : IND_DATE_0;
    // The loop relies on the second fact having the code right after the first, MRG_DATE_1 for a
    // marriage.
    for (const FIELDCODE fact : {first, first + 1}) {
        // When a marriage ended doesn't count, but where does.
        if (const DateValue date = Fact_GetDate(file_, record, fact, 0); fact != MRG_DATE_1) {
            // Year 0 is left out. A date from 1850 to 1860 puts 1850 among the first years and
            // offers 1860 as the last one; a last year beyond the current one is ignored.
            if (const int year = DateGetYear(DateGetFirstYear(date))) years_.insert(year);
            if (const int year = DateGetYear(DateGetLastYear(date)); year <= this_year_)
                info_.last_year = std::max(info_.last_year, year);
        }
        const int code = places_.Code(record, Field_FactPart(fact, FactText), Rpx_PersonOf(file_, record),
                                      RpxCdFile::TreeList);
        if (code == kNdxNoLocality || code == kNdxOtherLocality) continue;
        localities_.Add(code);
        if (NdxCode_IsForeign(code)) foreign_.insert(code);
    }
    info_.with_data +=
        record.marriage ? Mrg_HasData(file_, record.number) : Ind_HasData(file_, record.number);
    info_.with_notes += Rec_HasNote(file_, record);
    info_.scrapbook_items += Rec_GetScrapbookCount(file_, record);
}

RpxTreeInfo RpxTreeSummary::Finish() const {
    RpxTreeInfo info = info_;
    info.individuals = static_cast<std::int32_t>(Ind_GetCount(file_));
    for (const std::u16string& surname : surnames_.Top()) info.surnames.push_back(ToUtf8(surname));
    info.localities = localities_.Top();
    info.foreign = First(foreign_, RpxForeignCodes);
    info.first_years = First(years_, RpxFirstYears);
    // Must stay last: the title reads the surnames, localities and years filled in above.
    info.title = TreeInfo_MakeTitle(info);
    return info;
}

// Blanks and the placeholder's first character are skipped; anything else must be a letter or a
// joining mark. So "O'Brien" passes, "-Smith" fails at its first character, and an empty name
// fails for want of content.
bool TreeInfo_IsRealSurname(std::u16string_view surname) {
    static const std::u16string blanks =
                                    ToUtf16(Rpx_Text(RpxName::Placeholder).substr(0, 1) + Label(Name::Blank)),
                                unknown = ToUtf16(Rpx_Upper(Rpx_Text(RpxName::UnknownPlace)));
    bool has_content = false;
    for (std::size_t i = 0; i < surname.size(); ++i) {
        const char16_t c = surname[i];
        if (blanks.find(c) != blanks.npos) continue;
        const bool joins = (c == u'\'' || c == u'-') && i > 0 && i + 1 < surname.size();
        if (!joins && !(Char_Type(c) & CharIsLetter)) return false;
        has_content = true;
    }
    return has_content && String_Convert(surname, CharUpper).find(unknown) == std::u16string::npos;
}

// Surnames give way to localities and years, but the first surname doesn't. Without any, the years are all.
std::string TreeInfo_MakeTitle(const RpxTreeInfo& info) {
    const std::string years = info.YearRange().empty()
                                  ? ""
                                  : Rpx_Text(RpxName::YearsFormat, info.first_years.front(), info.last_year);
    const auto title = [&](std::size_t surnames, std::size_t localities) {
        const std::string places = Rpx_LocalitiesText(First(info.localities, localities));
        std::vector<std::string> parts = {Rpx_JoinList(First(info.surnames, surnames)),
                                          places.empty() ? "" : Rpx_Text(RpxName::LocalitiesFormat, places),
                                          years};
        // An empty part would leave a stray blank in the joined title.
        std::erase(parts, "");
        return Rpx_Join(parts, Label(Name::Blank));
    };
    if (info.surnames.empty()) return years;
    // Tries 3 surnames with 2 localities, then 2 and 1 with 2, then 3 with 1, and so on down to 1
    // with none. Comparing before the decrement gives 0 localities a turn and still ends the loop,
    // although the counter is unsigned.
    for (std::size_t localities = TitleLocalities + 1; localities-- > 0;)
        for (std::size_t surnames = TitleSurnames; surnames > 0; --surnames)
            if (const std::string text = title(surnames, localities); text.size() < RpxTitleBytes)
                return text;
    // In letters of several bytes a single surname can be too long.
    const std::string rest = years.empty() ? "" : Label(Name::Blank) + years;
    // The years stay whole and the surname gives up the bytes: with " 1750-1990" as the rest, 10
    // bytes, it may have RpxTitleBytes - 11.
    return Rpx_Cut(info.surnames[0], RpxTitleBytes - 1 - rest.size()) + rest;
}
