// The repair of pictures, objects and notes that have lost their owner, or have two.
#include <algorithm>
#include <map>
#include <set>

#include "model/check/check_model.h"
#include "model/kin/raw_links.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"

namespace {

// Every attachment stands in the list of its owner and in no other.
class AttachmentLists {
  public:
    explicit AttachmentLists(FamilyFile& file) : file_(file) {
        for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
            if (n % 64 == 0) WaitBox_CheckAbort();
            if (Ind_IsInUse(file, n)) Read(IndRef(n));
        }
        for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
            if (n % 64 == 0) WaitBox_CheckAbort();
            if (Mrg_IsMrg(file, n)) Read(MrgRef(n));
            // One that names no person or marriage is a style's or the clipboard's, and stays.
            if (Attch_IsAttch(file, n) && (Attch_GetIndOwner(file, n) || Attch_GetMrgOwner(file, n)))
                loose_.insert(n);
        }
    }

    void Mend() {
        FindOwners();
        for (const List& list : lists_) {
            const std::vector<RecordNo> entries = Tidy(list);
            if (entries != WithoutEmptyEnd(list.entries))
                Error_Try([&] { Rec_SetAttchs(file_, list.owner, entries); });
        }
        for (const RecordNo n : loose_) Error_Try([&] { Attach(n); });
    }

  private:
    struct List {
        RecordRef owner;
        std::vector<RecordNo> entries;
    };

    void Read(RecordRef record) {
        Error_Try([&] {
            std::vector<RecordNo> entries = Raw_Attchs(file_, record);
            if (!entries.empty()) lists_.push_back({record, std::move(entries)});
        });
    }

    bool IsAttachment(RecordNo n) const { return n && n < Aux_GetCount(file_) && Attch_IsAttch(file_, n); }

    // First those that agree with a list, then those of which only a list knows.
    void FindOwners() {
        for (const bool agreed : {true, false})
            for (const auto& [owner, entries] : lists_)
                for (const RecordNo n : entries) {
                    if (!IsAttachment(n)) continue;
                    if (agreed && Raw_AttchOwner(file_, n, owner.marriage) != owner.number) continue;
                    if (!owners_.emplace(n, owner).second) continue;
                    loose_.erase(n);
                    if (!agreed)
                        (owner.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(file_, n, owner.number);
                }
    }

    static std::vector<RecordNo> WithoutEmptyEnd(std::vector<RecordNo> entries) {
        while (!entries.empty() && !entries.back()) entries.pop_back();
        return entries;
    }

    // The list as it should be: the note, the preferred ones, and each of the owner's once.
    std::vector<RecordNo> Tidy(const List& list) {
        constexpr std::size_t fixed = AttchFixedPositions;
        std::vector<RecordNo> entries(fixed);
        std::set<RecordNo> seen;
        for (std::size_t i = 0; i < list.entries.size(); ++i) {
            const RecordNo n = list.entries[i];
            if (i > 0 && i < fixed) continue;
            if (!IsAttachment(n) || owners_[n] != list.owner || !seen.insert(n).second) continue;
            const int type = Attch_GetType(file_, n);
            if (!entries[0] && (type == AttchNote || (i == 0 && type == AttchNone)))
                entries[0] = n;
            else
                entries.push_back(n);
        }
        for (std::size_t i = 1; i < std::min(list.entries.size(), fixed); ++i)
            if (std::find(entries.begin() + fixed, entries.end(), list.entries[i]) != entries.end())
                entries[i] = list.entries[i];
        return WithoutEmptyEnd(std::move(entries));
    }

    // To the owner that it names, of whom no list knew. Without him nobody can reach it.
    void Attach(RecordNo n) {
        const RecordNo individual = Attch_GetIndOwner(file_, n), marriage = Attch_GetMrgOwner(file_, n);
        const RecordRef owner = marriage ? MrgRef(marriage) : IndRef(individual);
        if (marriage ? !Mrg_IsMrg(file_, marriage) : !Ind_IsInUse(file_, individual))
            return Attch_Delete(file_, n);
        const bool note = Attch_GetType(file_, n) == AttchNote && !Rec_HasNote(file_, owner);
        const int end = std::max(Rec_GetAttchCount(file_, owner), AttchFixedPositions) + 1;
        Rec_SetAttch(file_, owner, note ? AttchNotePosition : end, n);
    }

    FamilyFile& file_;
    std::vector<List> lists_;
    std::set<RecordNo> loose_;  // in no list
    std::map<RecordNo, RecordRef> owners_;
};

}  // namespace

void Check_MendAttachments(FamilyFile& file) { AttachmentLists(file).Mend(); }
