// The tests of attachments and of the pictures, notes and objects that they show.
#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "platform/base/progress.h"
#include "storage/check/check_context.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"

namespace {

constexpr int highest_type = 7, highest_object_type = 9, highest_owner_kind = 3;
constexpr int kind_storage = 1, kind_stream = 2;          // of a container's elements
constexpr int IdsAt = 4, CountAt = 40, IdsPerRecord = 6;  // of a record of released ids

void (*object_test)(CheckContext&, FILEID, RecordNo) = nullptr;

// Types whose object is a storage in the container. A note is a stream, and AttchNone counts as no
// storage either.
bool IsStorageType(int type) { return type == AttchOle || type == 3 || type == 4 || type == 6 || type == 7; }

// Compares three views of the objects: what the attachments show, what the lists of released ids
// hold, and what the container stores. The methods build on one another: FindElements fills
// `stored`, FindAttachments fills `shown`, CheckIdList needs `shown` and fills `free`, and
// CheckReserved may move `next`. Rejoin and CheckStored rely on all of these. `stored` points into
// `elements`, which must not change after FindElements.
struct Objects {
    CheckContext& context;
    std::map<FILEID, std::vector<RecordNo>> shown = {};  // by which attachments
    std::unordered_set<FILEID> free = {};                // ids of the two lists
    std::vector<CompoundElement> elements = context.file.storage->Elements();
    std::unordered_map<FILEID, const CompoundElement*> stored = {};

    const FamilyFile& file = context.file;
    // The first id not yet given out. After an undo the committed number counts, so the streams of
    // the undone action lie at or above it, where IsExpected accepts them.
    FILEID next =
        file.header.GetFileId(Cache_GetUndoState(file) == UndoUndone ? HdrCommittedFileId : HdrNextFileId);

    // The id is the first argument of each message; `more` supplies the places behind it.
    void Report(int test, std::u16string_view message, FILEID id, std::vector<TextArg> more = {}) {
        std::vector<TextArg> arguments = {ObjStore_PlainName(id)};
        arguments.insert(arguments.end(), more.begin(), more.end());
        Check_LogError(context, test, message, arguments);
    }

    void FindElements() {
        for (const CompoundElement& element : elements)
            if (const auto id = ObjStore_ParseStreamName(element.name)) stored[*id] = &element;
    }

    // Everybody who shows an object is on its ring, and nobody else.
    bool IsRing(const std::vector<RecordNo>& members) const {
        RecordNo n = members.front();
        for (std::size_t i = 0; i < members.size(); ++i) {
            n = Attch_GetObjOther(file, n);
            if (!std::ranges::binary_search(members, n)) return false;
            if (n == members.front()) return i + 1 == members.size();
        }
        return false;
    }

    // Who shows the same object shows the same kind of thing. The first that knows its kind is believed.
    void CheckSameKind(const std::vector<RecordNo>& members) {
        const auto known =
            std::ranges::find_if(members, [&](RecordNo n) { return Attch_GetType(file, n) != AttchNone; });
        // When nobody knows the kind, the first member is the model. All types are then equal, and
        // CheckStored finds the type from what is stored.
        const RecordNo model = known == members.end() ? members.front() : *known;
        for (const RecordNo n : members) {
            if (const int type = Attch_GetType(file, n); type != Attch_GetType(file, model)) {
                Check_LogError(context, 31006, u"an ATTCH (%lu) on ring with different ATTCHTYPE (%lu)",
                               {Check_Number(n), Check_Number(type)});
                if (context.fix) Attch_SetType(*context.fix, n, Attch_GetType(file, model));
            }
            if (const int type = Attch_GetObjType(file, n); type != Attch_GetObjType(file, model)) {
                Check_LogError(context, 31007, u"an ATTCH (%lu) on ring with different OBJTYPE (%lu)",
                               {Check_Number(n), Check_Number(type)});
                if (context.fix) Attch_SetObjType(*context.fix, n, Attch_GetObjType(file, model));
            }
        }
    }

    void FindAttachments() {
        // Record 0 stands for none, and so does the id 0 below: an attachment without an object
        // isn't gathered.
        for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
            if (n % 64 == 0) WaitBox_CheckAbort();
            if (!Attch_IsAttch(file, n)) continue;
            if (const FILEID id = Attch_GetObj(file, n)) shown[id].push_back(n);
        }
        // Kinds are compared even where the ring is sound, because the ring tells only who belongs
        // together.
        for (const auto& [id, members] : shown) {
            WaitBox_CheckAbort();
            CheckSameKind(members);
            if (IsRing(members)) continue;
            if (members.size() > 1)
                Report(31012, u"a FILEID (%s) shared by an ATTCH (%lu) on different ring", id,
                       {Check_Number(members[0])});
            else
                Check_LogError(context, 31005, u"an ATTCH (%lu) on ring with different FILEID (%s)",
                               {Check_Number(members[0]), ObjStore_PlainName(id)});
            if (!context.fix) continue;
            // Links each member to the next and the last to the first: with three members, i = 2
            // gives (2 + 1) % 3 = 0. A single member is linked to itself.
            for (std::size_t i = 0; i < members.size(); ++i)
                Attch_SetObjOther(*context.fix, members[i], members[(i + 1) % members.size()]);
        }
    }

    // Follows one list of released ids. A record holds the number of the next one in its first 4
    // bytes, then six ids of 6 bytes from offset 4, which end at 4 + 6 * 6 = 40, where the count
    // is.
    void CheckIdList(HeaderField list, int base) {
        for (RecordNo n = file.header.Get32(list), last = 0; n; last = n, n = Load32(Aux_Get(file, n))) {
            // Ends the list in front of the record `n`: the record before gets the link 0, or the
            // header does when `n` is the first. All that follows is given up as well.
            const auto cut = [&] {
                if (!context.fix) return;
                if (last) return Store32(Aux_GetForWrite(*context.fix, last), 0);
                context.fix->header.Set32(list, 0);
            };
            // Tested before anything in the record is read. As it refuses a record that was used
            // already, a list that runs in a circle also ends here.
            if (!Aux_CheckRef(context, n, FILEID_FIDFREE, base)) return cut();
            const int count = Aux_Get(file, n)[CountAt];
            const auto report = [&](int offset, std::u16string_view message) {
                Check_LogError(context, base + offset, message, {Check_Number(n), Check_Number(count)});
            };
            if (count == 0) report(1, u"FIDLISTRECORD (%lu) with zero FILEIDs");
            if (count > IdsPerRecord) report(2, u"FIDLISTRECORD (%lu) with too many FILEIDs (%u)");
            // Only the first record may be partly filled. A later one that isn't full is reported,
            // but its ids are still read and the list isn't cut for it.
            if (last && count != IdsPerRecord) report(3, u"FIDLISTRECORD (%lu) that is not full");
            // With such a count the ids can't be read: too large a one would lead past the six
            // places.
            if (count == 0 || count > IdsPerRecord) return cut();
            for (int i = 0; i < count; ++i) {
                const FILEID id = LoadFileId(Aux_Get(file, n) + IdsAt + 6 * i);
                const bool in_range = id != 0 && id <= file.header.GetFileId(HdrFileIdLimit);
                if (!in_range) {
                    Report(base + 5, u"FILEID %s out of legal range", id);
                } else if (shown.contains(id)) {
                    Report(base + 6, u"a FILEID (%s) shared by an ATTCH (%lu) on different ring", id,
                           {Check_Number(shown[id].front())});
                } else if (!free.insert(id).second) {
                    Report(base + 6, u"a FILEID (%s) found in a free list", id);
                } else {
                    continue;
                }
                // Only a few ids are lost with the list.
                return cut();
            }
        }
    }

    // Ids from `next` to the limit have their streams already. A file that never reserved any has no limit.
    void CheckReserved() {
        FILEID highest = 0;
        // Only ids that have a stream count here. A damaged, much too high number in an attachment
        // must not push `next` upward.
        for (const auto& [id, members] : shown)
            if (stored.contains(id)) highest = std::max(highest, id);
        if (highest >= next) {
            Report(31011, u"FILEID %s out of legal range", highest);
            // Ids in use must lie below `next`, or one could be given out twice. With 100 as
            // `next` and 120 in use, it becomes 121, in the header and for the tests that follow.
            if (context.fix) context.fix->header.SetFileId(HdrNextFileId, next = highest + 1);
        }
        const FILEID limit = file.header.GetFileId(HdrFileIdLimit);
        // A limit of next - 1 is sound and means that no reserved ids are left. Only a lower one
        // is raised: with 121 as `next`, 110 becomes 120.
        if (limit && limit + 1 < next) {
            Report(40301, u"FILEID %s out of legal range", limit);
            if (context.fix) context.fix->header.SetFileId(HdrFileIdLimit, next - 1);
        }
        for (FILEID id = next; id <= limit; ++id) {
            if (stored.contains(id)) continue;
            Report(40112, u"FILEID %s has no stream/storage in VKW file", id);
            // The reserve must have no gap, so it ends before the first missing stream: with 100
            // as `next`, 131 as limit and 110 missing, the limit becomes 109. Looking further
            // would tell nothing new.
            if (context.fix) context.fix->header.SetFileId(HdrFileIdLimit, id - 1);
            return;
        }
    }

    // Empty streams from `next` on wait for their use, and what an undone action made waits for its redo.
    bool IsExpected(FILEID id) const {
        if (shown.contains(id) || free.contains(id)) return true;
        const CompoundElement& element = *stored.at(id);
        return id >= next &&
               (Cache_GetUndoState(file) == UndoUndone || (element.kind == kind_stream && element.size == 0));
    }

    // An attachment whose object is missing, and an object that nobody shows: when there is one of each kind,
    // they belong together.
    void Rejoin() {
        for (const int kind : {kind_storage, kind_stream}) {
            std::vector<FILEID> missing, lost;
            // The first member's type stands for all, since CheckSameKind has made them alike. One
            // without a type is sought among the streams.
            for (const auto& [id, members] : shown) {
                if (!stored.contains(id) &&
                    IsStorageType(Attch_GetType(file, members[0])) == (kind == kind_storage))
                    missing.push_back(id);
            }
            // An empty stream is no candidate: it holds nothing that an attachment could have
            // lost.
            for (const auto& [id, element] : stored)
                if (!IsExpected(id) && element->kind == kind && (kind == kind_storage || element->size))
                    lost.push_back(id);
            // With two missing and one lost, nothing tells which belongs to which, so none is
            // joined.
            if (missing.size() != 1 || lost.size() != 1) continue;
            for (const RecordNo n : shown[missing[0]]) Attch_SetObj(*context.fix, n, lost[0]);
            // `shown` must follow the change, or CheckStored would still find the old id missing
            // and delete these attachments.
            shown[lost[0]] = shown[missing[0]];
            shown.erase(missing[0]);
        }
    }

    // Goes both ways: first from each stored object to its attachments, then from each id shown to
    // its object. What Rejoin has brought together passes both.
    void CheckStored() {
        std::size_t done = 0;
        for (const auto& [id, element] : stored) {
            WaitBox(static_cast<long long>(++done), static_cast<long long>(stored.size()));
            const bool is_storage = element->kind == kind_storage;
            const auto found = shown.find(id);
            if (found == shown.end()) {
                if (IsExpected(id)) continue;
                if (is_storage)
                    Report(41010, u"FILEID %s (a storage) has no reference from any ATTCH", id);
                else
                    Report(41030, u"FILEID %s (a stream) has no reference from any ATTCH", id);
                // What holds data is left where it is.
                if (context.fix && !is_storage && element->size == 0) ObjStore_FreeFileId(*context.fix, id);
                continue;
            }
            const RecordNo attachment = found->second.front();
            const int type = Attch_GetType(file, attachment);
            // The container is believed more than the record: a storage can't be a note, and a
            // stream can be nothing else. This also gives a type back to attachments where
            // Attch_Check had to clear it.
            if (is_storage ? !IsStorageType(type) : type != AttchNote) {
                Report(is_storage ? 41020 : 41040,
                       is_storage ? u"FILEID %s (a storage) and ATTCH (%lu) have illegal ATTCHTYPE (%lu)"
                                  : u"FILEID %s (a stream) and ATTCH (%lu) have illegal ATTCHTYPE (%lu)",
                       id, {Check_Number(attachment), Check_Number(type)});
                if (context.fix)
                    for (const RecordNo n : found->second)
                        Attch_SetType(*context.fix, n, is_storage ? 3 : AttchNote);
            } else if (object_test && is_storage) {
                Check_Subject(context, CheckSubject::Object, id,
                              [&, id = id] { object_test(context, id, attachment); });
            }
        }
        for (const auto& [id, members] : shown) {
            if (stored.contains(id)) continue;
            const RecordNo marriage = Attch_GetMrgOwner(file, members[0]),
                           individual = Attch_GetIndOwner(file, members[0]);
            const CheckScope scope(context,
                                   marriage     ? CheckSubject::Marriage
                                   : individual ? CheckSubject::Individual
                                                : CheckSubject::Attachment,
                                   marriage + individual ? marriage + individual : members[0]);
            Report(CheckObjectGone, u"a note or picture (%s) that isn't in the file", id);
            if (!context.fix) continue;
            for (const RecordNo n : members) {
                Attch_SetObj(*context.fix, n, 0);  // nothing to release
                Attch_Delete(*context.fix, n);
            }
        }
    }
};

}  // namespace

// Without a test entered here, storages are checked only for their type and for being shown.
void Check_SetObjectTest(void (*test)(CheckContext&, FILEID, RecordNo)) { object_test = test; }

void Attch_Check(CheckContext& context, RecordNo n) {
    const FamilyFile& file = context.file;
    const RecordNo texts = Attch_GetTextChain(file, n);
    // Line_Check reads the texts, so it runs only on a chain that proved sound. Chain_Check uses
    // 30011 to 30017 and Line_Check 30018 and 30019. If either fails, a repair drops the texts as
    // a whole.
    if (!(Chain_Check(context, texts, ATTCH_CAPTION, 30010, 2) &&
          Line_Check(context, texts, ATTCH_CAPTION, 3, 30010)) &&
        context.fix) {
        Attch_ForgetTexts(*context.fix, n);
    }
    if (!Check_DateValue(context, ATTCH_DATE_ORIGIN, 30020, Attch_GetDate(file, n)) && context.fix)
        Attch_SetDate(*context.fix, n, DateEmpty);
    const auto range = [&](int test, FIELDCODE field, int value) {
        Check_LogError(context, test, u"out-of-range %s (%lu)",
                       {Check_FieldLabel(context, field), static_cast<long long>(value)});
    };
    if (const int type = Attch_GetType(file, n); type > highest_type) {
        range(30031, ATTCH_TYPE, type);
        // What is stored tells the type later on.
        if (context.fix) Attch_SetType(*context.fix, n, AttchNone);
    }
    if (const int type = Attch_GetObjType(file, n); type > highest_object_type) {
        range(30041, ATTCH_OBJ_TYPE, type);
        if (context.fix) Attch_SetObjType(*context.fix, n, 0);
    }
    if (const int kind = Attch_GetOwnerKind(file, n); kind > highest_owner_kind) {
        Check_LogError(context, 30092, u"an out-of-range ATTCHOWNER (%u)", {Check_Number(kind)});
        // Whoever lists it gets it back when the links are mended.
        if (context.fix) Attch_SetIndOwner(*context.fix, n, 0);
    }
}

void Check_Objects(CheckContext& context) {
    // When something can't be read outside the object test, the whole pass ends with one finding
    // about the file, and the steps behind it are left out.
    Check_Subject(context, CheckSubject::File, 0, [&] {
        Objects objects{context};
        objects.FindElements();
        objects.FindAttachments();
        objects.CheckIdList(HdrFreedFileIds, 40100);
        objects.CheckIdList(HdrPendingFileIds, 40200);
        objects.CheckReserved();
        // Has to come before CheckStored, which deletes attachments whose object is missing and so
        // would leave nothing to join.
        if (context.fix) objects.Rejoin();
        objects.CheckStored();
    });
}
