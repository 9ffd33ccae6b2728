/*
 * Turns what the operator typed for one submission into a tidy record, or names the field to go
 * back to. RpxEntry_Check leads: it tidies the record, settles the mailing, walks through a table
 * of address checks and leaves the customer for last, because the key to compare is made from the
 * record. Apart from the record nothing is kept between calls, so an entry that was sent back is
 * checked again from the start.
 */
#include "rpx/intake/entry_checks.h"

#include <algorithm>
#include <limits>

#include "model/facts/states.h"
#include "platform/base/text/locale.h"
#include "texts/batch.h"

namespace {

constexpr std::size_t CustomerDigits = 7;

// The count must match exactly, so a text that was cut short fails here and callers needn't test
// its length first.
bool IsDigits(std::string_view text, std::size_t count) {
    return text.size() == count && text.find_first_not_of("0123456789") == text.npos;
}

// No country counts as our own; RpxEntry_Tidy then fills it in.
bool RpxEntryDlg_IsUsCountry(const RpxSubmitData& record) {
    return record.country.empty() || Rpx_IsListed(RpxName::OwnCountries, record.country);
}

bool IsState(const std::string& state) {
    return std::ranges::find(States(), ToUtf16(Rpx_Upper(state)), &State::letters) != States().end();
}

// "12345" and "12345-6789" pass, "12345-" doesn't. Once five digits are found and the size isn't
// 5, there is a sixth character, so zip[5] and substr(6) are within the text.
bool RpxEntryDlg_IsZipValid(std::string_view zip) {
    return IsDigits(zip.substr(0, 5), 5) &&
           (zip.size() == 5 || (zip[5] == '-' && IsDigits(zip.substr(6), 4)));
}

// An empty phone is valid and stays empty; no value at all means that it can't be read. "(212)
// 555-0123" gives the groups 212, 555 and 0123.
std::optional<std::string> RpxEntryDlg_NormalisePhone(std::string_view phone) {
    if (phone.empty()) return "";
    std::vector<std::string> groups;
    for (const std::size_t digits : {3, 3, 4}) {
        // When only separators are left the search answers npos, and the minimum keeps the cut
        // within the text. Before the first group only blanks and an opening bracket are skipped,
        // so "-212" is refused.
        phone.remove_prefix(std::min(phone.size(), phone.find_first_not_of(groups.empty() ? " (" : " ()-")));
        if (!IsDigits(groups.emplace_back(phone.substr(0, digits)), digits)) return {};
        phone.remove_prefix(digits);
    }
    return Rpx_Text(RpxName::PhoneFormat, groups[0], groups[1], groups[2]);
}

// The mark for a missing key is shown as blanks of the same width.
std::u16string Shown(const std::string& key) {
    return key == RpxNoCustomerKey ? std::u16string(key.size(), ' ') : FromWindows(key);
}

// False only when the operator answers No, and then he goes back to the customer field. Number and
// code are cleared first, so nothing stays from an earlier attempt.
bool CheckCustomer(RpxOperator& op, RpxSubmitData& record, const std::string& typed,
                   const RpxCustomerMap& customers) {
    record.customer_number = 0;
    record.customer_code.clear();
    const std::optional<std::int32_t> number = RpxEntry_ParseMailing(typed);
    // A number that isn't seven digits, or is all zeros, is accepted without a question, and the
    // record stays without a customer.
    if (typed.size() != CustomerDigits || !number) return true;
    if (record.mailing > customers.Mailing())
        op.Tell(RpxError{RPX_CUSTOMER_OUTDATED, customers.path()}.Text(), MessageWarning);
    const std::string stored = customers.KeyOf(*number),
                      expected = RpxCustomer_MakeKey(record, RpxEntryDlg_IsUsCountry(record));
    if (stored == expected && stored != RpxNoCustomerKey) {
        record.customer_number = *number;
        record.customer_code = ToUtf8(FromWindows(stored));
        return true;
    }
    // Any answer but No accepts the entry, but the number isn't taken over, because its key didn't
    // fit.
    return op.Ask(stored == RpxNoCustomerKey
                      ? Rpx_Text(RpxName::UnknownCustomer, customers.Mailing(), Shown(expected))
                      : Rpx_Text(RpxName::OtherCustomer, Shown(stored), Shown(expected)),
                  MessageYesNo | MessageWarning) != AnswerNo;
}

}  // namespace

std::optional<std::int32_t> RpxEntry_ParseMailing(std::string_view typed) {
    const std::string text = Rpx_Trim(typed);
    const long long number = IsDigits(text, text.size()) ? Rpx_LeadingNumber(text) : 0;
    // " 104 " gives 104; "12a", "0" and "2147483648" give nothing, the last because it is one
    // above the largest 32-bit number.
    if (number <= 0 || number > std::numeric_limits<std::int32_t>::max()) return {};
    return static_cast<std::int32_t>(number);
}

void RpxEntry_Tidy(RpxSubmitData& record) {
    if (!RpxEntryDlg_IsUsCountry(record)) return;
    record.country = Rpx_Text(RpxName::OwnCountry);
    if (IsState(record.state)) record.state = Rpx_Upper(record.state);
    // A phone that can't be read stays as typed, so that RpxEntry_Check can still ask about it.
    record.phone = RpxEntryDlg_NormalisePhone(record.phone).value_or(record.phone);
}

RpxEntryField RpxEntry_Check(RpxOperator& op, RpxSubmitData& record, const RpxEntryNumbers& typed,
                             const RpxCustomerMap& customers) {
    RpxEntry_Tidy(record);
    record.mailing = RpxUnsolicited;
    if (typed.mailing) {
        const std::optional<std::int32_t> mailing = RpxEntry_ParseMailing(*typed.mailing);
        // With the checks off a bad mailing isn't refused, and the digits it begins with are used
        // below.
        if (!mailing && !record.checks_off) {
            op.Tell(Rpx_Text(RpxName::BadMailingEntry), MessageWarning);
            return RpxEntryMailing;
        }
        record.mailing = RpxSubmitData_Size(Rpx_LeadingNumber(*typed.mailing));
    }

    const bool own = RpxEntryDlg_IsUsCountry(record);
    const struct {
        RpxEntryField field;
        int name;
        bool wrong;
    } checks[] = {{RpxEntryLast, RpxName::CheckSurname, record.last.empty()},
                  {RpxEntryFirst, RpxName::CheckFirstName, record.first.empty()},
                  {RpxEntryStreet, RpxName::CheckStreet, record.address1.empty()},
                  {RpxEntryCity, RpxName::CheckCity, record.city.empty()},
                  {RpxEntryState, RpxName::CheckState, own && !IsState(record.state)},
                  {RpxEntryZip, RpxName::CheckZip, own && !RpxEntryDlg_IsZipValid(record.zip)},
                  {RpxEntryPhone, RpxName::CheckPhone, own && !RpxEntryDlg_NormalisePhone(record.phone)}};
    bool incomplete = false;
    for (const auto& check : checks) {
        // The questions come in the order of the table, and the first one not answered with No
        // ends the check. With no surname and a bad zip, two times No are needed to get past, and
        // the record is then flagged as incomplete.
        if (record.checks_off || !check.wrong) continue;
        if (op.Ask(Rpx_Text(RpxName::CorrectIt, Rpx_Text(check.name)), MessageYesNo | MessageWarning) !=
            AnswerNo)
            return check.field;
        incomplete = true;
    }
    if (!CheckCustomer(op, record, Rpx_Trim(typed.customer), customers)) return RpxEntryCustomer;
    // The flag is added only once the customer has been settled too, so an entry sent back from
    // there doesn't get it.
    if (incomplete) record.status |= RpxIncompleteAddress;
    record.entered = true;
    return RpxEntryAccepted;
}
