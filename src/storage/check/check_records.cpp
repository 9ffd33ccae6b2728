/*
 * Checks the links from one subject of a family file to its auxiliary records, logs what is broken
 * and, if context.fix is set, mends what it can. Aux_CheckRef judges a single link; Chain_Check
 * calls it for the head and for the records behind it, then compares the recorded length with the
 * number of records. Line_Check looks at the text inside a chain. They share the context: claims
 * counts links as they are met, claims_before is what repairs are decided on, and used marks the
 * owned records already taken.
 */
#include <algorithm>

#include "storage/check/check_context.h"
#include "storage/records/chain.h"
#include "storage/records/line.h"

namespace {

// A record starts with the number of the next one, 0 at the end of the chain. Four bytes of length
// follow, to be filled in the head only, and the data begin at byte 8.
constexpr std::size_t length_at = 4, data_size = 50;
constexpr std::uint8_t several_types = 255;

// Records that several others may name; their owner field says something else.
bool IsShared(FIELDCODE type) { return type == AUX_ATTCH || type == AUX_MRG || type == AUX_SRC; }

// Some records name no owner, since the file's header leads to them.
RecordNo OwnerOf(const CheckContext& context) {
    return context.subject == CheckSubject::File ? 0 : static_cast<RecordNo>(context.number);
}

void Claim(CheckContext& context, RecordNo n, std::uint8_t type) {
    if (n >= context.claims.size()) return;  // made by the repair itself
    CheckContext::AuxClaim& claim = context.claims[n];
    // Type 0 means no claim so far. Links that want type 3 and then type 5 leave 255 here, and it
    // stays 255 whatever comes next.
    claim.type = claim.type == 0 || claim.type == type ? type : several_types;
    // The count stops at 255 instead of wrapping to 0; the tests below ask only whether it is 1 or
    // more than 1.
    if (claim.count < 255) ++claim.count;
}

// Do all links to the record agree on what it is, so that its own type must be the damaged one?
bool IsKnownAs(const CheckContext& context, RecordNo n, FIELDCODE type) {
    if (!context.fix || n >= context.claims_before.size()) return false;
    const CheckContext::AuxClaim claim = context.claims_before[n];
    if (claim.type != Aux_StoredType(type)) return false;
    // One link can't confirm itself, so these two types need a second that agrees. The others are
    // confirmed by the record's own owner field.
    if (type == AUX_MRG || type == AUX_SRC) return claim.count > 1;
    return Aux_GetOwner(context.file, n) == OwnerOf(context);
}
// With a second link the recorded owner may be the right one, so ownership is changed only where a
// single link was counted.
bool IsOnlyLink(const CheckContext& context, RecordNo n) {
    return context.fix && n < context.claims_before.size() && context.claims_before[n].count == 1;
}

// Gives a chain of so many records the length that its data show: all but the zeros at the end.
void MendLength(FamilyFile& file, RecordNo head, std::size_t records, std::size_t element_size) {
    // start is the offset of the current record's data within the chain. If byte 3 of the second
    // record is the last that isn't zero, length becomes 50 + 3 + 1 = 54.
    std::size_t length = 0, start = 0;
    RecordNo n = head;
    for (std::size_t i = 0; i < records; ++i, start += data_size) {
        const std::uint8_t* record = Aux_Get(file, n);
        for (std::size_t at = 0; at < data_size; ++at)
            if (record[8 + at]) length = start + at + 1;
        n = Load32(record);
    }
    const std::size_t capacity = records * data_size;
    // Rounds up to whole elements and keeps at least one, even if all data are zero: 7 bytes of
    // 4-byte elements become 8.
    length = std::max((length + element_size - 1) / element_size, std::size_t{1}) * element_size;
    if (element_size == 2) length += 2;  // a text's end mark
    // The end mark may not fit any more, so the result is cut to the whole elements that both the
    // records and ChainMaxLength can hold.
    length = std::min(
        {length, capacity / element_size * element_size, ChainMaxLength / element_size * element_size});
    Store32(Aux_GetForWrite(file, head) + length_at,
            static_cast<std::uint32_t>(std::min(capacity, ChainMaxLength)));
    Chain_WriteAt(file, head, 0, {}, length, Aux_GetType(file, head), Aux_GetOwner(file, head));
}

}  // namespace

// True means that the link may stay, sound or mended; on false the caller has to treat it as
// broken. The used mark is set last, so a rejected link doesn't take the record from a later good
// one.
bool Aux_CheckRef(CheckContext& context, RecordNo n, FIELDCODE type, int base) {
    const FamilyFile& file = context.file;
    if (!n) return true;
    const auto report = [&](int offset, std::u16string_view message, std::vector<TextArg> more = {}) {
        std::vector<TextArg> arguments = {Check_FieldLabel(context, type), Check_Number(n)};
        arguments.insert(arguments.end(), more.begin(), more.end());
        Check_LogError(context, base + offset, message, arguments);
    };
    if (n >= Aux_GetCount(file)) {
        report(1, u"out-of-range %s (%lu)");
        return false;
    }
    // Counted before the type is compared, so that links which disagree with the record count too.
    Claim(context, n, Aux_StoredType(type));
    const FIELDCODE found = Aux_GetType(file, n);
    if (found == AUX_DELETED) {
        report(2, u"deleted %s AUX (%lu)");
        return false;
    }
    if (found != Aux_StoredType(type)) {
        report(3, u"%s referencing an AUX (%lu) of a different type");
        if (!IsKnownAs(context, n, type)) return false;
        Aux_SetType(*context.fix, n, type);
    }
    // Shared records leave here: their owner can't be compared, and a second link to them is no
    // duplicate.
    if (IsShared(type)) return true;
    if (const RecordNo owner = Aux_GetOwner(file, n); owner != OwnerOf(context)) {
        report(4, u"%s referencing an AUX (%lu) owned by another (%lu)", {Check_Number(owner)});
        if (!IsOnlyLink(context, n)) return false;
        Aux_SetOwner(*context.fix, n, OwnerOf(context));
    }
    if (context.used.Has(n)) {
        report(5, u"duplicated aux %s (%lu)");
        return false;
    }
    context.used.Set(n, true);
    return true;
}

// With a fix the result is true once the head has passed, as everything behind it can be cut off
// or mended; without one it tells whether the chain was sound. element_size is a divisor and must
// not be 0.
bool Chain_Check(CheckContext& context, RecordNo head, FIELDCODE type, int base, std::size_t element_size) {
    const FamilyFile& file = context.file;
    if (!head) return true;
    if (!Aux_CheckRef(context, head, type, base)) return false;
    const std::size_t length = Load32(Aux_Get(file, head) + length_at);
    const auto report = [&](int offset, std::u16string_view message, std::vector<TextArg> more = {}) {
        std::vector<TextArg> arguments = {Check_FieldLabel(context, type), Check_Number(head)};
        arguments.insert(arguments.end(), more.begin(), more.end());
        Check_LogError(context, base + offset, message, arguments);
    };
    std::size_t records = 1;
    bool sound = true;
    // For types that aren't shared, a chain that loops back ends here, since Aux_CheckRef finds
    // the record already in used. records counts the accepted ones only.
    for (RecordNo last = head, n; (n = Load32(Aux_Get(file, last))) != 0; last = n, ++records) {
        if (!Aux_CheckRef(context, n, type, base)) {
            sound = false;
            // What stands before the break is still good.
            if (context.fix) Store32(Aux_GetForWrite(*context.fix, last), 0);
            break;
        }
        if (Load32(Aux_Get(file, n) + length_at) == 0) continue;
        report(5, u"%s with non-zero ulLength CHAIN record (%lu)");
        if (context.fix) Store32(Aux_GetForWrite(*context.fix, n) + length_at, 0);
    }
    // Three records hold up to 150 bytes, so a length from 100 to 150 passes, 151 is too much and
    // 99 would leave a record over. A chain that was cut above skips these tests, as its length is
    // worked out again anyway.
    if (sound && (length > ChainMaxLength || length > records * data_size)) {
        sound = false;
        report(6, u"a %s/CHAIN (%lu) shorter (%lu) than recorded (%lu)",
               {Check_Number(records * data_size), Check_Number(length)});
    } else if (sound && length < (records - 1) * data_size) {
        sound = false;
        report(5, u"a %s/CHAIN (%lu) longer (%lu) than recorded (%lu)",
               {Check_Number(records * data_size), Check_Number(length)});
    } else if (sound && length % element_size != 0) {
        sound = false;
        report(7, u"a %s/CHAIN (%lu) with an odd number of components");
    }
    if (sound || !context.fix) return sound;
    MendLength(*context.fix, head, records, element_size);
    return true;
}

bool Line_Check(CheckContext& context, RecordNo head, FIELDCODE field, int parts, int base) {
    if (!head) return true;
    const Bytes bytes = Chain_Read(context.file, head);
    std::vector<char16_t> units(bytes.size() / 2);
    for (std::size_t i = 0; i < units.size(); ++i) units[i] = Load16(&bytes[2 * i]);
    const auto report = [&](int offset, std::u16string_view message, std::uint64_t value = 0) {
        Check_LogError(context, base + offset, message,
                       {Check_FieldLabel(context, field), Check_Number(head), Check_Number(value)});
    };
    bool sound = true;
    for (char16_t& unit : units) {
        if (unit == 0 || Line_MayHold(field, unit)) continue;
        report(8, u"a %s LINE (%lu) with illegal WCHAR (%lu)", unit);
        unit = u' ';
        sound = false;
    }
    // The mark is added before the parts are counted: with one part allowed, "a", 0, "b" first
    // gets its final 0, then counts as two parts and is cut back to "a", 0.
    if (units.empty() || units.back() != 0) {
        report(8, u"a %s LINE (%lu) with no NULL terminator");
        units.push_back(0);
        sound = false;
    }
    if (std::count(units.begin(), units.end(), u'\0') > parts) {
        report(9, u"a %s LINE (%lu) with extra parts");
        auto end = units.begin();
        // More zeros than parts were counted, so each search finds one and end stays within units.
        for (int part = 0; part < parts; ++part) end = std::find(end, units.end(), u'\0') + 1;
        units.erase(end, units.end());
        sound = false;
    }
    if (sound || !context.fix) return sound;
    // No text is left, or the line is full to the last character.
    if (units.size() < 2 || 2 * units.size() > ChainMaxLength) return false;
    Bytes mended(2 * units.size());
    for (std::size_t i = 0; i < units.size(); ++i) Store16(&mended[2 * i], units[i]);
    Chain_Write(*context.fix, head, mended, Aux_GetType(context.file, head),
                Aux_GetOwner(context.file, head));
    return true;
}

// Only logs: even with a fix the date itself is left to the caller, who learns from false that it
// is illegal.
bool Check_DateValue(CheckContext& context, FIELDCODE field, int base, DateValue date) {
    if (Rpx_IsDateValid(date)) return true;
    Check_LogError(context, base + 1, u"illegal %s date", {Check_FieldLabel(context, field)});
    return false;
}
