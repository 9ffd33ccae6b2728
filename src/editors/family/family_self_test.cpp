// The hidden random test of mending relationships. It wrecks the families of the open file on purpose, so it
// runs only when the settings give it a seed.

#include "editors/family/family_page_state.h"
#include "model/kin/family_ops.h"
#include "model/kin/link_lists.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/self_test.h"
#include "storage/check/check.h"
#include "storage/file/file_services.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/shared.h"
#include "viewkit/command_ids.h"

namespace {

// Says yes to everything, and chooses whom the step has drawn.
class SelfTest : public RelationQuestions {
  public:
    SelfTest(FamPage& page, const SelfTestSettings& settings)
        : page_(page), settings_(settings), random_(settings.seed), log_(File_SetExt(file().path, "STS")) {}

    bool Run();  // false: a check failed, or an error ended it

  private:
    bool Confirm(const std::u16string&, Tone) override { return true; }
    // Both answers have to be tried, so a random bit decides. Only a yes goes into the log.
    bool WithSiblings(const std::u16string&, bool attaching) override {
        const bool with = random_.Bit();
        if (with) log_.Add(attaching ? "attaching siblings too" : "detaching siblings");
        return with;
    }
    // AttachChild and AttachSpouse set chosen_ before they run their command, which then asks here
    // for the person.
    RecordNo Choose(const PersonWanted&) override { return chosen_; }
    ParentLink SetRelationship(RecordNo, const ParentLink& link, bool) override { return link; }
    void Tell(const std::u16string&) override {}
    void Refuse(const std::u16string&, std::string_view reason) override { log_.Add(reason); }
    // Unlike Confirm this answers false, once the reason is in the log.
    bool Reject(const std::u16string&, std::string_view reason) override { return log_.Add(reason), false; }
    // FamPage_RunPeopleCommand calls this after a successful attaching or detaching, which closes
    // the line that Log began for the step.
    void Done(const std::u16string&) override { log_.EndLine(); }

    FamilyFile& file() const { return FileOf(page_); }  // copying opens it anew
    void Log(int text, RecordNo individual = 0, RecordNo marriage = 0) {
        log_.BeginLine(
            step_, Rel_Text(text, {static_cast<long long>(individual), static_cast<long long>(marriage)}));
    }
    // 0 when none of the draws fits.
    template <class Draw, class Fits>
    static RecordNo Try(int times, Draw draw, Fits fits) {
        // A draw of 0 uses up a try like one that doesn't fit, and fits is never asked about 0.
        while (times-- > 0)
            if (const RecordNo n = draw(); n && fits(n)) return n;
        return 0;
    }
    template <class Fits>
    RecordNo SomeIndividual(Fits fits) {
        // Record 0 stands for nobody and is never drawn. With a table size of 500 the numbers run
        // from 1 to 499, the same range that GatherOrphans walks.
        const auto record = [&] { return random_.Long(1, Ind_GetTableSize(file()) - 1); };
        // Two draws are nested: the inner one looks for a record in use, the outer one for a
        // person who fits. At most 100 times 100 numbers are tried, so the test can't hang in a
        // file where nobody fits.
        return Try(
            100, [&] { return Try(100, record, [&](RecordNo n) { return Ind_IsInUse(file(), n); }); }, fits);
    }
    template <class Fits>
    RecordNo SomeMarriage(Fits fits) {
        const auto record = [&] { return random_.Long(1, Aux_GetCount(file()) - 1); };
        // Not every number here belongs to a marriage, so the inner draw gets 1000 tries instead
        // of 100.
        return Try(
            100, [&] { return Try(1000, record, [&](RecordNo n) { return Mrg_IsMrg(file(), n); }); }, fits);
    }

    void Step();
    void DetachChild();
    void DetachSpouse();
    void AttachChild();
    void AttachSpouse();

    // page_ has to stay ahead of log_: the log's path comes from file(), which reads page_, and
    // members are initialised in the order they are declared.
    FamPage& page_;
    SelfTestSettings settings_;
    SelfTestRandom random_;
    SelfTestLog log_;
    // Counts from 1 while Run is at work. Log writes it at the start of a line, and Step treats
    // the value 1 differently.
    std::uint32_t step_ = 0;
    RecordNo chosen_ = 0;
};

void SelfTest::DetachChild() {
    const RecordNo child = SomeIndividual([&](RecordNo n) { return Rec_GetFirstParents(file(), n); });
    if (!child) return Log(Text::NoChild);
    const RecordNo marriage = Rec_GetFirstParents(file(), child);
    Log(Text::DetachingChild, child, marriage);
    FamPage_Show(page_, {.marriage = marriage});
    // FamPage_Show has just set the row and the field, so both are changed after it. The child's
    // own place becomes the first row: for the third child first_row is 3, and the name field of
    // the top row then stands for that child, whom the command takes from the focused field.
    page_.now.first_row = Rec_FindChild(file(), marriage, child);
    page_.now.current = ChildName;
    FamPage_RunPeopleCommand(page_, CommandDetachChild, *this);
}

void SelfTest::DetachSpouse() {
    const RecordNo spouse = SomeIndividual([&](RecordNo n) { return Rec_GetMarriageCount(file(), n); });
    if (!spouse) return Log(Text::NoSpouse);
    // Any of the person's marriages may be hit, not just the preferred one: the place is drawn
    // between 1 and their number.
    const RecordNo marriage =
        Rec_GetMarriage(file(), spouse, random_.InRange(1, Rec_GetMarriageCount(file(), spouse)));
    Log(Text::DetachingSpouse, spouse, marriage);
    // Naming the person as well as the marriage makes FamPage_Show choose the husband's or the
    // wife's field to match, and the command detaches whoever that field stands for.
    FamPage_Show(page_, {.marriage = marriage, .individual = spouse});
    FamPage_RunPeopleCommand(page_, CommandDetachSpouse, *this);
}

void SelfTest::AttachChild() {
    // The person is kept in chosen_, not in a local, because the command asks for him through
    // Choose.
    chosen_ = SomeIndividual(
        [&](RecordNo n) { return !Rec_GetFather(file(), n, false) && !Rec_GetMother(file(), n, false); });
    if (!chosen_) return Log(Text::NoOrphan);
    // The family in which the person is already a child is left out. If there is none,
    // Rec_GetFirstParents gives 0 and any marriage will do.
    const RecordNo marriage =
        SomeMarriage([&](RecordNo n) { return n != Rec_GetFirstParents(file(), chosen_); });
    if (!marriage) return Log(Text::NoOtherFamily);
    Log(Text::AttachingChild, chosen_, marriage);
    FamPage_Show(page_, {.marriage = marriage});
    FamPage_RunPeopleCommand(page_, CommandAttachChild, *this);
}

void SelfTest::AttachSpouse() {
    // A marriage with a free place is wanted, so one partner or both must be missing.
    const RecordNo marriage =
        SomeMarriage([&](RecordNo n) { return !Rec_GetHusband(file(), n) || !Rec_GetWife(file(), n); });
    if (!marriage) return Log(Text::NoOpenFamily);
    // The partner who is already there can't be attached to himself. In a marriage without
    // partners there is nobody to leave out.
    chosen_ = SomeIndividual([&](RecordNo n) { return n != Rec_GetSpouse(file(), 0, marriage); });
    if (!chosen_) return Log(Text::NoOtherPerson);
    Log(Text::AttachingSpouse, chosen_, marriage);
    FamPage_Show(page_, {.marriage = marriage});
    FamPage_RunPeopleCommand(page_, CommandAttachSpouse, *this);
}

void SelfTest::Step() {
    // The first step draws from 1 to 4, as nothing has been done yet that could be undone. From
    // the second step on the draw goes to 5, and one step in five is an undo on average.
    switch (random_.InRange(1, step_ == 1 ? 4 : 5)) {
        case 1: return DetachChild();
        case 2: return DetachSpouse();
        case 3: return AttachChild();
        case 4: return AttachSpouse();
        default: Log(Text::SelfTestUndo); return FamPage_Undo(page_);
    }
}

bool SelfTest::Run() {
    // The copies get their names from the file's own path, and File_FreeName picks a name for each
    // of them.
    const std::string copy = File_SetExt(file().path, "VKR");
    const PaintHold hold;  // while the file is copied its records can't be read
    try {
        for (step_ = 1; step_ <= settings_.steps; ++step_) {
            Step();
            if (!settings_.ChecksAfter(step_)) continue;
            const bool sound = Check_RunToFile(file(), {});
            Log(sound ? Text::CheckPassed : Text::CheckFailed);
            // The test stops at the first failed check, which leaves the file in the state that
            // failed.
            if (!sound) return false;
            // A copy is made only after a passed check, so the steps since the last copy are the
            // ones to look at when a later check fails.
            Db_CopyTo(page_.owner.file, File_FreeName(copy));
        }
        return true;
    } catch (const ProgramError& error) {
        // The error code travels in the place of the individual's number, to be put into the text.
        Log(error.code() == ErrorAncestorLoop ? Text::AncestorLoop : Text::SelfTestError,
            static_cast<RecordNo>(error.code()));
        // An error that closes the file must go on to the caller. Returning false would let
        // FamPage_SelfTest reload the page from that file.
        if (ErrorLevel(error.code()) >= LevelClosesFile) throw;
        return false;
    }
}

// Everybody without parents gets the same new mother, so that one chart shows what became of them.
void GatherOrphans(FamilyFile& file) {
    const UndoAction action(file, 0);
    // The new mother is in the table before the loop starts, so the loop would meet her too and
    // has to pass her over.
    const RecordNo mother = Rec_NewInd(file, SexFemale), marriage = Rec_NewMrg(file);
    Rec_AddMarriage(file, mother, marriage, false);
    const ParentLink link{marriage, {ParentageNone}, {ParentageNone}};
    std::vector<RecordNo> orphans;
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (n == mother || !Ind_IsInUse(file, n)) continue;
        // Three cases: who has no parents becomes a child of the new marriage; parents' families
        // without any partner get the mother as theirs; families with a partner stay as they are.
        const RecordNo parents = Rec_GetFirstParents(file, n);
        if (!parents) {
            orphans.push_back(n);
            // Here the child learns of the marriage. The marriage learns of its children after the
            // loop, in one list, and both directions are needed for the links to agree.
            Links_SetParents(file, n, {&link, 1});
        } else if (!Rec_GetSpouse(file, 0, parents)) {
            Family_LinkPartner(file, parents, mother, false);
        }
    }
    Links_SetChildren(file, marriage, orphans);
    // If nobody was without parents, the marriage has no child and no partner but the mother.
    Rec_DissolveIfAlone(file, marriage);
}

}  // namespace

void FamPage_SelfTest(FamPage& page) {
    const SelfTestSettings settings = SelfTestSettings::Read();
    if (!settings.seed || page.read_only) return;
    // The test object is a temporary: it and its log are gone before the messages below appear.
    const bool passed = SelfTest(page, settings).Run();
    // Orphans are gathered only from a file that passed. If the gathering fails there is a
    // warning, but the test still counts as passed.
    if (passed && !Error_Try([&] { GatherOrphans(FileOf(page)); }))
        MsgBox_Warning(page.window, Text::GatheringFailed);
    // GatherOrphans changes the file without telling the page, so the page has to read it again.
    FamPage_Reload(page);
    MsgBox_StringId(page.window, passed ? Text::SelfTestPassed : Text::SelfTestFailed,
                    MB_OK | (passed ? MB_ICONINFORMATION : MB_ICONEXCLAMATION));
}
