// Format > Box, Line & Border Styles. Both dialogs give the same ids to the controls that they share.

#include <map>

#include "boxes/box_formats.h"
#include "model/names/name_format.h"
#include "model/names/record_names.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style_defaults.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"
#include "treeviews/format/highlight_people.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/controls/color_list.h"
#include "viewkit/view/view_base.h"

namespace {

// BoxButtons is the first of six buttons with consecutive ids, 1001 to 1006; the code below
// computes the others from it.
enum {
    BoxesFrame = 1000,
    BoxButtons = 1001,
    Fill = 1010,
    Shadow = 1011,
    Outline = 1012,
    WhoseBoxes = 1020,
    ByGeneration = 1021
};
enum { LinesFrame = 1100, LineButtons = 1101, LineColor = 1104, NonNatural = 1105 };
enum { BorderFrame = 1200, BorderButtons = 1201, BorderColor = 1210, Background = 1211 };
enum {
    HighlightFrame = 1300,
    Highlight = 1301,
    FirstName = 1302,
    ChooseFirst = 1303,
    SecondName = 1304,
    ChooseSecond = 1305,
    HighlightColor = 1306,
    HighlightCaption = 1307
};

constexpr std::string_view kUsage = "Box, Line, Border Style Options";

// One row for each kind of box, with the settings that hold its look. The position of a row is
// also its value in the list WhoseBoxes, so the order must agree with BoxesOfPeople: the kinds of
// people come first.
constexpr struct BoxKeys {
    int name;  // a user text
    std::string_view usage;
    StyleKey style, frame, fill, shadow;
} kBoxKeys[] = {
    {Text::BoxesOfWomen, "Female", Opt::FemaleBox, Opt::FemaleFrame, Opt::FemaleFill, Opt::FemaleShadow},
    {Text::BoxesOfMen, "Male", Opt::MaleBox, Opt::MaleFrame, Opt::MaleFill, Opt::MaleShadow},
    {Text::BoxesOfUnknownSex, "UnknownGender", Opt::UnknownBox, Opt::UnknownFrame, Opt::UnknownFill,
     Opt::UnknownShadow},
    {Text::BoxesOfPictures, "Pictures", Opt::PictureBox, Opt::PictureFrame, Opt::PictureFill,
     Opt::PictureShadow},
    {Text::BoxesOfCaptions, "Captions", Opt::CaptionBox, Opt::CaptionFrame, Opt::CaptionFill,
     Opt::CaptionShadow},
};
// How many leading rows of the table are about people. Views that aren't ancestor or descendant
// trees offer no more than these.
constexpr int BoxesOfPeople = 3;
// Pairs a control with a pointer to a member of BoxKeys, so that one loop can read or fill the
// four controls for whichever row is selected.
constexpr std::pair<int, StyleKey BoxKeys::*> kBoxControls[] = {{BoxButtons, &BoxKeys::style},
                                                                {Outline, &BoxKeys::frame},
                                                                {Fill, &BoxKeys::fill},
                                                                {Shadow, &BoxKeys::shadow}};

// Builds the rows for lines, page border and background, which both dialogs have. The callers
// append their own rows before they run the form.
OptionForm CommonForm(const ViewState& view, std::string dialog) {
    return {
        .dialog = std::move(dialog),
        .title = Text_Format(String_Load(Text::StylesFor), {String_Load(ViewType_Name(view.type))}),
        .action = Undo::BoxStyles,
        .options = {Option_Choice(LineButtons, 3, Opt::LineWidth), Option_Color(LineColor, Opt::LineColor),
                    Option_Choice(BorderButtons, 6, Opt::PageBorder),
                    Option_Color(BorderColor, Opt::PageBorderColor),
                    Option_Color(Background, Opt::Background, true)}};
}

// Reads the color from the settings and not from the dialog, so it reports the new choice only
// when called after storing.
void RecordColor(const ViewState& view, const std::string& name, StyleKey key) {
    Telemetry(kUsage, name, ToUtf8(ColorList_NameOf(view.Setting(key))));
}

void RecordCommon(const ViewState& view) {
    Telemetry(kUsage, "BorderStyle", Style_FrameKindName(view.Setting(Opt::PageBorder)));
    RecordColor(view, "BorderColor", Opt::PageBorderColor);
    RecordColor(view, "BackgroundColor", Opt::Background);
    Telemetry(kUsage, "LineStyle", Style_PenKindName(view.Setting(Opt::LineWidth)));
    RecordColor(view, "LineColor", Opt::LineColor);
}

void RecordTree(const ViewState& view) {
    constexpr std::pair<std::string_view, StyleKey> flags[] = {
        {"Boxes:ColorByGeneration", Opt::ColorGenerations},
        {"HighlightRelationship", Opt::HighlightRelation},
        {"ShowNonnaturalAsDashedLines", Opt::MarkNonNatural}};
    for (const auto& [name, key] : flags) Telemetry(kUsage, name, view.Setting(key) ? "TRUE" : "FALSE");
    // Goes through all five kinds, also in views whose list offers just the three of people.
    for (const BoxKeys& keys : kBoxKeys) {
        const std::string boxes = "Boxes:" + std::string(keys.usage);
        RecordColor(view, boxes + ":OutlineColor", keys.frame);
        RecordColor(view, boxes + ":FillColor", keys.fill);
        RecordColor(view, boxes + ":ShadowColor", keys.shadow);
        Telemetry(kUsage, boxes + ":BoxStyle", Style_BorderKindName(view.Setting(keys.style)));
    }
    RecordCommon(view);
    Telemetry(kUsage, "PrimaryInd", std::to_string(view.Setting(Opt::RelationFrom)));
    Telemetry(kUsage, "SecondaryInd", std::to_string(view.Setting(Opt::RelationTo)));
    RecordColor(view, "RelationshipLineColor", Opt::RelationColor);
}

// One set of controls serves all kinds of boxes, and two buttons choose people: neither fits a row of the
// table.
class TreeStyles {
  public:
    // people_before_ is copied from people_, and members are initialized in the order of their
    // declaration; people_ must therefore stay declared ahead of it.
    explicit TreeStyles(ViewState& view)
        : view_(view), people_(TreeStyles_DefaultInds(view)), people_before_(people_) {}

    // The controls for boxes are tied to Option_Nowhere because their setting depends on the kind
    // selected in the list. OnChange collects their values and Store writes them; the remaining
    // rows with a key need no such help.
    void AddOptions(std::vector<Option>& options) {
        std::vector<OptionEntry> kinds;
        for (int i = 0; i < (View_IsAncDescTree(view_.type) ? std::ssize(kBoxKeys) : BoxesOfPeople); ++i)
            kinds.push_back({.value = i, .text = String_Load(kBoxKeys[i].name)});
        const OptionRule highlighted = Option_IsOn(Highlight);
        options.insert(
            options.end(),
            {Option_List(WhoseBoxes, Option_Nowhere, kinds), Option_Choice(BoxButtons, 6, Option_Nowhere),
             Option_Color(Outline, Option_Nowhere), Option_Color(Fill, Option_Nowhere, true),
             Option_Color(Shadow, Option_Nowhere), Option_Check(ByGeneration, Opt::ColorGenerations),
             Option_Check(NonNatural, Opt::MarkNonNatural), Option_Check(Highlight, Opt::HighlightRelation),
             Option_Color(HighlightColor, Opt::RelationColor).With(HighlightCaption).When(highlighted),
             Option_Plain(ChooseFirst).With(FirstName).When(highlighted),
             Option_Plain(ChooseSecond).With(SecondName).When(highlighted)});
    }

    // Collects edits of the selected kind, shows the values of another kind when the list changes,
    // and handles the two buttons for people. Control 0 fills everything in without recording an
    // edit.
    void OnChange(OptionDialog& dialog, int control) {
        const BoxKeys& keys = kBoxKeys[dialog.Number(WhoseBoxes, 0)];
        // A click may come from any of the six buttons, while the table knows the first alone:
        // 1004 becomes 1001 here, and the number of the choice is then read from that id.
        const int row = control >= BoxButtons && control < BoxButtons + 6 ? BoxButtons : control;
        for (const auto& [id, key] : kBoxControls) {
            if (id == row && dialog.Value(id))
                edited_[keys.*key] = static_cast<std::uint32_t>(dialog.Number(id));
            // The list itself is no row of the table, so a change of kind stores nothing under the
            // new kind. It just shows that kind's values, with edits that are still pending.
            if (control == 0 || control == WhoseBoxes) dialog.Show(id, std::int64_t{ValueOf(keys.*key)});
        }
        if (control == ChooseFirst || control == ChooseSecond) {
            // A reference, so that the choice lands in the right half of the pair. If the chooser
            // gives 0, the person stays as before.
            RecordNo& person = control == ChooseFirst ? people_.first : people_.second;
            if (const RecordNo chosen = TreeStyles_ChooseInd(dialog.window(), view_, person)) person = chosen;
        }
        for (const auto& [text, person] :
             {std::pair(FirstName, people_.first), std::pair(SecondName, people_.second)})
            Window_SetText(dialog.Item(text), person ? Rec_IndName(*view_.owner->file, person, NameFull)
                                                     : String_Load(Text::NobodyYet));
    }

    // Turns what was collected into the final set of edits. The pair is checked first, and only
    // while highlighting is on; a refusal leaves the edits untouched.
    bool Accept(OptionDialog& dialog) {
        if (dialog.IsOn(Highlight) && !TreeStyles_CheckPair(dialog.window(), view_, people_)) return false;
        // Drops edits that ended at the stored value, so that changing a color and changing it
        // back doesn't count as a change.
        std::erase_if(edited_, [&](const auto& edit) { return edit.second == view_.Setting(edit.first); });
        const HighlightPeople stored{view_.Setting(Opt::RelationFrom), view_.Setting(Opt::RelationTo)};
        // With nobody stored and 7 and 9 as the default pair, highlighting on compares 0 and 0
        // with 7 and 9 and stores the pair, though nobody touched it. With highlighting off the
        // comparison is with the pair at the opening, so an untouched default isn't stored.
        if (people_ != (dialog.IsOn(Highlight) ? stored : people_before_)) {
            edited_[Opt::RelationFrom] = people_.first;
            edited_[Opt::RelationTo] = people_.second;
        }
        // The edits are unknown to the rows of the form, so the dialog must be told of them.
        if (!edited_.empty()) dialog.MarkChanged();
        return true;
    }

    // The settings are written before RecordTree, because that reads them back from the view.
    void Store() {
        for (const auto& [key, value] : edited_) Style_SetValue(*view_.owner->file, view_.style, key, value);
        RecordTree(view_);
    }

  private:
    // A pending edit goes before the stored setting. Thus a fill chosen for women is still there
    // after a look at the boxes of men.
    std::uint32_t ValueOf(StyleKey key) const {
        const auto edit = edited_.find(key);
        return edit == edited_.end() ? view_.Setting(key) : edit->second;
    }

    ViewState& view_;
    HighlightPeople people_;
    const HighlightPeople people_before_;
    // New values by setting, for all kinds of boxes edited so far, and for the pair once Accept
    // has run. Nothing here reaches the file before Store.
    std::map<StyleKey, std::uint32_t> edited_;
};

// The pages of reports have rules below the title and at their end, where charts have a frame.
void ShowRules(const OptionDialog& dialog) {
    constexpr std::u16string_view bitmaps[] = {u"VKWBmpRulesSingle", u"VKWBmpRulesDouble",
                                               u"VKWBmpRulesDoubleBelow", u"VKWBmpRulesAbove",
                                               u"VKWBmpRulesBelow"};
    // The button is advanced before its use, so the five bitmaps go to 1202 to 1206 and the first
    // button, 1201, keeps its own.
    int button = BorderButtons;
    for (const std::u16string_view bitmap : bitmaps) BmButton_SetBitmapName(dialog.Item(++button), bitmap);
}

}  // namespace

bool TreeStylesDlg_Run(ViewState& view) {
    // The callbacks below refer to this object, so it has to outlive the run of the dialog.
    TreeStyles styles(view);
    OptionForm form = CommonForm(view, "VKWDlgTreeStyles");
    styles.AddOptions(form.options);
    form.prepare = [&](OptionDialog& d) {
        // A timeline has no use for the highlighted relationship or the dashed lines; other trees
        // keep the whole template.
        if (view.type != TimelineView) return;
        d.Collapse(HighlightFrame, IDOK);
        d.Hide({NonNatural});
    };
    form.changed = [&](OptionDialog& d, int control) { styles.OnChange(d, control); };
    form.accept = [&](OptionDialog& d) { return styles.Accept(d); };
    form.stored = [&](OptionDialog&) { styles.Store(); };
    return OptionDlg_Run(view, form);
}

bool BoxStyleDlg_Run(ViewState& view) {
    const int index = view.style_index;
    OptionForm form = CommonForm(view, Label(Name::BoxStylesTemplate));
    // These rows have settings of their own, since there is just one kind of box here and no list
    // to select it from.
    form.options.insert(form.options.end(),
                        {Option_Choice(BoxButtons, 6, Opt::BoxStyle), Option_Color(Fill, Opt::BoxFill, true),
                         Option_Color(Shadow, Opt::BoxShadow)});
    // Labels have no page round them, the days of a calendar only a color, and rows no boxes at all.
    form.prepare = [&](OptionDialog& d) {
        if (index == PermLabels) {
            d.Collapse(BorderFrame, IDOK);
        } else if (index == PermCalendar) {
            // All six style buttons go, 1001 to 1006, and the row of the shadow too, which leaves
            // the fill.
            for (int style = 0; style < 6; ++style) d.Hide({BoxButtons + style});
            d.CollapseRow(Shadow);
            Window_SetText(d.Item(BoxesFrame), String_Load(Text::Days));
        } else if (index != PermScrapbook) {
            // Reached by views other than labels, calendar and scrapbook. The scrapbook matches no
            // branch and keeps the full template.
            ShowRules(d);
            d.Collapse(BoxesFrame, LinesFrame);
        }
    };
    form.stored = [&](OptionDialog&) {
        // Recorded in this callback because the values are read from the view's settings and not
        // from the controls.
        Telemetry(kUsage, "BoxStyle", Style_BorderKindName(view.Setting(Opt::BoxStyle)));
        RecordColor(view, "BoxFill", Opt::BoxFill);
        RecordColor(view, "BoxShadow", Opt::BoxShadow);
        RecordCommon(view);
    };
    return OptionDlg_Run(view, form);
}
