/*
 * Reads an old DOS file into memory as numbered people and records. The file is a sequence of
 * small records, each with a type, a tag and a number that say which field of which person or
 * record the payload fills. The reader takes them in order, so the record of counts has to come
 * before all data that refer to a number; a field that comes twice mostly keeps its later value.
 * Notes stay in the file and only their positions are kept. Loading ends with a check of all
 * links, on which later users of the data rely.
 */
#include "exchange/oldformats/dos_read.h"

#include <cstdlib>

#include "exchange/oldformats/record_file.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"

namespace {

constexpr int kNewestVersion = 4;
// A head has one byte each for type and tag, two for the number and one for the length of the
// payload, which is therefore 255 bytes at most.
constexpr std::size_t kHeadSize = 5, kMostPeople = 4095, kMostRecords = 8191;

enum RecordType {
    TypeControl = 0,
    TypePerson = 1,
    TypeFamily = 2,
    TypeEvents = 4,
    TypeDetails = 5,
    TypeText = 7,
    TypeLabel = 11,
    TypeExtension = 17,
    TypeSubmitter = 21,
    TypeNote = 66,
};
enum ControlTag {
    TagEnd = 1,
    TagVersion = 2,
    TagCounts = 4,
    TagCurrentFamily = 5,
    TagCurrentPerson = 6,
    TagDateFormat = 7,
    TagCutoffYear = 8,
    TagLdsLayout = 9,
    TagSavedBy = 100,
};

// The fields of an extension, by its own tags. A person's record has other tags for them.
enum ExtensionTag {
    // The rest count up from here, so TagFact2Date is 28. The order is part of the file format.
    TagDetails = 19,
    TagEvents,
    TagBirthSource,
    TagFact1Source,
    TagDeathSource,
    TagFact2Source,
    TagFact1Place,
    TagFact2Place,
    TagFact1Date,
    TagFact2Date,
};
// The person's own tag stands on the left. Tag 9 of a person, for instance, is stored as the birth
// source of the extension.
constexpr std::pair<int, ExtensionTag> kExtensionTags[] = {
    {4, TagDetails},     {5, TagEvents},       {9, TagBirthSource},  {10, TagFact1Date},
    {11, TagFact1Place}, {12, TagFact1Source}, {15, TagDeathSource}, {16, TagFact2Date},
    {17, TagFact2Place}, {18, TagFact2Source}};

// By tag, from 1: how long a label may be, and the text that it has at first.
constexpr struct {
    // Applied when a label is read; what is longer gets cut off. A text of 0 means that the label
    // is empty at first.
    std::size_t length;
    int text;
} kLabels[OldLabelCount] = {{8, Text::DosChristening},
                            {8, Text::DosBurial},
                            {8, Text::DosEvent1},
                            {8, Text::DosEvent2},
                            {8, Text::DosEvent3},
                            {8, Text::DosSealed},
                            {10, Text::DosEducation},
                            {10, Text::DosReligion},
                            {10, Text::DosMilitary},
                            {10, Text::DosResidence},
                            {20, 0},
                            {20, 0},
                            {20, 0},
                            {20, 0},
                            {20, 0},
                            {20, 0},
                            {20, 0},
                            {20, 0},
                            {9, Text::DosHusband},
                            {9, Text::DosWife},
                            {3, Text::DosIn},
                            {6, Text::DosAbout},
                            {4, Text::DosAbt},
                            {22, Text::DosOccupation},
                            {22, Text::DosImmigratedFrom},
                            {22, Text::DosNaturalizedAt},
                            {22, Text::DosOtherInformation},
                            {22, Text::DosMarriage},
                            {22, Text::DosMarried}};

// Expects type 0 and tag 0 at the very start, then one of two names. Behind the long one a version
// up to 4 may follow; without digits strtol gives 0, which passes as well.
bool HasSignature(std::string_view start) {
    constexpr std::string_view short_name = "VKeeper", long_name = "Quillantharovex";
    if (start.size() < kHeadSize || start[0] != TypeControl || start[1] != 0) return false;
    // The copy gives strtol a NUL to stop at, and substr copes with a file that is shorter than
    // the length byte says.
    const std::string payload(start.substr(kHeadSize, static_cast<std::uint8_t>(start[4])));
    return payload.starts_with(short_name) ||
           (payload.starts_with(long_name) &&
            std::strtol(payload.c_str() + long_name.size(), nullptr, 10) <= kNewestVersion);
}

// Good for a single Read, which moves the result out.
class Reader {
  public:
    explicit Reader(const std::string& path)
        : file_(path, CodePage::Dos, ErrorNoOldFile, ErrorOldFileDamaged) {
        old_.path = path;
        // Labels that the file doesn't mention keep these defaults, and HasOwnLabel in the
        // conversion compares with the same texts.
        for (int tag = 1; tag <= OldLabelCount; ++tag) old_.labels[tag] = OldFile_DefaultLabel(tag);
    }

    OldFile Read() {
        // Only the end record leads out of this loop in the normal way, so the end of the file
        // alone doesn't count as one.
        for (;;) {
            const FileRecord head = file_.Read(position_, kHeadSize);
            const FileRecord payload = file_.Read(position_ + kHeadSize, head.Byte(4));
            // Has to move on before Take, which expects the position right behind the payload:
            // there a note begins.
            position_ += kHeadSize + head.Byte(4);
            WaitBox(static_cast<long long>(position_), static_cast<long long>(file_.size()));
            if (head.Byte(0) == TypeControl && head.Byte(1) == TagEnd) break;
            Take(head.Byte(0), head.Byte(1), head.Word(2), payload);
        }
        // A file without counts still needs entry 0. The records are only filled if there are
        // none, because extensions made on the way may have carried them beyond the counted
        // number.
        old_.people.resize(person_count_ + 1u);
        if (old_.records.empty()) old_.records.resize(1);
        // A current person out of range is replaced by the first, if there is one. The current
        // family is dropped then too.
        if (old_.current_person > person_count_)
            old_.current_person = person_count_ ? 1 : 0, old_.current_family = 0;
        if (old_.current_family > record_count_) old_.current_family = 0;
        // A member isn't moved on return by itself, so this saves a copy of everything.
        return std::move(old_);
    }

  private:
    // All numbers from the file that serve as indexes into people and records during reading pass
    // through here. 0 is allowed and means none.
    OldNumber AtMost(OldNumber number, OldNumber count) const {
        if (number > count) file_.Fail();
        return number;
    }
    OldNumber PersonIn(const FileRecord& payload) const { return AtMost(payload.Word(0), person_count_); }
    OldNumber RecordIn(const FileRecord& payload) const { return AtMost(payload.Word(0), record_count_); }
    OldInd& Person(OldNumber number) { return old_.people[AtMost(number, person_count_)]; }
    OldRec& Record(OldNumber number) { return old_.records[AtMost(number, record_count_)]; }
    // The fields of an extension may also come in a person's own record. Then one is made behind
    // the counted records, where no number in the file can reach it. Adding it may move all
    // records, so no reference to one may be held across this call.
    OldRec& ExtensionOf(OldInd& person) {
        if (!person.extension) {
            if (old_.records.size() > UINT16_MAX) file_.Fail();
            person.extension = static_cast<OldNumber>(old_.records.size());
            old_.records.emplace_back();
        }
        return old_.records[person.extension];
    }

    void Take(int type, int tag, OldNumber number, const FileRecord& payload) {
        if (type == TypeControl) return TakeControl(tag, payload);
        if (type == TypeLabel && tag >= 1 && tag <= OldLabelCount) {
            // The cut comes first, then the blanks go, then one colon at the end.
            std::u16string& label = old_.labels[tag] = String_Trim(payload.Text(0, kLabels[tag - 1].length));
            if (label.ends_with(u':')) label.pop_back();
        }
        // These texts are in the Windows code page, unlike the others, which are decoded as DOS
        // text. Tags beyond the last slot are ignored.
        if (type == TypeSubmitter && tag < std::ssize(old_.submitter))
            old_.submitter[tag] = FromWindows(payload.bytes().c_str());
        // Number 0 belongs to nobody. It is turned into TypeControl, which has no case here, so
        // the payload is ignored. Labels and the submitter need no number and were dealt with
        // above.
        switch (number ? type : TypeControl) {
            case TypePerson: return TakePerson(Person(number), tag, payload);
            case TypeFamily: return TakeFamily(Record(number), tag, payload);
            case TypeEvents: return TakeEvents(Record(number), tag, payload);
            case TypeDetails: return TakeDetails(Record(number), tag, payload);
            case TypeExtension: return TakeExtension(Record(number), tag, payload);
            case TypeText:
                // A text takes only a number that has no kind yet. It never replaces a family,
                // events or details, nor an earlier text.
                if (OldRec& record = Record(number); record.kind == OldRec::Undefined) {
                    record.kind = OldRec::Text;
                    record.text = payload.Text(0, 42);
                }
                return;
            case TypeNote:
                // The note lies behind the payload, and its length is in there. With a head at
                // 1000 and a payload of 2 bytes it begins at 1007; a length of 600 puts the next
                // head at 1607. The skip is needed for other tags too, or the text would be read
                // as records.
                if (OldInd& person = Person(number); tag == 0) ExtensionOf(person).note = position_;
                position_ += payload.Word(0);
        }
    }

    void TakeControl(int tag, const FileRecord& payload) {
        // Words are signed here: 65535 becomes -1, which the conversion then doesn't take for a
        // cutoff year.
        const auto value = [&] { return int{static_cast<std::int16_t>(payload.Word(0))}; };
        // The second byte is the main version and goes into the upper half: bytes 2 and 4 give
        // 0x40002.
        const auto version = [&] { return std::uint32_t{payload.Byte(1)} << 16 | payload.Byte(0); };
        switch (tag) {
            case TagVersion:
                if (payload.Byte(1) > kNewestVersion) file_.Fail();
                old_.format_version = version();
                // The version of the last save has a record of its own. The flag makes that one
                // win, whichever of the two comes first.
                if (!has_saved_by_) old_.saved_by_version = version();
                break;
            case TagSavedBy:
                old_.saved_by_version = version();
                has_saved_by_ = true;
                break;
            case TagCounts:
                if (!old_.people.empty()) file_.Fail();  // links that were checked would lead anywhere
                person_count_ = AtMost(payload.Word(0), kMostPeople);
                record_count_ = AtMost(payload.Word(4), kMostRecords);
                // One more than counted, as numbers begin at 1 and entry 0 stands for none. Even a
                // count of 0 leaves an entry, so that a second record of counts is noticed above.
                old_.people.resize(person_count_ + 1u);
                old_.records.resize(record_count_ + 1u);
                old_.current_person = old_.current_family = 0;
                break;
            case TagCurrentFamily: old_.current_family = payload.Word(0); break;
            case TagCurrentPerson: old_.current_person = payload.Word(0); break;
            case TagDateFormat:
                // A value out of range leaves the former one in place.
                if (value() >= 1 && value() <= 8) old_.date_format = value();
                break;
            case TagCutoffYear: old_.cutoff_year = value(); break;
            case TagLdsLayout:
                if (value() == 0 || value() == 1) old_.lds_layout = value();
        }
    }

    void TakePerson(OldInd& person, int tag, const FileRecord& payload) {
        // Has to come before the switch: these tags belong to the extension, which is made if the
        // person has none.
        for (const auto& [own_tag, extension_tag] : kExtensionTags)
            if (tag == own_tag) return TakeExtension(ExtensionOf(person), extension_tag, payload);
        switch (tag) {
            case 0: person.name = payload.Text(0, 48); break;
            case 1: person.parents = RecordIn(payload); break;
            case 2: person.next_sibling = PersonIn(payload); break;
            case 3: person.first_family = RecordIn(payload); break;
            case 6: person.reference = payload.Word(0); break;
            case 7: person.birth.date = payload.Long(0); break;
            case 8: person.birth.place = RecordIn(payload); break;
            case 13: person.death.date = payload.Long(0); break;
            case 14: person.death.place = RecordIn(payload); break;
            // The masks keep both values within what the conversion expects, whatever the file
            // holds.
            case 19: person.sex = payload.Word(0) & 3; break;
            case 20: person.tie = payload.Word(0) & 7; break;
            case 23:
                // A 0 doesn't take away an extension that the person already has.
                if (const OldNumber extension = RecordIn(payload)) person.extension = extension;
        }
    }

    // Sets no kind, so the record stays Undefined until the person claims it in
    // OldFile_CheckLinks.
    void TakeExtension(OldRec& record, int tag, const FileRecord& payload) const {
        switch (tag) {
            case TagDetails: record.details = RecordIn(payload); break;
            case TagEvents: record.events = RecordIn(payload); break;
            case TagBirthSource: record.birth_source = RecordIn(payload); break;
            case TagDeathSource: record.death_source = RecordIn(payload); break;
            case TagFact1Source:
            // The comparison is the index: false is 0 for the first fact, true is 1 for the
            // second.
            case TagFact2Source: record.facts[tag == TagFact2Source].source = RecordIn(payload); break;
            case TagFact1Place:
            case TagFact2Place: record.facts[tag == TagFact2Place].place = RecordIn(payload); break;
            case TagFact1Date:
            case TagFact2Date: record.facts[tag == TagFact2Date].date = payload.Long(0);
        }
    }

    // A record of another kind that had this number is gone.
    static void Become(OldRec& record, OldRec::Kind kind) {
        // Records of the same kind aren't cleared, since each payload brings just one field and
        // the fields add up.
        if (record.kind != kind) record = {};
        record.kind = kind;
    }

    void TakeFamily(OldRec& family, int tag, const FileRecord& payload) const {
        // A family displaces whatever had its number. Details give way only to a family, events to
        // both.
        Become(family, OldRec::Family);
        switch (tag) {
            case 0: family.husband = PersonIn(payload); break;
            case 1: family.wife = PersonIn(payload); break;
            case 2: family.first_child = PersonIn(payload); break;
            case 3: family.husbands_next = RecordIn(payload); break;
            case 4: family.wifes_next = RecordIn(payload); break;
            // Three bits, so that the table of marriages in the conversion covers every value.
            case 5: family.status = payload.Word(0) & 7; break;
            case 6: family.reference = payload.Word(0); break;
            case 7: family.marriage.date = payload.Long(0); break;
            case 8: family.marriage.place = RecordIn(payload); break;
            case 9: family.marriage.source = RecordIn(payload); break;
            case 10: family.third_date = payload.Long(0); break;
            case 11: family.text = payload.Text(0, 9);
        }
    }

    void TakeEvents(OldRec& record, int tag, const FileRecord& payload) const {
        if (record.kind == OldRec::Family || record.kind == OldRec::Details) return;
        Become(record, OldRec::Events);
        // Tags 3 to 5 are at the same time the label numbers of the three events: tag 4 fills
        // entry 1, which later goes by label 4.
        if (tag >= 3 && tag <= 5) record.event_dates[tag - 3] = payload.Long(0);
        if (tag >= 6 && tag <= 8) record.event_texts[tag - 6] = payload.Text(0, 9);
    }

    void TakeDetails(OldRec& record, int tag, const FileRecord& payload) const {
        if (record.kind == OldRec::Family) return;
        Become(record, OldRec::Details);
        if (tag == 0) record.height = payload.Word(0);
        if (tag == 1) record.weight = payload.Word(0);
        if (tag >= 2 && tag <= 9) record.text_facts[tag - 2] = RecordIn(payload);
        if (tag == 10) record.text = payload.Text(0, 20);
        // Here too the tag equals the label number. Tag 13 fills entry 2, the condition named by
        // label 13.
        if (tag >= 11 && tag <= 18) record.conditions[tag - 11] = payload.Word(0) & 3;
    }

    const RecordFile file_;
    std::uint64_t position_ = 0;
    OldFile old_;
    // 0 until the record of counts, so that any data before it is refused.
    OldNumber person_count_ = 0, record_count_ = 0;
    bool has_saved_by_ = false;
};

}  // namespace

// The tag must be at least 1 and at most OldLabelCount; there is no test.
std::u16string OldFile_DefaultLabel(int tag) {
    const int text = kLabels[tag - 1].text;
    return text ? String_Load(text) : u"";
}

// Reads no more than a head and the longest payload, 260 bytes, so it is cheap to ask about files
// of other kinds.
bool OldFile_IsOldFile(const std::string& path) {
    return HasSignature(File_ReadStart(path, kHeadSize + UINT8_MAX));
}

OldFile OldFile_Load(const std::string& path) {
    // Tested before the progress box opens, so a file of another kind doesn't make it flash up.
    if (!OldFile_IsOldFile(path)) Error(ErrorNoOldFile);
    const WaitBoxScope progress(Text::ReadingOldFile);
    OldFile old = Reader(path).Read();
    // OldFile_Children and OldFile_Families index without testing numbers, and the conversion
    // follows them freely; nothing may be handed out before this check.
    OldFile_CheckLinks(old);
    return old;
}

void OldFile_StoreSubmitter(const OldFile& old, FamilyFile& file, RecordNo style) {
    constexpr StyleKey keys[] = {Opt::UserFirstName, Opt::UserMiddleName, Opt::UserLastName,
                                 Opt::UserAddress1,  Opt::UserAddress2,   Opt::UserCity,
                                 Opt::UserState,     Opt::UserZip,        Opt::UserCountry,
                                 Opt::UserPhone,     Opt::UserDate};
    // The slot is the tag under which the text was read: 2 is the last name. Empty slots are
    // stored as well.
    for (std::size_t slot = 0; slot < old.submitter.size(); ++slot)
        Style_SetString(file, style, keys[slot], old.submitter[slot]);
}
