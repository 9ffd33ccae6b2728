/*
 * Copies people from one family file to another with their marriages, sources and attachments, if
 * need be in an older format. Db_CopyMarked runs a PeopleCopier, which reserves the numbers of all
 * copies first, so that links can name people who haven't been written yet. Sources come before
 * people, and marriages and attachments follow when a person first leads to them. The answer
 * translates old record numbers into new ones, and the steps that copy preferences, styles and
 * other modules' data rely on it. Db_FindLosses works apart from this and counts what an older
 * format would drop or change.
 */
#include "model/copy/copy_people.h"

#include <algorithm>
#include <memory>
#include <unordered_map>

#include "model/copy/copy_record.h"
#include "model/facts/default_labels.h"
#include "model/facts/facts.h"
#include "model/facts/label_record.h"
#include "model/journal/journal.h"
#include "model/kin/link_lists.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/progress.h"
#include "platform/base/system.h"
#include "storage/books/books.h"
#include "storage/file/old_formats.h"
#include "storage/file/preferences.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"
#include "storage/styles/style_defaults.h"

namespace {

constexpr int last_fixed_format = 29;  // up to here everybody is copied and keeps the number
constexpr int first_with_sources = 29;

using RecordMap = std::unordered_map<RecordNo, RecordNo>;

// What becomes of the records, as long as somebody asks for it.
struct Numbers {
    // Turns a record number into its rank among the chosen people and back. It stays as
    // constructed when numbers are kept, and rank and number must then be the same.
    MarkIndex index;
    RecordNo first = 0;  // of the copies
    // A marriage that was looked at and not copied is entered with 0; an attachment that wasn't
    // copied has no entry.
    RecordMap marriages, attachments;
};

// The lists of facts that formats 28 and 29 have fixed places for; the user chose them in style
// PermVkwExport.
OldFact ChosenFact(const FamilyFile& source, FIELDCODE code) {
    constexpr int individual_facts = IND_DATE_14 - IND_DATE_2 + 1;
    const int row = code <= IND_DATE_14 ? code - IND_DATE_2 + 1 : individual_facts + code - MRG_DATE_0;
    const std::uint32_t chosen = Style_GetValue(source, Style_GetPermanent(source, PermVkwExport),
                                                Opt::Field | static_cast<std::uint32_t>(row));
    // The low 16 bits are the field code and the rest is the occurrence: 0x00020105 means code
    // 0x105, occurrence 2. Code 0 means that nothing was chosen, and callers skip the place.
    return {static_cast<FIELDCODE>(chosen & 0xFFFF), static_cast<int>(chosen >> 16)};
}

// Good for one run, as its maps and counters are never reset. It only refers to both files and the
// options, which must outlive it.
class PeopleCopier {
  public:
    PeopleCopier(const FamilyFile& source, FamilyFile& target, const CopyPeople& how)
        : source_(source), target_(target), how_(how), numbers_(std::make_shared<Numbers>()) {
        if (!keeps_numbers_) numbers_->index = MarkIndex(source);
        record_.version = how.version;
        // A pointer to a map that is still empty: CopySources has to fill it before the first
        // person is copied. It also ties record_ to this object, so the copier mustn't be copied
        // or moved.
        record_.sources = &sources_;
        if (IsFixed()) record_.old_facts = [&source](FIELDCODE code) { return ChosenFact(source, code); };
    }

    CopiedPeople Copy() {
        const RecordNo end = std::max<RecordNo>(Ind_GetTableSize(source_), 1);  // a new file has no table
        const RecordNo last = end - 1, count = numbers_->index.UpTo(last);
        steps_ = SourceNdx_GetCount(source_) + count;
        // Reserved in one piece, so a copy's number follows from its rank alone. People 4, 7 and 9
        // with a first number of 101 become 101, 102 and 103.
        if (count) numbers_->first = Ind_NewBlock(target_, count);
        if (IsFixed())
            NameChosenFacts();
        else if (!how_.appending)
            CopyLabels();
        if (how_.version >= first_with_sources) CopySources();
        for (RecordNo rank = 1; rank <= count; ++rank) {
            const RecordNo n = numbers_->index.Nth(rank);
            WaitBox(++step_, steps_);
            if (Ind_IsInUse(source_, n)) {
                CopyIndividual(n);
            } else {
                // A gap among kept numbers has its place in the block too. Giving back just this
                // record leaves everybody after it at the right number.
                Ind_ReleaseRecord(target_, IndividualOf(n));
            }
            Cache_CommitIfSpilled(target_);
        }
        CopiedPeople copied = Answer();
        if (how_.whole_file && !IsFixed()) CopyFile(copied);
        Note_TellGaps(source_, cut_notes_);
        return copied;
    }

  private:
    bool IsFixed() const { return how_.version <= last_fixed_format; }

    // UpTo counts the chosen people up to and including n, and Nth tells whether n is one of them.
    // With 4, 7 and 9 chosen and first 101, 7 has rank 2 and gives 102; 8 has rank 2 as well, but
    // Nth(2) is 7, so the answer is 0. Static, because the answer's functions call it after the
    // copier is gone.
    static RecordNo IndividualIn(const Numbers& numbers, const FamilyFile& source, RecordNo n) {
        if (!Ind_IsInUse(source, n)) return 0;
        const RecordNo rank = numbers.index.UpTo(n);
        return numbers.index.Nth(rank) == n ? numbers.first + rank - 1 : 0;
    }
    // Also of a free record that keeps its place.
    RecordNo IndividualOf(RecordNo n) const {
        return keeps_numbers_ ? numbers_->first + n - 1 : IndividualIn(*numbers_, source_, n);
    }

    CopiedPeople Answer() const {
        const auto look_up = [](const RecordMap& map, RecordNo n) {
            const auto found = map.find(n);
            return found == map.end() ? 0 : found->second;
        };
        // The functions share ownership of the numbers and so work after the copier's end. The
        // source is held by reference and must stay open as long as they are used.
        const std::shared_ptr<const Numbers> numbers = numbers_;
        return {how_.version,
                how_.appending,
                [numbers, &source = source_](RecordNo n) { return IndividualIn(*numbers, source, n); },
                [numbers, look_up](RecordNo n) { return look_up(numbers->marriages, n); },
                [numbers, look_up](RecordNo n) { return look_up(numbers->attachments, n); },
                numbers->first,
                how_.research && !how_.appending && how_.version == CurrentFormatVersion &&
                    Vkw_Edition() != EditionBatch};
    }

    // The user's own names for the facts that every file has.
    void CopyLabels() {
        for (const bool marriage : {false, true})
            for (const FactLabel& label : std::vector(FactLabel_List(source_, marriage)))
                if (label.number >= 2 && label.number <= FactMarriage0 + 2 &&
                    FactLabel_GetText(target_, label.number) != label.text)
                    FactLabel_SetText(target_, label.number, label.text);
    }

    // A fixed place is called after the fact that goes there.
    void NameChosenFacts() {
        constexpr int marriage_slot = IND_DATE_14 - IND_DATE_2 + 1;
        // Slot 0 belongs to IND_DATE_2 and the next ones to the codes after it; the last slot is
        // for MRG_DATE_2. Where nothing was chosen, the target's name stays.
        for (int slot = 0; slot <= marriage_slot; ++slot) {
            const OldFact fact = ChosenFact(source_, slot == marriage_slot ? MRG_DATE_2 : IND_DATE_2 + slot);
            if (fact.code)
                DBPrefsSetLabelSlot(target_, slot, FactLabel_GetText(source_, Fact_Number(fact.code)));
        }
        // The oldest format isn't given preferences. Its programs pass over a record of labels; we find it.
        if (how_.version == OldestWritten) FactLabel_Rebuild(target_, FactLabel_GetDefaults(target_));
    }

    void CopySources() {
        // Follows the index of sources; the loop after it enters 0 for source records that the
        // index lacks. try_emplace leaves the numbers entered here as they are.
        for (std::uint32_t i = 0; i < SourceNdx_GetCount(source_); ++i) {
            const RecordNo source = SourceNdx_GetAt(source_, i), copy = Cite_NewSource(target_);
            Cite_WriteSource(target_, copy, Cite_ReadSource(source_, source));
            sources_[source] = copy;
            WaitBox(++step_, steps_);
        }
        // A deleted source may still have uses. Its number means something else in the target.
        for (RecordNo n = 1; n < Aux_GetCount(source_); ++n)
            if (Aux_GetType(source_, n) == AUX_SRC) sources_.try_emplace(n, 0);
    }

    void CopyIndividual(RecordNo n) {
        // Only the person's ends of the family links are written here. MarriageOf writes the
        // marriage's ends, perhaps long before this person's turn.
        const RecordNo to = IndividualOf(n);
        Ind_CopyToFile(source_, n, target_, to, record_);
        CopyAttachments(IndRef(n), IndRef(to), to);

        const RecordNo preferred = Rec_GetPrefMarriage(source_, n);
        std::vector<RecordNo> marriages;
        // The preference is a position counted from 1, and it shifts when marriages are left out.
        // If the third of three is preferred and the second isn't copied, it becomes 2; if the
        // preferred one itself is missing, the first takes its place.
        int preferred_position = 1;
        for (const RecordNo marriage : Rec_GetMarriages(source_, n)) {
            const RecordNo copy = MarriageOf(marriage);
            if (!copy) continue;
            marriages.push_back(copy);
            if (marriage == preferred) preferred_position = static_cast<int>(marriages.size());
        }
        Links_SetMarriages(target_, to, marriages);
        if (!marriages.empty()) Ind_SetNumber(target_, to, IND_PREF_MRG, preferred_position);

        std::vector<ParentLink> parents = Rec_GetParentLinks(source_, n);
        for (ParentLink& link : parents) link.marriage = MarriageOf(link.marriage);
        std::erase_if(parents, [](const ParentLink& link) { return link.marriage == 0; });
        Links_SetParents(target_, to, parents);
    }

    // The marriage's copy, made when its first member comes along. 0 when it isn't copied: a family of which
    // only one is chosen says nothing about that one. But a family that never had more members is whole.
    RecordNo MarriageOf(RecordNo n) {
        if (!Mrg_IsMrg(source_, n)) return 0;
        // Entering 0 at once settles the case: if the marriage is turned down below, later members
        // get the same answer without another count.
        const auto [known, is_new] = numbers_->marriages.try_emplace(n, 0);
        if (!is_new) return known->second;
        RecordNo husband = 0, wife = 0;
        std::vector<RecordNo> children;
        Links_ReadFamily(source_, n, husband, wife, children);
        const auto exists = [&](RecordNo member) { return Ind_IsInUse(source_, member); };
        // Counted before the numbers are translated in place. Links to people who no longer exist
        // don't count as members. One chosen out of a family of four gives copied 1 and members 4,
        // so it is dropped; a family whose only member is chosen gives 1 and 1 and is copied.
        const auto members = exists(husband) + exists(wife) + std::ranges::count_if(children, exists);
        husband = IndividualIn(*numbers_, source_, husband);
        wife = IndividualIn(*numbers_, source_, wife);
        for (RecordNo& child : children) child = IndividualIn(*numbers_, source_, child);
        std::erase(children, 0);
        const auto copied = (husband != 0) + (wife != 0) + std::ssize(children);
        if (copied < 2 && copied < members) return 0;

        const RecordNo near = husband ? husband : wife, copy = Mrg_New(target_, near);
        numbers_->marriages[n] = copy;
        Mrg_CopyToFile(source_, n, target_, copy, record_);
        Links_SetHusband(target_, copy, husband);
        Links_SetWife(target_, copy, wife);
        Links_SetChildren(target_, copy, children);
        CopyAttachments(MrgRef(n), MrgRef(copy), near);
        return copy;
    }

    void CopyAttachments(RecordRef from, RecordRef to, RecordNo near) {
        std::vector<RecordNo> list(static_cast<std::size_t>(Rec_GetAttchCount(source_, from)));
        for (std::size_t i = 0; i < list.size(); ++i)
            list[i] = Rec_GetAttch(source_, from, static_cast<int>(i) + 1);
        // Only the note's position and those after the fixed ones cause a copy; the other fixed
        // positions merely point to an attachment. Hence two loops: the second can fill such a
        // position with a copy that a later entry brought about, or with 0 if there is none.
        // Positions themselves don't move.
        const auto own = [](std::size_t i) { return i + 1 == AttchNotePosition || i >= AttchFixedPositions; };
        for (std::size_t i = 0; i < list.size(); ++i)
            if (own(i) && list[i]) CopyAttachment(list[i], to, near);
        for (std::size_t i = 0; i < list.size(); ++i) {
            const auto copy = numbers_->attachments.find(list[i]);
            Rec_SetAttch(target_, to, static_cast<int>(i) + 1,
                         copy == numbers_->attachments.end() ? 0 : copy->second);
        }
    }

    void CopyAttachment(RecordNo n, RecordRef owner, RecordNo near) {
        if (n >= Aux_GetCount(source_) || !Attch_IsAttch(source_, n) || numbers_->attachments.contains(n))
            return;
        const RecordNo copy = Attch_Create(target_, near);
        numbers_->attachments[n] = copy;
        Attch_CopyToFile(source_, n, target_, copy);
        // Taken through the old date form and back, the same conversion by which Db_FindLosses
        // counts changed dates.
        if (IsFixed()) Attch_SetDate(target_, copy, DateNew(DateOld(Attch_GetDate(source_, n))));
        (owner.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(target_, copy, owner.number);
        const FILEID object = Attch_GetObj(source_, n);
        if (!object) return;
        // The first attachment that shows an object brings its copy along; later ones join that
        // one's ring, so the object is copied once.
        const auto [shown, is_new] = objects_.try_emplace(object, copy);
        if (!is_new) return Attch_JoinObjectRing(target_, copy, shown->second);
        if (Attch_GetType(source_, n) == AttchNote) {
            // A note that can't be read whole gets a new stream with the text that was saved, and
            // its owner in the source is remembered for the message at the end. Whole notes take
            // the ordinary way below.
            if (const auto [text, whole] = Note_Salvage(source_, object); !whole) {
                cut_notes_.push_back(Note_GetOwner(source_, n));
                Attch_SetObj(target_, copy, ObjStore_NewFileId(target_, ObjKind::Stream));
                return Note_WriteText(target_, Attch_GetObj(target_, copy), text);
            }
        }
        Attch_CopyObject(source_, n, target_, copy);
    }

    // What belongs to the file as a whole.
    void CopyFile(const CopiedPeople& copied) {
        if (how_.preferences) {
            DBPrefsCopy(source_, target_, &copied);
            Style_CopyPermanentToFile(source_, target_, {copied.individuals, copied.marriages});
        }
        if (!how_.appending) {
            // This is a person's number and has to be translated; it becomes 0 if that person
            // wasn't copied. When appending, the target keeps its own.
            const RecordNo user =
                Style_GetValue(source_, Style_GetPermanent(source_, PermSubmitter), Opt::Individual);
            Style_SetValue(target_, Style_GetPermanent(target_, PermSubmitter), Opt::Individual,
                           copied.individuals(user));
        }
        File_RunCopy(source_, target_, copied);
    }

    // These three must be declared before keeps_numbers_, whose initial value is worked out from
    // them. Numbers are kept in fixed formats, and in a copy that isn't appended if as many people
    // are marked as there are.
    const FamilyFile& source_;
    FamilyFile& target_;
    const CopyPeople& how_;
    // Automatic reference numbers stand on people's papers.
    const bool keeps_numbers_ =
        IsFixed() || (!how_.appending && source_.marks.Count() == Ind_GetCount(source_));
    const std::shared_ptr<Numbers> numbers_;
    SourceMap sources_;
    RecordCopy record_;
    std::unordered_map<FILEID, RecordNo> objects_;  // attachment in the target that shows the object's copy
    std::vector<RecordRef> cut_notes_;              // whose notes can't be read whole
    long long step_ = 0, steps_ = 0;
};

}  // namespace

// The marks decide who comes along except in fixed formats, which take everybody whatever is
// marked.
CopiedPeople Db_CopyMarked(const FamilyFile& source, FamilyFile& target, const CopyPeople& how) {
    const WaitBoxScope progress(how.label);
    return PeopleCopier(source, target, how).Copy();
}

CopiedPeople Db_CopyForOthers(const FamilyFile& source, FamilyFile& target, const CopyForOthers& how) {
    ObjStore_TakeOnlyWhatIsShown(target);
    // First: older versions keep the names of their facts among the preferences, and the copy sets those.
    DBPrefsCopy(source, target);
    const CopiedPeople copied = Db_CopyMarked(
        source, target, {.version = how.version, .label = how.label, .whole_file = false, .research = false});
    // The preferences were copied before any new number was known, so the current person and
    // marriage are set now. Without the person the marriage is 0 too, even if it was copied.
    const RecordNo shown = copied.individuals(DBPrefsGetCurrentInd(source));
    DBPrefsSetCurrentInd(target, shown);
    DBPrefsSetCurrentMrg(target, shown ? copied.marriages(DBPrefsGetCurrentMrg(source)) : 0);
    if (how.people_alone) return copied;
    Style_CopyPermanentToFile(source, target, {copied.individuals, copied.marriages});
    Style_SetValue(target, Style_GetPermanent(target, PermBooks), Opt::CurrentBook, 0);  // until it has come
    for (const FileModule module : {FileModule::Groups, FileModule::Books, FileModule::Pictures})
        File_RunCopy(module, source, target, copied);
    return copied;
}

OldFormatLosses Db_FindLosses(const FamilyFile& file, int version) {
    OldFormatLosses losses;
    if (version < CurrentFormatVersion)
        losses.journal_items = std::ranges::count(JournalReader(file).Records(), TodoOwn, &TODOREC::Type);
    if (version > last_fixed_format) return losses;
    const auto count_date = [&](DateValue date) { losses.dates += DateNew(DateOld(date)) != date; };
    const auto count_facts = [&](RecordRef record, FIELDCODE first, FIELDCODE last) {
        for (FIELDCODE code = first; code <= last; ++code) {
            // The first two codes of each range stand for themselves; from the third on, the fact
            // chosen for the place is examined, since that is what would be written there.
            const OldFact fact = code < first + 2 ? OldFact{code} : ChosenFact(file, code);
            if (fact.code) count_date(Fact_GetDate(file, record, fact.code, fact.occurrence));
        }
    };
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        losses.names_with_sources += version < first_with_sources && Cite_HasAny(file, IndRef(n), IND_NAME);
        count_facts(IndRef(n), IND_DATE_0, IND_DATE_14);
    }
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (Mrg_IsMrg(file, n))
            count_facts(MrgRef(n), MRG_DATE_0, MRG_DATE_2);
        else if (Attch_IsAttch(file, n) && (Attch_GetIndOwner(file, n) || Attch_GetMrgOwner(file, n)))
            count_date(Attch_GetDate(file, n));
    }
    // The first book loses each of its items and every further book counts as one: five items and
    // two more books make 7.
    for (std::size_t i = 0; i < Book_Count(file); ++i)
        losses.views += i ? 1 : std::ssize(Book_GetItems(file, Book_GetAt(file, i)));
    return losses;
}

void Db_MarkEverybody(FamilyFile& file) {
    file.marks.Clear();
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        if (Ind_IsInUse(file, n)) file.marks.Set(n, true);
}

void Db_CopyEverybody(FamilyFile& source, FamilyFile& target) {
    // Replaces the marks that the source had and doesn't restore them. With everybody marked, a
    // copy that isn't appended keeps all reference numbers, gaps included.
    Db_MarkEverybody(source);
    Db_CopyMarked(source, target, {.preferences = true});
}
