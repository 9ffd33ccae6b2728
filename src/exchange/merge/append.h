#pragma once
// Adds the people of another file to a family file and merges those who are there twice; or does only the
// merging.

#include <functional>
#include <optional>
#include <string>

#include "exchange/merge/dialogs/pair_review.h"
#include "exchange/origin_marks.h"

enum class AppendChoice { Cancel, Merge, AppendOnly };
enum class AppendOutcome {
    Cancelled,  // the file is as it was
    GivenUp,    // so was the merging, but some of it is saved: the caller puts his safety copy back
    Appended,
    Merged,
};

// All that the user is asked on the way. append_dialogs.h asks by dialogs.
class AppendQuestions {
  public:
    virtual ~AppendQuestions() = default;
    virtual std::optional<std::vector<RecordNo>> ChoosePeople(FamilyFile& source) = 0;  // none: cancelled
    // The people are copied and the pairs found; nothing is merged yet.
    virtual AppendChoice AskWhatToDo(MergeJob& job) = 0;
    // It stands at its first pair.
    virtual ReviewEnd Review(MergeJob& job, PairReview& review) = 0;
    // He stops the work on what he has decided: then none of it stays.
    virtual bool MayGiveUp() = 0;
    virtual void ShowResult(MergeJob& job) = 0;  // of the merge
};

struct AppendSource {
    FamilyFile& file;                            // only read, apart from its work marks
    std::u16string title;                        // the newcomers' facts cite a source of this name
    const Contribution* contribution = nullptr;  // then they cite that, and get identifiers
};
// People decide about pairs for hours. Until they begin, a cancel, a Stop, an error or a crash leaves the
// file as it was. From then on each pair is on the disk before the next question, and an error, or the end of
// the session, keeps what is merged until then.
AppendOutcome Append_File(FamilyFile& target, const AppendSource& source, AppendQuestions& ask);
// A family file that isn't open. It isn't changed, even when it is of an older format.
AppendOutcome Append_File(FamilyFile& target, const std::string& path, AppendQuestions& ask);

// A file of another kind. `fill` reads it into the family file that it gets: a temporary one with the
// target's fact labels, which is then appended. With the ini switch ImportUseTempFile off it gets the target
// itself, and nothing is matched.
AppendOutcome Append_Import(FamilyFile& target, const std::string& path,
                            const std::function<void(FamilyFile&)>& fill, AppendQuestions& ask);

// The same without another file.
AppendOutcome Merge_Duplicates(FamilyFile& file, AppendQuestions& ask);
