#include "storage/file/old_formats.h"

#include <algorithm>
#include <span>

#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "storage/file/lifecycle.h"
#include "storage/file/old_formats_open.h"
#include "storage/file/preferences.h"
#include "storage/file/streams.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/shared.h"

namespace {

// The formats that once had a header of their own size, and where fields were put into it afterwards. Each
// gap is an offset in the header as it has grown so far.
struct Gap {
    int offset = 0, length = 0;
};
struct OldHeader {
    int last_version;
    int size;
    Gap gap;
};
constexpr OldHeader old_headers[] = {
    {7, 4092, {3948, 84}}, {8, 4176, {10, 2}},     {17, 4178, {4078, 384}}, {18, 4562, {3950, 8}},
    {19, 4570, {3950, 4}}, {24, 4574, {3950, 26}}, {26, 4600, {4600, 100}}, {28, 4700, {3988, 2016}},
};
constexpr int last_without_source_index = 28;

// The first format whose program version is that far beyond 3.0.
constexpr int first_program = 3;

// Format 28 had the preferences, and behind them 50 permanent styles, at 3988.
void MoveOldPreferences(DbHeader& header) {
    constexpr int moved = 712, from = HeaderSize - moved;
    std::copy_n(header.At(from), moved, header.At(HdrPreferences));
    std::fill_n(header.At(from), moved, std::uint8_t{0});
    header.Set32(HdrGroupList, 0);
    header.Set32(HdrGroupStamp, 0);
    std::fill_n(header.At(HdrRevertStyle), 50, std::uint8_t{0});
    constexpr int report_kind = HdrPreferences + 116, old_report_kind = HdrPreferences + 118;
    const int old = header.Get16(old_report_kind);
    header.Set16(report_kind, old == 33 ? 42 : old == 34 ? 43 : 41);
}

// Up to format 31 a permanent style could stand in the second half of the slots.
void MovePermanentStyles(DbHeader& header) {
    header.Set32(HdrRevertStyle, 0);
    header.Set16(HdrRevertNumber, 0);
    constexpr int half = 50, slots = 98;
    for (int n = half; n < slots; ++n) {
        const int slot = HdrPermanentStyles + 4 * n;
        if (header.Get32(slot)) header.Set32(slot - 4 * half, header.Get32(slot));
        header.Set32(slot, 0);
    }
}

template <class Step>
void ForEachAux(FamilyFile& file, FIELDCODE type, Step step) {
    const WaitBoxScope progress(Text::UpdatingOldRecords);
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (n % 128 == 0) WaitBox(n, Aux_GetCount(file));
        if (Aux_GetType(file, n) == type) step(Aux_GetForWrite(file, n));
    }
}

// One word held the type and whether an individual owns it.
void SplitAttachmentTypes(FamilyFile& file) {
    constexpr int type = 20, old_word = 28, flags = 30;
    ForEachAux(file, AUX_ATTCH, [](std::uint8_t* record) {
        const int old = Load16(record + old_word);
        Store16(record + type, static_cast<std::uint16_t>(old & 3));
        record[flags] = static_cast<std::uint8_t>((record[flags] & 0xF0) | ((old & 4) ? 0 : 1));
        Store16(record + old_word, 0);
    });
}

// A parentage took two bits, and one bit left out both parents of trees and reports.
void WidenFlags(FamilyFile& file) {
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        const int old = Load16(Ind_Get(file, n) + IndFlagsOffset);
        if (old & IndDeletedFlag) continue;
        const int wide = (old & 0x81FF) | (old >> 9 & 3) << 10 | (old >> 11 & 1) << 13 | (old & 1) << 14;
        Store16(Ind_GetForWrite(file, n) + IndFlagsOffset, static_cast<std::uint16_t>(wide));
    }
    constexpr int kind_and_status = 56;
    ForEachAux(file, AUX_MRG, [](std::uint8_t* record) {
        const int old = record[kind_and_status];
        record[kind_and_status] = static_cast<std::uint8_t>((old & 7) | (old >> 3 & 7) << 4);
    });
}

// Whether to run the conversion that files up to the version need.
bool Converts(const OpenedFile& how, int last_version) {
    return how.version <= last_version && (!how.converts || how.converts(last_version));
}

}  // namespace

bool Db_IsReadable(int version) {
    return version == 17 || (version >= 22 && version <= CurrentFormatVersion);
}

int Db_HeaderSize(int version) {
    const auto* found =
        std::ranges::find_if(old_headers, [&](const OldHeader& old) { return version <= old.last_version; });
    return found == std::end(old_headers) ? HeaderSize : found->size;
}

bool Db_HasSourceIndex(int version) { return version > last_without_source_index; }

void Db_UpgradeHeader(DbHeader& header, const OpenedFile& how) {
    for (const OldHeader& old : old_headers) {
        if (how.version > old.last_version) continue;
        std::uint8_t *gap = header.At(old.gap.offset), *end = header.At(old.size);
        std::copy_backward(gap, end, end + old.gap.length);
        std::fill_n(gap, old.gap.length, std::uint8_t{0});
    }
    if (Converts(how, 28)) MoveOldPreferences(header);
    if (Converts(how, 31)) MovePermanentStyles(header);
}

void Db_UpgradeRecords(FamilyFile& file, const OpenedFile& how) {
    if (Converts(how, 18)) SplitAttachmentTypes(file);
    if (Converts(how, 24)) ObjStore_RenameOldStreams(file);
    if (Converts(how, 25)) WidenFlags(file);
}

void Db_CloseAsVersion(std::unique_ptr<FamilyFile>& file, int version) {
    if (!file || version >= CurrentFormatVersion || version < OldestWritten) return Db_Close(file);
    Cache_SetHold(*file, false);
    // It gets no preferences, and without them its index is read in the plain order.
    if (version == OldestWritten) DBPrefsClearLocaleSort(*file);
    File_RunClose(*file);
    // These would be taken for others: see MovePermanentStyles.
    for (int n = 50; version <= 31 && n < PermanentStyleCount; ++n) {
        Style_Free(*file, Style_GetPermanent(*file, n));
        Style_SetPermanent(*file, n, 0);
    }
    Cache_Commit(*file);

    DbHeader header = file->header;
    header.Set16(HdrProgramMajor, static_cast<std::uint16_t>(first_program + version - OldestWritten));
    header.Set16(HdrProgramMinor, 0);
    header.Set16(HdrFormatVersion, static_cast<std::uint16_t>(version));
    const int known = version == 28 ? HdrBookRoot : version == 29 ? HdrExtension : HeaderSize;
    std::fill(header.At(known), header.At(0) + HeaderSize, std::uint8_t{0});
    CompoundStream& general = *file->streams[StreamGeneral];
    const std::size_t size = static_cast<std::size_t>(Db_HeaderSize(version));
    std::size_t done = 0;
    Db_Retry(*file, [&] { return general.SetSize(size); });
    Db_Retry(*file, [&] { return general.WriteAt(0, header.At(0), size, done); });
    if (done < size) Error(ErrorFileFault);
    if (!Db_HasSourceIndex(version)) {
        file->streams[StreamSourceIndex].reset();
        Db_DestroyElement(*file, "SOURCE.NDX");
    }
    Db_Retry(*file, [&] { return file->storage->Commit(); });
    Db_CloseStorage(*file);
    file.reset();
}
