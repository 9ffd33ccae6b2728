// How a fact is written in a box: date, place, label, sources.

#include "boxes/box_formats.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "storage/styles/style.h"
#include "tables/items/item_captions.h"
#include "tables/items/item_options.h"
#include "texts/tables.h"

namespace {

enum Controls {
    DateOnly = 1001,
    DateAndPlace,
    PlaceBelow,
    PlaceOnly,
    Range,
    WithLabel = 1009,
    // Option_Choice is given only this control and a count of 2, so Abbreviated has to come right
    // after it.
    Full,
    Abbreviated,
    FullSample,
    ShortSample,
    PlaceWord,
    EmptyLabels,
    Wrap = 1018,
    Sample,
};
// Singles out the layout among the other flags when the dialog opens. A new layout has to be added
// here as well as to the choice in DateOptDlg_Run, or its flag would be masked away.
constexpr unsigned kLayouts =
    DateLineDate | DateLineDateAndPlace | DateLinePlaceBelow | DateLinePlace | DateLineLifeSpan;

bool HasPlace(const OptionDialog& dialog) { return !dialog.IsOn(DateOnly) && !dialog.IsOn(Range); }
bool NoRange(const OptionDialog& dialog) { return !dialog.IsOn(Range); }

// Puts the flags together from the controls as they are now, for the sample and for storing alike,
// so the two agree. A label gives one of the two caption flags, not both: DateAndPlace with
// WithLabel, Abbreviated and PlaceWord gives DateLineDateAndPlace, DateLineShortCaption and
// DateLinePlaceCaption. The word for the place and the sources are left out where the layout has
// none, even if they are ticked.
unsigned FlagsOf(const OptionDialog& dialog) {
    auto flags = static_cast<unsigned>(dialog.Number(DateOnly, DateLineDate));
    if (dialog.IsOn(WithLabel)) flags |= dialog.IsOn(Abbreviated) ? DateLineShortCaption : DateLineCaption;
    if (dialog.IsOn(PlaceWord) && HasPlace(dialog)) flags |= DateLinePlaceCaption;
    if (dialog.IsOn(ItemSources) && NoRange(dialog)) flags |= DateLineSources;
    return flags;
}

void Prepare(const ChosenItem& item, OptionDialog& dialog) {
    const bool map = item.In({PermMap});
    // The texts are patterns, filled in with the file's own label for IND_LINE_0.
    const auto word = [&](int control, int text) {
        Window_SetText(dialog.Item(control),
                       Text_Format(String_Load(text), {Field_GetLabel(&item.owner.file, IND_LINE_0)}));
    };
    word(PlaceWord, map ? Text::MapPlaceWord : Text::PlaceWord);
    if (map) word(DateAndPlace, Text::MapDateAndPlace);
    if (map) word(PlaceOnly, Text::MapPlace);
    if (item.code == IND_DATE_0) word(Range, Text::LifeSpan);
    Window_Enable(dialog.Item(Range), !map && (item.code == IND_DATE_0 || item.code == MRG_DATE_0));
    Window_Enable(dialog.Item(PlaceBelow), !item.In({PermMap, PermOutline}));
    ItemOpt_ShowLabels(item, dialog, FullSample, item.code);
    if (Vkw_Edition() == EditionSleuth) dialog.Hide({ItemSources});
}

}  // namespace

bool DateOptDlg_Run(const ChosenItem& item) {
    // Several controls each show a part of this one value, as it was when the dialog opened;
    // .stored joins the parts again through FlagsOf.
    const unsigned flags = item.Get(Opt::DateFlags);
    const bool map = item.In({PermMap});
    // ItemCaption_Date takes the caption off a life span of IND_DATE_0, so no label can be chosen
    // there. A range of MRG_DATE_0 keeps its caption.
    const auto may_label = [&](const OptionDialog& dialog) {
        return NoRange(dialog) || item.code == MRG_DATE_0;
    };
    const auto labelled = [&](const OptionDialog& dialog) {
        return may_label(dialog) && dialog.IsOn(WithLabel);
    };
    return ItemOpt_Run(
        item,
        {.dialog = "VKWDLGDATEFORMAT",
         .options =
             {
                 Option_Choice({{DateLineDate, DateOnly},
                                {DateLineDateAndPlace, DateAndPlace},
                                {DateLinePlaceBelow, PlaceBelow},
                                {DateLinePlace, PlaceOnly},
                                {DateLineLifeSpan, Range}},
                               Option_Part(flags & kLayouts))
                     .Otherwise(DateLineDate),
                 Option_Check(PlaceWord, Option_Part(flags & DateLinePlaceCaption))
                     .When([&](const OptionDialog& dialog) { return !map && HasPlace(dialog); }),
                 Option_Check(ItemSources, Option_Part(flags & DateLineSources)).When(NoRange),
                 Option_Check(ItemOnlyPreferred, item.Key(Opt::AllOccurrences)).Inverted().When(NoRange),
                 Option_Check(WithLabel, Option_Part(flags & (DateLineCaption | DateLineShortCaption)))
                     .When(may_label),
                 Option_Choice(Full, 2, Option_Part((flags & DateLineShortCaption) != 0))
                     .With(FullSample)
                     .With(ShortSample)
                     .When(labelled),
                 Option_Check(EmptyLabels, item.Key(Opt::EmptyLabels)).When([&](const OptionDialog& dialog) {
                     return !map && labelled(dialog);
                 }),
                 ItemOpt_WordWrap(item, Wrap, {PermOutline, PermTimeline, PermMap}),
             },
         .prepare = [&](OptionDialog& dialog) { Prepare(item, dialog); },
         .changed =
             [&](OptionDialog& dialog, int) {
                 // Drawn from the same flags that would be stored, so the sample can't show
                 // something else.
                 Window_SetText(dialog.Item(Sample),
                                ItemCaption_Date(item.owner.file, item.code, FlagsOf(dialog), true));
             },
         .stored =
             [&](OptionDialog& dialog) {
                 item.Set(Opt::DateFlags, FlagsOf(dialog));
                 // Opt::Sources repeats one of the flags and has to be written together with them.
                 item.Set(Opt::Sources, (FlagsOf(dialog) & DateLineSources) != 0);
                 // With a range the control for Opt::AllOccurrences is off, so the value is
                 // settled here.
                 if (dialog.IsOn(Range)) item.Set(Opt::AllOccurrences, false);
             }});
}
