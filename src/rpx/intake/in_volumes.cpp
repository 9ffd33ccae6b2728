/*
 * Fetches volume after volume from a stack and settles with the operator whether a disk is bad.
 * RpxEntry_InspectDisks loops over RpxEntry_NextVolume, which moves the stack on, and then tells
 * what Describe reads from the label; the stack must stand on a volume before that. What is thrown
 * in the loop ends it and reaches the operator through RpxEntry_TellError.
 */
#include "rpx/intake/in_volumes.h"

#include "platform/base/files/files.h"
#include "rpx/intake/in_stage.h"
#include "rpx/intake/pieces.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

constexpr char LoadedLetter = 'L';

std::string Describe(const RpxStack& stack) {
    const std::optional<std::string> label = stack.GetLabel();
    if (!label) return Rpx_Text(RpxName::Unreadable);
    if (const std::optional<RpxVolumeId> id = RpxVolId_Parse(*label)) {
        // Volume::NextDiskOfSet puts the disk into the id's range: disk 3 of the backup with
        // number 120 has 120 to 122, and 122 - 120 + 1 gives 3 again.
        if (id->kind == RpxTitleMulti)
            return Rpx_Text(RpxName::LaterDiskOfBackup, *label, Rpx_NumberText(id->first),
                            id->last - id->first + 1);
        return Rpx_Text(id->single ? RpxName::Single : RpxName::Range, *label, Label(id->kind),
                        Rpx_NumberText(id->first), Rpx_NumberText(id->last));
    }
    if (const std::optional<RpxDatedName> name = Rpx_ParseDatedName(*label)) {
        const std::string date = Rpx_Text(RpxName::DateFormat, DateGetMonth(name->date),
                                          DateGetDay(name->date), DateGetYear(name->date));
        if (name->disk == 0) return Rpx_Text(RpxName::OldBackup, *label, "Unknown", date);
        // Disk 1 counts as a piece when no space is left on it, since a backup that goes on to
        // another disk has filled it. With space left it falls through to NotLoaded.
        if (name->disk > 1 || File_FreeSpace(stack.Root()) == 0)
            return Rpx_Text(RpxName::Piece, *label, name->disk, date);
    }
    return Rpx_Text(RpxName::NotLoaded, *label);
}

}  // namespace

RpxNextVolume RpxEntry_NextVolume(RpxOperator& op, RpxStack& stack, bool first) {
    bool marked = false;
    if (stack.kind() == RpxStackKind::ByHand || (stack.IsChanger() && first)) {
        const RpxDiskAnswer answer = op.AskForDisk();
        // Leaving gives STACK_EMPTY, so the same code from the stack itself becomes STACK_NO_DISK
        // below, and callers can tell the two apart.
        if (answer == RpxDiskAnswer::Exit) return {RPX_STACK_EMPTY};
        marked = answer == RpxDiskAnswer::MarkedBad;
    }
    if (const int code = stack.NextVolume(LoadedLetter))
        return {code == RPX_STACK_EMPTY ? RPX_STACK_NO_DISK : code};
    const int writable = stack.CheckWritable();
    const bool bad = writable == RPX_DISK_BAD;
    if (writable != RPX_NONE && !bad) return {writable};
    // The operator's word and the drive's finding differ, so the question is put again. For a
    // readable disk that was called bad, yes leads to a warning; for a bad one that wasn't called
    // so, yes settles it.
    if (marked != bad)
        marked = op.Ask(Rpx_Text(marked ? RpxName::ReallyMarked : RpxName::IsItMarked),
                        MessageYesNo | MessageQuestion) == AnswerYes;
    if (marked != bad) {
        const bool loaded = RpxVolId_Parse(stack.GetLabel().value_or("")).has_value();
        op.Tell(Rpx_Text(bad      ? RpxName::NotMarked
                         : loaded ? RpxName::MarkedButLoaded
                                  : RpxName::MarkedNotLoaded),
                MessageWarning);
    }
    return {RPX_NONE, bad};
}

void RpxEntry_TellError(RpxOperator& op, const RpxError& error) {
    // Of these the operator knows already.
    for (const int code : {RPX_NONE, RPX_KILLED, RPX_LOADING, RPX_STACK_EMPTY, RPX_STACK_INTERNAL})
        if (error.code == code) return;
    if (error.Severity() < RpxEndsRun)
        op.Tell(error.Text(), MessageWarning);
    else
        op.Tell(Rpx_Text(RpxName::StageCantGoOn, error.Text()), MessageStop);
}

RpxError RpxEntry_InspectDisks(RpxRun& run) {
    if (run.switches.source.empty())
        Rpx_Refuse(run.op, Rpx_Text(RpxName::NoSource, Label(Name::SourceSwitch)));
    const RpxError error = Rpx_Try(RPX_UNKNOWN, run.switches.source, [&] {
        RpxStack stack(run, false);
        for (;;) {
            // With true a changer waits for the operator before each disk, so when it has none the
            // loop simply asks again.
            const RpxNextVolume next = RpxEntry_NextVolume(run.op, stack, true);
            if (next.code == RPX_STACK_EMPTY || (next.code == RPX_STACK_NO_DISK && !stack.IsChanger()))
                return;
            if (next.code == RPX_STACK_NO_DISK) continue;
            if (next.code != RPX_DISK_WRITE_PROTECTED) Rpx_Check({next.code}, RpxEndsVolume);
            run.op.Tell(next.by_hand ? Rpx_Text(RpxName::Unreadable) : Describe(stack), MessageNotice);
            Rpx_Check({stack.Accept()});
        }
    });
    RpxEntry_TellError(run.op, error);
    return error;
}
