/*
 * Reads the list of sources from a disc's database and gets the user to put the wanted disc in.
 * Loading takes the disc's attributes, then packs each record of the sources part into the byte
 * form that NsSource_Parse reads, so discs and the server share one parser. Asking is a loop: open
 * what is in the drive, let Complaint judge it, show its text, wait, look again. NsDiscWatch
 * stands apart and only compares disc ids.
 */
#include "namesearch/sources/source_disc.h"

#include <thread>

#include "cddb/cd_disc.h"
#include "namesearch/sources/source_record.h"
#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "texts/namesearch.h"

namespace {

// Discs that call their list 6 have the one that reports know as 19.
std::uint32_t ListVersion(std::uint32_t stored) { return stored == NsOldestList ? 19 : stored; }

template <class Read>
auto Insist(Read read) {
    // Error stands in the loop's step, so it runs after a failed reading, and its return means
    // another try. A value of 0 counts as read.
    for (;; Error(ErrorDiscAttribute, 1))
        if (auto value = read()) return *value;
}

int FindPart(const CdDb& disc, CdPartKind kind) {
    for (int part = 0; part < disc.PartCount(); ++part)
        if (disc.PartKind(part) == kind) return part;
    Error(ErrorDiscField);
}

std::string ReadField(const CdDb& disc, int part, int record, int field) {
    constexpr std::size_t first_size = 1024, largest = 32768;
    const int slot = disc.FieldSlot(part, record, field);
    // Tries six sizes, 1024, 2048 and so on to 32768, and goes on only while the buffer is called
    // too small.
    for (std::size_t size = first_size; size <= largest; size *= 2) {
        std::string text(size, '\0');
        const int result = disc.GetFieldText(part, record, slot, text);
        if (result == CdDone) return text.c_str();
        if (result != CdBufferTooSmall) break;
    }
    Error(ErrorDiscField);
}

Bytes BuildInfoRecord(const CdDb& disc, int part, int number) {
    Bytes record;
    Bytes_Put16(record, number);
    Bytes_PutText(record, ReadField(disc, part, number - 1, NsIdField));
    for (int field = NsFirstField; field < NsLayoutField; ++field)
        Bytes_PutText(record, ReadField(disc, part, number - 1, field));
    // Takes the place of field 159, which isn't read from a disc, and makes up the 20 texts: 38,
    // the 18 from 141 to 158, and this.
    Bytes_PutText(record, {});
    return record;
}

// 0 when it is the one.
int Complaint(const CdDb* disc, const NsWantedDisc& wanted, bool was_readable) {
    const std::uint32_t version = disc ? ListVersion(disc->GetNumber(CdListVersion).value_or(0)) : 0;
    // Adding was_readable picks the text id after the chosen one, so in the table each of these
    // two texts must be followed by its variant for a disc that was seen.
    if (version == 0 || disc->GetKind() != CdKindNameIndex)
        return (wanted.sequence ? Text::InsertThisDisc : Text::InsertAnyDisc) + was_readable;
    // A stored 6 counts as 19 here and passes; a 5 is too old.
    if (!wanted.sequence) return version >= NsOldestList ? 0 : Text::DiscTooOld;
    if (version != wanted.version) return Text::OtherEdition;
    if (static_cast<int>(disc->GetNumber(CdDiscSequence).value_or(0)) == wanted.sequence) return 0;
    return was_readable ? Text::OtherDiscOfSet : Text::InsertThisDisc;
}

bool UserGoesOn(const std::u16string& complaint) {
    while (Message_Show(complaint, MessageOkCancel | MessageWarning, AnswerCancel) != AnswerOk)
        if (Message_Show(String_Load(Text::ReallyGiveUp),
                         MessageYesNo | MessageQuestion | MessageSecondIsDefault, AnswerYes) == AnswerYes)
            return false;
    return true;
}

bool WaitForDisc(std::chrono::milliseconds patience) {
    const WaitBoxScope box(Text::WaitingForDisc);
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!CdDisc_CurrentId()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        WaitBox_CheckAbort();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}

}  // namespace

NsReport NsDisc_LoadSources(const CdDb& disc) {
    const auto number = [&](CdAttribute attribute) {
        return Insist([&] { return disc.GetNumber(attribute); });
    };
    const auto text = [&](CdAttribute attribute) {
        return Insist([&] { return disc.GetString(attribute); });
    };
    NsReport list;
    list.version = ListVersion(number(CdListVersion));
    // Disc 117 that is third in its set gives 117 - 3 + 1 = 115.
    list.first_disc_number = static_cast<std::uint16_t>(number(CdDiscNumber) - number(CdDiscSequence) + 1);
    list.disc_count = static_cast<std::uint8_t>(number(CdDiscCount));
    list.size_figure =
        static_cast<std::uint32_t>(disc.PartLastRecord(FindPart(disc, CdPartNames)) * list.disc_count);
    list.disc_letters = text(CdDiscLetters);
    list.index_title = text(CdTitle);
    const int part = FindPart(disc, CdPartSources);
    const auto count = static_cast<std::uint8_t>(
        Insist([&] { return disc.StepRecord(part, disc.PartLastRecord(part), true, -1); }) + 1);
    for (int n = 1; n <= count; ++n)
        list.sources.push_back(NsSource_Parse(BuildInfoRecord(disc, part, n), list.version));
    return list;
}

std::unique_ptr<CdDb> NsDisc_Ask(const NsWantedDisc& wanted) {
    if (!CdDb_IsSessionOpen()) CdDisc_StartEngine();
    // The first round doesn't wait, so a fitting disc already in the drive is taken without a
    // message. Later rounds start with what WaitForDisc saw, which chooses the wording.
    for (bool was_readable = false;; was_readable = WaitForDisc(wanted.patience)) {
        std::unique_ptr<CdDb> disc = CdDisc_CurrentId() ? CdDb_Open(CdDisc_FindDrive()) : nullptr;
        const int complaint = Complaint(disc.get(), wanted, was_readable);
        if (!complaint) return disc;
        disc.reset();  // so that it can be taken out
        if (!UserGoesOn(Text_Format(String_Load(complaint), {wanted.label}))) return nullptr;
    }
}

void NsDiscWatch::RememberDisc() { id_ = CdDisc_CurrentId().value_or(u""); }
// An optional without a value differs from every string, so an empty drive counts as a change even
// if it was empty before.
bool NsDiscWatch::DiscChanged() const { return CdDisc_CurrentId() != id_; }
