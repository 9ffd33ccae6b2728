/*
 * Repairs the family file for a while, marks everybody who can be read, copies them into a new
 * file and takes the repair back. The work marks of the file are used up by this. TakeBack undoes
 * the repair on success and on failure alike; the catch block removes the unfinished copy.
 */
#include "model/copy/repair_copy.h"

#include "model/copy/copy_people.h"
#include "model/people/individual.h"
#include "platform/base/errors/error.h"
#include "platform/base/errors/kept_error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/check/check.h"
#include "storage/file/lifecycle.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"

namespace {

// The repair was only for the copy.
class TakeBack {
  public:
    explicit TakeBack(FamilyFile& file) : file_(file) {}
    ~TakeBack() {
        Cache_ClearMarks(file_);
        // An exception that leaves a destructor ends the program, hence the wrapper.
        EvenWhenFailing([this] { UndoAction(file_).TakeBack(); });
    }
    TakeBack(const TakeBack&) = delete;
    TakeBack& operator=(const TakeBack&) = delete;

  private:
    FamilyFile& file_;
};

}  // namespace

std::vector<PersonLeftOut> Check_CopyRepaired(FamilyFile& file, const std::string& target) {
    // Stands before the try: if the file exists already, the error must not lead to the
    // File_Delete below.
    std::unique_ptr<FamilyFile> copy = Db_Create(target);
    try {
        const CheckRepair repair = Check_RunFix(file);
        // When the copying fails, this is destroyed before the catch block runs, so the repair is
        // undone before the new file is deleted.
        const TakeBack take_back(file);
        Cache_ClearMarks(file);
        std::vector<PersonLeftOut> left_out;
        for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
            if (!Ind_IsInUse(file, n)) continue;
            if (repair.left.unreadable.Has(n))
                left_out.push_back({n, Db_ReadDamaged([&] { return Ind_GetName(file, n).text; })});
            else
                file.marks.Set(n, true);
        }
        Db_CopyMarked(file, *copy, {.preferences = true});
        Db_Close(copy);
        return left_out;
    } catch (const ProgramError&) {
        // Lets go of the open copy before its file is deleted.
        copy.reset();
        File_Delete(target);
        throw;
    }
}

std::string Check_DescribeLeftOut(const std::vector<PersonLeftOut>& people) {
    std::string lines;
    for (const PersonLeftOut& person : people)
        lines += std::to_string(person.individual) + "|" +
                 (person.name.empty() ? "Unidentified" : ToUtf8(person.name)) + "\n";
    return lines;
}
