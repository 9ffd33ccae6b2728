#include "model/kin/household.h"

#include <algorithm>
#include <array>

#include "model/facts/fact_dates.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/kin/life_estimate.h"
#include "model/people/death_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "storage/records/line.h"

namespace {

constexpr std::array address_lines = {IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE, IND_ZIP, IND_COUNTRY};

std::u16string AddressLine(const FamilyFile& file, RecordNo individual, FIELDCODE line) {
    return Line_ReadPart(file, Ind_GetFactLine(file, individual, line), line);
}

FactAge AgeToday(const FamilyFile& file, RecordNo individual) {
    return Fact_AgeAtDate(file, individual, DateSystem());
}

}  // namespace

bool Rec_HasAddress(const FamilyFile& file, RecordNo individual) {
    // An address line without text isn't kept.
    return Ind_GetFactLine(file, individual, IND_STREET_1) != 0;
}

RecordNo Rec_AddressHolder(const FamilyFile& file, RecordNo individual) {
    if (Rec_HasAddress(file, individual)) return individual;
    if (Rec_IsPrivateLiving(file, individual)) return 0;
    const RecordNo marriage = Rec_GetMarriage(file, individual, 0);
    const RecordNo partner =
        marriage && !Rec_IsMrgStatusApart(file, marriage) ? Rec_GetSpouse(file, individual, marriage) : 0;
    for (const RecordNo other :
         {partner, Rec_GetMother(file, individual, false), Rec_GetFather(file, individual, false)}) {
        if (other && Rec_HasAddress(file, other)) return other;
    }
    return 0;
}

std::u16string Rec_AddressText(const FamilyFile& file, RecordNo individual, FIELDCODE code, PlaceForm form) {
    const auto line = [&](FIELDCODE part) { return AddressLine(file, individual, part); };
    const auto join = [](std::u16string a, std::u16string_view between, const std::u16string& b) {
        return a.empty() || b.empty() ? a + b : a.append(between) + b;
    };
    switch (code) {
        case IND_STATE: return Loc2aprx_ShortenPlace(line(code), form);
        case IND_COUNTRY: return Loc2aprx_ShortenPlace(line(code), form, false);
        case IND_ZIPCITY:
            if (Loc2aprx_IsUnitedStates(line(IND_COUNTRY)))
                return Rec_AddressText(file, individual, IND_CITYSTZIP, form);
            return Loc2aprx_ShortenPlace(
                join(join(line(IND_ZIP), u" ", line(IND_CITY)), u", ", line(IND_STATE)), form, false);
        case IND_CITYSTZIP:
            return Loc2aprx_ShortenPlace(
                join(line(IND_CITY), u", ", join(line(IND_STATE), u"  ", line(IND_ZIP))), form,
                !line(IND_STATE).empty());
        case IND_ADDR_MULTILINE: {
            std::u16string all;
            for (const FIELDCODE part : {FIELDCODE{IND_STREET_1}, FIELDCODE{IND_STREET_2},
                                         DBPrefsGetCityZipField(), FIELDCODE{IND_COUNTRY}})
                all = join(all, u"\r\n", Rec_AddressText(file, individual, part, form));
            return all;
        }
        default: return line(code);
    }
}

bool Rec_HasDied(const FamilyFile& file, RecordNo individual) {
    const DateValue death = Ind_GetFactDate(file, individual, IND_DATE_1);
    return (death != DateEmpty && !Life_IsLastNews(death)) ||
           !Life_DeniesDeath(Rec_GetFieldText(file, IndRef(individual), IND_LINE_1));
}

bool Rec_HasBirthdays(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                      DateValue date) {
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    return !Rec_HasDied(file, individual) &&
           (DateGetYear(birth) == 0 || DateDeltaYears(birth, date) <= OldestAge) &&
           Est_MayBeLiving(estimator, file, individual, date, OldestAge);
}

bool Rec_SameAddress(const FamilyFile& file, RecordNo a, RecordNo b) {
    if (a == b) return true;
    const RecordNo holder_a = Rec_AddressHolder(file, a), holder_b = Rec_AddressHolder(file, b);
    if (!holder_a || !holder_b) return false;
    return holder_a == holder_b ||
           std::all_of(address_lines.begin(), address_lines.end(), [&](FIELDCODE line) {
               return AddressLine(file, holder_a, line) == AddressLine(file, holder_b, line);
           });
}

bool Rec_IsMrgStatusApart(const FamilyFile& file, RecordNo marriage) {
    const int status = Mrg_GetStatus(file, marriage);
    return status != StatusNone && status != StatusOngoing;
}

bool Rec_IsPrivateLiving(const FamilyFile& file, RecordNo individual) {
    return DBPrefsIsPrivatized(&file) && Ind_GetFactDate(file, individual, IND_DATE_1) == DateEmpty &&
           DateIsPrivate(Ind_GetFactDate(file, individual, IND_DATE_0));
}

std::u16string Rec_TitleText(const FamilyFile& file, RecordNo individual, RecordNo marriage,
                             bool with_husbands_name) {
    if (std::u16string own = Ind_GetTitle(file, individual); !own.empty()) return own;
    const Sex sex = Ind_GetSex(file, individual);
    if (sex != SexMale && sex != SexFemale) return {};
    if (marriage && Mrg_GetKind(file, marriage) == MarriageMarried) {
        return DBPrefsGetTitleText(&file, sex == SexMale       ? TitleMarriedMan
                                          : with_husbands_name ? TitleMarriedWoman
                                                               : TitleWoman);
    }
    const FactAge age = AgeToday(file, individual);
    const bool child = age.known && age.years < DBPrefsGetChildAge(&file);
    return DBPrefsGetTitleText(
        &file, sex == SexMale ? (child ? TitleBoy : TitleMan) : (child ? TitleGirl : TitleWoman));
}
