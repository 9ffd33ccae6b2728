/*
 * Brings people, families and sources from an older database into the open file. Run makes the
 * passes in a fixed order and leaves the reading of single records to functions such as ReadPerson
 * and ReadFamily. The first two passes create the people and families and fill person_of_ and
 * family_of_, which turn old numbers into record numbers; only then can the later passes refer to
 * anybody through PersonOf and FamilyOf. The other functions join names, notes and places and
 * shorten what is too long.
 */
#include "exchange/oldformats/db_common.h"

#include "exchange/import_common.h"
#include "model/facts/own_labels.h"
#include "model/kin/family_ops.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/pages/undo.h"
#include "texts/exchange.h"

namespace {

constexpr std::uint8_t kDeleted = 'D', kDivorced = 'Y';
constexpr std::size_t kSurname = 3, kLongestPlace = 256;

bool IsSuffix(std::u16string_view title) {
    for (int text = Text::FirstSuffix; text <= Text::LastSuffix; ++text)
        if (Locale_StringCompare(title, String_Load(text), IgnoreCase) == 0) return true;
    return false;
}

RecordNo LookUp(const std::vector<RecordNo>& table, std::uint32_t number) {
    // A number past the table refers to a record that the database doesn't hold: with ten people,
    // 10 is found and 11 ends in the error.
    if (number >= table.size()) Error(ErrorDatabaseCut);
    return table[number];
}

}  // namespace

std::u16string Db_JoinNameParts(const DbParts& parts, std::u16string_view separator, bool mark_last) {
    std::u16string text;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        // An empty surname is still marked, as two backslashes, to tell that none of the other
        // words is the surname.
        const bool marked = mark_last && i == kSurname;
        if (parts[i].empty() && !marked) continue;
        text.append(text.empty() ? u"" : separator).append(marked ? u'\\' + parts[i] + u'\\' : parts[i]);
    }
    return text;
}

void DbNoteText::Add(std::u16string_view text) {
    cut_ |= text_.size() + text.size() > limit_;
    // Text that goes over the limit is taken up to it, except a line break, which is left out
    // whole: with one place free, no lone return is added.
    if (!cut_ || !text.starts_with(u'\r')) text_ += text.substr(0, limit_ - text_.size());
}

// The state outlives the call, so a line may run on into the next block. Without returns_, the
// bytes A, 0, 0, B give two lines, and A, 0, 1, B put an empty line between them. With returns_,
// the breaks come from the returns, and the two zeros add nothing. Another byte after a line's 0
// ends the text, as does a 0 or 1 where a line should start.
void DbNoteText::AddBlock(const FileRecord& block, std::size_t from) {
    for (std::size_t at = from; at < block.bytes().size() && !cut_; ++at) {
        const std::uint8_t byte = block.Byte(at);
        if (returns_ && byte == '\r') {
            Add(u"\r\n");
            state_ = InLine;
        } else if (state_ == BehindLine) {
            if (byte > 1) return;
            Add(byte ? u"\r\n\r\n" : returns_ ? u"" : u"\r\n");
            state_ = AtStart;
        } else if (byte > 1) {
            Add(std::u16string(1, block.Decode(byte)));
            state_ = InLine;
        } else if (byte == 0 && state_ == InLine) {
            state_ = BehindLine;
        } else {
            return;
        }
    }
}

template <class Each>
void DbImport::Pass(int label, int from, std::size_t count, Each each) {
    constexpr int share = 20;
    WaitBox_SetLabel(label);
    WaitBox_SetRange(from, from + share);
    // Old numbers start at 1, so the callbacks get 1 up to and including count.
    for (std::uint32_t n = 1; n <= count; ++n) {
        WaitBox(n, static_cast<long long>(count));
        each(n);
        Cache_CommitIfSpilled(file);
    }
}

OldImported DbImport::Run() {
    const WaitBoxScope progress(first_label_);
    if (is_new) DBPrefsSetLdsLayout(file, true);
    ReadSubmitter();
    Pass(first_label_, 0, CountPeople(), [&](std::uint32_t n) {
        const std::uint8_t letter = SexLetter(n);
        // A deleted person gets 0 but keeps the place, so that the index stays equal to the old
        // number. This needs a table that already holds an entry for number 0.
        person_of_.push_back(letter == kDeleted ? 0
                                                : NewPerson(letter == 'M'   ? SexMale
                                                            : letter == 'F' ? SexFemale
                                                                            : SexUnknown));
    });
    Pass(first_label_ + 1, 20, CountFamilies(),
         [&](std::uint32_t n) { family_of_.push_back(StatusLetter(n) == kDeleted ? 0 : NewFamily()); });
    ReadSources();
    Pass(first_label_ + 2, 40, CountPeople(), [&](std::uint32_t n) {
        if (person_of_[n]) ReadPerson(n, person_of_[n]);
    });
    Pass(first_label_ + 3, 60, CountFamilies(), [&](std::uint32_t n) {
        if (!family_of_[n]) return;
        ReadFamily(n, family_of_[n]);
        if (StatusLetter(n) == kDivorced) Mrg_SetStatus(file, family_of_[n], StatusDivorced);
        Rec_SortChildrenByBirth(file, family_of_[n]);
    });
    Pass(Text::SortingFamilies, 80, people.size(),
         [&](std::uint32_t n) { Rec_SortMarriagesByDate(file, people[n - 1]); });
    SetCurrent();
    return Finish(true);
}

RecordNo DbImport::PersonOf(std::uint32_t number) const { return LookUp(person_of_, number); }
RecordNo DbImport::FamilyOf(std::uint32_t number) const { return LookUp(family_of_, number); }
FIELDCODE DbImport::FactOf(GedTag tag) { return FactNamed(Ged_TagFactName(tag), tag == GedSLGS); }

void DbImport::StoreName(RecordNo individual, DbParts parts, const std::u16string& title) {
    for (std::u16string& part : parts) part = Name_CollapseBlanks(part);
    // Without the marks, the last word alone would be taken for the surname.
    const bool marked = parts[kSurname].empty() ? !Db_JoinNameParts(parts, u" ").empty()
                                                : parts[kSurname].find(u' ') != std::u16string::npos;
    std::u16string name = Db_JoinNameParts(parts, u" ", marked);
    const auto shorten_to = [&](const std::u16string& shorter) {
        Warn(u'"' + name + String_Load(Text::ShortenedTo) + shorter + u'"');
        name = shorter;
    };
    // Given names become initials from the last to the first, just until the name fits. One of two
    // characters or fewer, such as "J.", has nothing to gain.
    for (std::size_t given = kSurname; given-- > 0 && name.size() > NameMaxLength;) {
        if (parts[given].size() <= 2) continue;
        parts[given] = {parts[given][0], u'.'};
        shorten_to(Db_JoinNameParts(parts, u" ", marked));
    }
    // Only a name that is still too long goes to Ged_ShortenName, which gets it with the surname
    // marked in any case.
    if (std::u16string shorter = Db_JoinNameParts(parts, u" ", true);
        name.size() > NameMaxLength && Ged_ShortenName(shorter, NameMaxLength))
        shorten_to(shorter);

    const std::u16string with_suffix = name + u", " + title;
    // A suffix joins the name only if there is a name and the whole fits; otherwise it is kept as
    // a title.
    const bool is_suffix = !name.empty() && IsSuffix(title) && with_suffix.size() <= NameMaxLength;
    Ind_SetName(file, individual, IND_NAME, Name_SetText(is_suffix ? with_suffix : name));
    if (!is_suffix && !title.empty()) Ind_SetTitle(file, individual, title);
}

void DbImport::StoreId(RecordNo individual, const std::u16string& id) {
    if (const std::u16string trimmed = String_Trim(id); !trimmed.empty())
        Ind_SetRefNum(file, individual, trimmed);
}

void DbImport::StoreNote(RecordRef record, const DbNoteText& note) {
    const std::u16string_view text = note.text();
    // For a text of line breaks alone, npos + 1 is 0 and the note becomes empty.
    Note_Set(file, record, text.substr(0, text.find_last_not_of(u"\r\n") + 1));
    if (note.is_cut()) Warn(record.marriage ? Text::FamilyNoteCut : Text::NoteCut, record);
}

void DbImport::LinkPartners(RecordNo family, std::uint32_t husband, std::uint32_t wife) {
    // A deleted partner yields 0 and isn't linked.
    if (const RecordNo partner = PersonOf(husband)) LinkSpouse(partner, family, true);
    if (const RecordNo partner = PersonOf(wife)) LinkSpouse(partner, family, false);
}

std::u16string DbImport::JoinPlace(RecordRef record, const DbParts& parts) {
    const std::u16string place = Db_JoinNameParts(parts, u", ");
    // The warning carries the whole place, of which the first 256 characters are kept.
    if (place.size() > kLongestPlace) Warn(Text_Format(String_Load(Text::PlaceCut), {NameOf(record), place}));
    return place.substr(0, kLongestPlace);
}
