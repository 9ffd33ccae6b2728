#include "rpx/intake/in_volumes.h"

#include "platform/base/files/files.h"
#include "rpx/intake/in_stage.h"
#include "rpx/intake/pieces.h"

namespace {

constexpr char LoadedLetter = 'L';
constexpr int SourceSwitch = 851;
constexpr int NoSourceText = 9097, FatalText = 9536, IsItMarkedText = 9540, ReallyMarkedText = 9541,
              NotMarkedText = 9542, MarkedButLoadedText = 9543, MarkedNotLoadedText = 9544;
constexpr int RangeText = 9553, LaterDiskText = 9554, SingleText = 9555, PieceText = 9556,
              NotLoadedText = 9557, UnreadableText = 9558, OldBackupText = 9575, DateFormat = 9055;

std::string Describe(const RpxStack& stack) {
    const std::optional<std::string> label = stack.GetLabel();
    if (!label) return Rpx_Text(UnreadableText);
    if (const std::optional<RpxVolumeId> id = RpxVolId_Parse(*label)) {
        if (id->kind == RpxTitleMulti)
            return Rpx_Text(LaterDiskText, *label, Rpx_NumberText(id->first), id->last - id->first + 1);
        return Rpx_Text(id->single ? SingleText : RangeText, *label, Label(id->kind),
                        Rpx_NumberText(id->first), Rpx_NumberText(id->last));
    }
    if (const std::optional<RpxDatedName> name = Rpx_ParseDatedName(*label)) {
        const std::string date =
            Rpx_Text(DateFormat, DateGetMonth(name->date), DateGetDay(name->date), DateGetYear(name->date));
        if (name->disk == 0) return Rpx_Text(OldBackupText, *label, "Unknown", date);
        if (name->disk > 1 || File_FreeSpace(stack.Root()) == 0)
            return Rpx_Text(PieceText, *label, name->disk, date);
    }
    return Rpx_Text(NotLoadedText, *label);
}

}  // namespace

RpxNextVolume RpxEntry_NextVolume(RpxOperator& op, RpxStack& stack, bool first) {
    bool marked = false;
    if (stack.kind() == RpxStackKind::ByHand || (stack.IsChanger() && first)) {
        const RpxDiskAnswer answer = op.AskForDisk();
        if (answer == RpxDiskAnswer::Exit) return {RPX_STACK_EMPTY};
        marked = answer == RpxDiskAnswer::MarkedBad;
    }
    if (const int code = stack.NextVolume(LoadedLetter))
        return {code == RPX_STACK_EMPTY ? RPX_STACK_NO_DISK : code};
    const int writable = stack.CheckWritable();
    const bool bad = writable == RPX_DISK_BAD;
    if (writable != RPX_NONE && !bad) return {writable};
    if (marked != bad)
        marked = op.Ask(Rpx_Text(marked ? ReallyMarkedText : IsItMarkedText),
                        MessageYesNo | MessageQuestion) == AnswerYes;
    if (marked == bad) return {RPX_NONE, bad};
    const bool loaded = RpxVolId_Parse(stack.GetLabel().value_or("")).has_value();
    op.Tell(Rpx_Text(bad      ? NotMarkedText
                     : loaded ? MarkedButLoadedText
                              : MarkedNotLoadedText),
            MessageWarning);
    return {RPX_LOADING, true};
}

void RpxEntry_TellError(RpxOperator& op, const RpxError& error) {
    // Of these the operator knows already.
    for (const int code : {RPX_NONE, RPX_KILLED, RPX_LOADING, RPX_STACK_EMPTY, RPX_STACK_INTERNAL})
        if (error.code == code) return;
    if (error.Severity() < RpxEndsRun)
        op.Tell(error.Text(), MessageWarning);
    else
        op.Tell(Rpx_Text(FatalText, error.Text()), MessageStop);
}

RpxError RpxEntry_InspectDisks(RpxRun& run) {
    if (run.switches.source.empty()) Rpx_Refuse(run.op, Rpx_Text(NoSourceText, Label(SourceSwitch)));
    const RpxError error = Rpx_Try(RPX_UNKNOWN, run.switches.source, [&] {
        RpxStack stack(run, false);
        for (;;) {
            const RpxNextVolume next = RpxEntry_NextVolume(run.op, stack, true);
            if (next.code == RPX_STACK_EMPTY || (next.code == RPX_STACK_NO_DISK && !stack.IsChanger()))
                return;
            if (next.code == RPX_STACK_NO_DISK) continue;
            if (next.code != RPX_DISK_WRITE_PROTECTED) Rpx_Check({next.code}, RpxEndsVolume);
            run.op.Tell(next.by_hand ? Rpx_Text(UnreadableText) : Describe(stack), MessageNotice);
            Rpx_Check({stack.Accept()});
        }
    });
    RpxEntry_TellError(run.op, error);
    return error;
}
