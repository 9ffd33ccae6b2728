// The tests of what belongs to the file as a whole: header, preferences, styles, orders.
#include "platform/base/container/table_check.h"
#include "platform/base/progress.h"
#include "storage/check/check_context.h"
#include "storage/check/index_check.h"
#include "storage/indexes/group_store.h"
#include "storage/indexes/name_index.h"
#include "storage/indexes/source_index.h"
#include "storage/pages/undo.h"
#include "storage/records/chain.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style_defaults.h"
#include "storage/styles/style_store.h"

namespace {

constexpr int PermanentSlots = 98, ReservedAt = HdrExtension + 8;

// Zeros that aren't needed yet. A newer program may give them a meaning, so they must stay zeros.
void CheckZeros(CheckContext& context, int from, int to, int test, std::u16string_view message) {
    // The test number carries the offset: with 62000 as base, a byte 3 places behind `from` is
    // reported as 62003. Each byte that isn't zero is a finding of its own.
    for (int at = from; at < to; ++at) {
        if (*context.file.header.At(at) == 0) continue;
        Check_LogError(context, test + at - from, message);
        if (context.fix) *context.fix->header.At(at) = 0;
    }
}

// Where the streams of the container lie. Last, when notes and pictures have kept what can be read of them.
void CheckPlaces(CheckContext& context) {
    StgTableFaults faults;
    CompoundStorage& root = *context.file.storage;
    // When the table can't even be examined, that counts as one crossed stream, so it is reported
    // as 64100 and a repair still tries to mend it.
    if (StgCheckTable(root, faults) != S_OK) faults = {.crossed = 1};
    const std::tuple<int, int, std::u16string_view> rules[] = {
        {64100, faults.crossed, u"%lu streams that lie where another one is, or break off"},
        {64101, faults.longer, u"%lu streams with room behind their end"},
        {CheckStrayPlaces, faults.stray, u"%lu sectors that nothing uses, and that aren't free"}};
    for (const auto& [test, count, message] : rules)
        if (count) Check_LogError(context, test, message, {Check_Number(count)});
    // One call mends all three kinds of fault, so it stands behind the loop and runs once, after
    // the counts have been reported.
    if (context.fix && faults.crossed + faults.longer + faults.stray) StgMendTable(root);
}

// A damaged number may name somebody's settings: they must not be taken for the list, nor be lost with it.
void CheckGroupList(CheckContext& context) {
    const RecordNo list = context.file.header.Get32(HdrGroupList);
    // The order matters: Chain_Check is asked only when the number is known to lead to the list.
    // Otherwise it would test, as the list, a chain that may be somebody's settings. The elements
    // are 4 bytes long.
    if (Group_IsListSound(context.file) && Chain_Check(context, list, IND_DATE_0, 64000, 4)) return;
    Check_LogError(context, 64010, u"Corrupted list of groups");
    if (context.fix) Group_MakeListAnew(*context.fix);
}

void CheckHeader(CheckContext& context) {
    CheckGroupList(context);
    const DbHeader& header = context.file.header;
    // Slots from PermanentStyleCount up to 97 have no style and must be 0. The slot is part of the
    // test number, so slot 97 gives 61097.
    for (int i = PermanentStyleCount; i < PermanentSlots; ++i) {
        const int at = HdrPermanentStyles + 4 * i;
        if (header.Get32(at) == 0) continue;
        Check_LogError(context, 61000 + i, u"Non zero entry in StyleInfoPerm");
        if (context.fix) context.fix->header.Set32(at, 0);
    }
    const LentSlot lent = Style_GetLentSlot(context.file);
    // A slot is lent only while a style is parked. Its number must then lie between 1 and
    // PermanentStyleCount - 1; slot 0 can't be lent. Without a parked style the number isn't
    // looked at.
    if (lent.parked && (lent.number <= 0 || lent.number >= PermanentStyleCount)) {
        Check_LogError(context, 61500, u"Invalid entry in StyleInfoRevert");
        if (context.fix) Style_SetLentSlot(*context.fix, {});
    }
    CheckZeros(context, ReservedAt, HeaderSize, 62000, u"Non zero byte in DBGEN");
}

void CheckPreferences(CheckContext& context) {
    constexpr struct {
        int at, count, test;
        std::u16string_view message;
    } texts[] = {
        {0, 21, 60000, u"Corrupted label chain"},
        {126, 6, 60300, u"Corrupted salutation label chain"},
        {162, 4, 60600, u"Corrupted Automatic reference number chain"},
    };
    // Each row is an array of 4-byte chain heads. The third label (i = 2) lies 8 bytes behind the
    // row's start and has test 60020. The steps of 10 leave room for what Chain_Check adds, here
    // 60021 to 60027. A broken chain so gives a detailed finding and then the plain one, and a
    // repair empties the head.
    for (const auto& row : texts) {
        for (int i = 0; i < row.count; ++i) {
            const int at = HdrPreferences + row.at + 4 * i;
            if (Chain_Check(context, context.file.header.Get32(at), IND_DATE_8, row.test + 10 * i)) continue;
            Check_LogError(context, row.test + 10 * i, row.message);
            if (context.fix) context.fix->header.Set32(at, 0);
        }
    }
    constexpr struct {
        int at;
        std::uint8_t unused;
        int test;
    } flags[] = {{113, 0xFE, 60700}, {114, 0xFF, 60701}, {115, 0xFF, 60702}, {157, 0x80, 60705}};
    // `unused` masks the bits that must be 0. A repair clears just these: with the mask 0xFE a
    // byte of 0x03 becomes 0x01, and the setting in the lowest bit survives.
    for (const auto& flag : flags) {
        const std::uint8_t byte = *context.file.header.At(HdrPreferences + flag.at);
        if (!(byte & flag.unused)) continue;
        Check_LogError(context, flag.test, u"Non-zero empty space in Preferences");
        if (context.fix)
            *context.fix->header.At(HdrPreferences + flag.at) =
                static_cast<std::uint8_t>(byte & ~flag.unused);
    }
    // The last chain heads end at 162 + 4 * 4 = 178, where the unused area begins. The base 60978
    // is 60800 + 178, so a test number here is 60800 plus the offset within the preferences.
    CheckZeros(context, HdrPreferences + 178, HdrPreferences + 512, 60978,
               u"Non-zero empty space in UIInfoPerm");
}

// A list of moved boxes or placed pictures.
bool CheckPlaced(CheckContext& context, const StyleEntry& entry, bool pictures, const std::u16string& place) {
    constexpr int test = 20541;
    const Bytes list = entry.value ? Chain_Read(context.file, entry.value) : Bytes();
    // The form of the list is tested first, because the loop below steps through it by fixed
    // record sizes and reads a number out of each record.
    if (!BoxDelta_CheckChain(list, pictures)) {
        Check_LogError(context, test, pictures ? u"Corrupt PICDELTACHAIN%s" : u"Corrupt BOXDELTACHAIN%s",
                       {place});
        return false;
    }
    // Only placed pictures refer to attachments; moved boxes have nothing more to follow. The
    // first bad reference condemns the whole list, and the caller then clears the entry.
    for (std::size_t at = PlacedHeadSize; pictures && at < list.size(); at += PlacedRecordSize)
        if (!Aux_CheckRef(context, Load32(&list[at + PlacedSubjectAt]), AUX_ATTCH, test)) return false;
    return true;
}

// What an entry stands for: a chain of the style's own, or an attachment.
bool CheckEntry(CheckContext& context, const StyleEntry& entry, const std::u16string& place) {
    constexpr int test = 20503;
    // These two are chosen by their property, before the kind is asked, because their contents
    // have rules of their own. The chain must be sound before CheckPlaced reads it.
    if (const StyleKey key = Style_Property(entry.key); key == Opt::MovedBoxes || key == Opt::PlacedPictures)
        return Chain_Check(context, entry.value, StyleChainType, test) &&
               CheckPlaced(context, entry, key == Opt::PlacedPictures, place);
    switch (Style_KindOf(entry.key)) {
        case StyleKind::Text:
        case StyleKind::Font:
        case StyleKind::Bytes: return Chain_Check(context, entry.value, StyleChainType, test);
        case StyleKind::Attachment: return Aux_CheckRef(context, entry.value, AUX_ATTCH, test);
        // The other kinds refer to no chain or attachment that could be tested here.
        default: return true;
    }
}

// False when the style can't be used.
bool CheckStyle(CheckContext& context, RecordNo style, const std::u16string& name,
                const std::u16string& place) {
    const auto report = [&](int test, std::string_view message) {
        Check_LogError(context, test, u"%s%s", {ToUtf16(message), name});
    };
    if (!Chain_Check(context, style, StyleChainType, 50000)) {
        report(50102, "Corrupted style chain");
        return false;
    }
    // The raw bytes are searched for faults before Style_Load gets them. A single fault makes the
    // style unusable; it isn't mended entry by entry.
    const std::vector<StyleFault> faults = StyleTable::FindFaults(Chain_Read(context.file, style), style);
    for (const StyleFault& fault : faults) report(fault.test, fault.message);
    if (!faults.empty()) return false;
    // Earlier mending may have changed the style's records, so a table that was loaded before must
    // not be used again.
    if (context.fix) Style_Forget(context.file, style);
    const StyleTable* table = Style_Load(context.file, style);
    if (!table) return false;
    // Works on a copy, since Style_SetValue changes the style while the loop runs. A bad entry is
    // set to 0 under its own key and qualifier, and the style still counts as usable: one lost
    // font or picture doesn't cost the user the rest.
    for (const StyleEntry& entry : std::vector(table->Entries())) {
        if (!CheckEntry(context, entry, place) && context.fix)
            Style_SetValue(*context.fix, style, entry.key, 0, entry.qualifier);
    }
    return true;
}

void CheckStyles(CheckContext& context) {
    const LentSlot lent = Style_GetLentSlot(context.file);
    bool remake = false;
    for (int n = 0; n < PermanentStyleCount; ++n) {
        WaitBox(n, PermanentStyleCount);
        // While a slot is lent, the user's own style is parked elsewhere. That one is tested in
        // place of what the slot holds now.
        const bool parked = n == lent.number && lent.parked;
        const RecordNo style = parked ? lent.parked : Style_GetPermanent(context.file, n);
        const std::u16string name =
            (parked ? u": Revert Style " : u": Perm Style ") + ToUtf16(Style_PermanentName(n));
        if (Style_Check(context, style, name) || !context.fix) continue;
        // The loan ends first, and only then is the slot emptied. Style_SetDefaults below fills it
        // again.
        if (parked) Style_SetLentSlot(*context.fix, {});
        Style_SetPermanent(*context.fix, n, 0);
        remake = true;
    }
    // Only the damaged ones begin anew; the user's other settings stay.
    if (remake) Style_SetDefaults(*context.fix, CurrentFormatVersion, false);

    // In a read-only file the snapshot shares its pictures with the item.
    if (const LentSlot now = Style_GetLentSlot(context.file);
        now.snapshot && !context.file.IsReadOnly() &&
        !Style_Check(context, now.snapshot, u": Snapshot Style") && context.fix)
        Style_SetLentSlot(*context.fix, {now.number, now.parked, 0});
}

void CheckIndexes(CheckContext& context) {
    const auto test = [&](int number, std::u16string_view message, bool (*check)(const FamilyFile&, bool),
                          void (*rebuild)(FamilyFile&)) {
        bool sound = false;
        // A check that breaks off on unreadable data counts as a damaged order, so the order is
        // rebuilt then too. The rebuild stands outside Check_Subject: an error in it isn't turned
        // into a finding but ends the repair.
        if (!Check_Subject(context, CheckSubject::File, 0, [&] { sound = check(context.file, false); }))
            sound = false;
        if (sound) return;
        Check_LogError(context, number, message);
        if (context.fix) rebuild(*context.fix);
    };
    test(70001, u"The order of individuals is damaged", NameNdx_Check, NameNdx_Rebuild);
    test(70002, u"The order of sources is damaged", SourceNdx_Check, SourceNdx_Rebuild);
    CheckPlaces(context);
}

}  // namespace

// Unreadable data and a style that was read but is unusable both answer false, so callers needn't
// tell them apart.
bool Style_Check(CheckContext& context, RecordNo style, const std::u16string& name,
                 const std::u16string& place) {
    bool sound = true;
    return Check_Subject(context, CheckSubject::File, 0,
                         [&] { sound = CheckStyle(context, style, name, place); }) &&
           sound;
}

// Enters the passes whose tests are at hand here. The other modules enter theirs themselves, and
// RunPasses decides the order, not these calls.
void Check_Startup() {
    Check_SetPass(CheckPass::Header, CheckHeader);
    Check_SetPass(CheckPass::Preferences, CheckPreferences);
    Check_SetPass(CheckPass::Styles, CheckStyles);
    Check_SetPass(CheckPass::Objects, Check_Objects);
    Check_SetPass(CheckPass::Indexes, CheckIndexes);
}
