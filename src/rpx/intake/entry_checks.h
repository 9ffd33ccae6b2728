#pragma once
// What the entry dialog does with what the operator types: it tidies North-American addresses, and asks about
// what is missing or doesn't fit the customer map.

#include <optional>
#include <string>

#include "rpx/base/operator.h"
#include "rpx/submission/customer_map.h"

// A submission in the entry dialog.
struct RpxEntry {
    RpxSubmitData record;
    std::string info_path;            // our copy of the contributor's information file
    std::optional<std::string> info;  // its text
    const RpxCustomerMap& customers;
};

// The fields that can be refused, by their controls.
enum RpxEntryField {
    RpxEntryAccepted = 0,
    RpxEntryCustomer = 101,
    RpxEntryMailing = 112,
    RpxEntryLast = 120,
    RpxEntryFirst = 121,
    RpxEntryStreet = 130,
    RpxEntryCity = 132,
    RpxEntryState = 133,
    RpxEntryZip = 134,
    RpxEntryPhone = 136,
};

// As typed; no mailing is unsolicited.
struct RpxEntryNumbers {
    std::optional<std::string> mailing;
    std::string customer;
};

std::optional<std::int32_t> RpxEntry_ParseMailing(std::string_view typed);  // a whole number above 0
void RpxEntry_Tidy(RpxSubmitData& record);                                  // country, state and phone
// Tidies the record, and answers the field that the operator goes back to. One that is accepted counts as
// entered, and has its numbers and, where it is incomplete, the flag for that.
RpxEntryField RpxEntry_Check(RpxOperator& op, RpxSubmitData& record, const RpxEntryNumbers& typed,
                             const RpxCustomerMap& customers);
