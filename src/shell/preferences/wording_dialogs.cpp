// The preferences in which a family file words things its own way: labels, titles, reference numbers.

#include <array>
#include <utility>

#include "model/facts/own_labels.h"
#include "model/fields/fields.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "shell/preferences/label_fields.h"
#include "shell/preferences/preferences.h"
#include "shell/start/edition.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

// A field without an LDS name falls back to its usual label, so the result depends on `lds` only
// where the two differ.
std::u16string StandardLabel(int slot, bool lds) {
    const std::u16string label = lds ? Field_GetName(Pref_LabelSlotField(slot), Caption::Lds) : u"";
    return label.empty() ? Field_GetName(Pref_LabelSlotField(slot), Caption::Label) : label;
}

// The numbers of people or of marriages, as their half of the dialog has them.
class NumberGroup {
  public:
    // The file's two flags become one button number. Should both be set, the prefix wins.
    NumberGroup(FamilyFile& file, PrefRefNumbers whose, int first_control)
        : file_(file),
          whose_(whose),
          first_(first_control),
          numbers_(DBPrefsGetRefNumbers(file, whose)),
          style_(numbers_.with_prefix   ? Prefixed
                 : numbers_.with_suffix ? Suffixed
                                        : Plain) {}

    // The rows point to numbers_ and style_, and their conditions keep `this`. The group must
    // therefore stay where it is until the dialog is over.
    void AddRows(std::vector<Option>& rows) {
        constexpr int limit = 4;
        // A condition that opens a text field only while numbering is on and the matching button
        // is chosen. For individuals, with 1200 as the first control, with(Prefixed) asks 1200 and
        // 1202.
        const auto with = [this](int button) {
            return [=, this](const OptionDialog& dialog) {
                return dialog.IsOn(first_) && dialog.IsOn(first_ + button);
            };
        };
        rows.insert(rows.end(),
                    {Option_Check(first_, &numbers_.automatic),
                     Option_Choice(first_ + Plain, 3, &style_, Plain)
                         .With(first_ + PlusNumbers)
                         .When(Option_IsOn(first_)),
                     Option_Text(first_ + PrefixText, &numbers_.prefix, limit).When(with(Prefixed)),
                     Option_Text(first_ + SuffixText, &numbers_.suffix, limit).When(with(Suffixed))});
    }

    // style_ becomes two flags again, of which at most one is true. Both texts are stored, even
    // the one whose button isn't chosen, so it isn't lost when the user changes the style.
    void Store() const {
        DBPrefsSetRefNumbers(file_, whose_,
                             {numbers_.automatic, style_ == Prefixed, style_ == Suffixed,
                              String_Trim(numbers_.prefix), String_Trim(numbers_.suffix)});
    }

  private:
    // The first three are values of style_ as well as offsets of the buttons, so they must stay in
    // a row. A group takes up seven controls, 1200 to 1206 or 1210 to 1216; a longer list mustn't
    // run into the next group.
    enum Control { Plain = 1, Prefixed, Suffixed, PrefixText, SuffixText, PlusNumbers };  // behind the first

    FamilyFile& file_;
    PrefRefNumbers whose_;
    int first_;
    RefNumbers numbers_;
    int style_;
};

}  // namespace

bool Pref_RunLabels(Window owner, FamilyFile& file) {
    // The slots are used as indexes into `labels`, so PrefLabelCount must be above 17. Their
    // fields are the controls 6714 to 6717.
    constexpr int slots[] = {14, 15, 16, 17};
    constexpr int lds_box = 6721;
    const bool offers_lds = !Edition_Traits().few_preferences;
    bool lds = DBPrefsIsLdsLayout(&file);
    const auto is_lds = [&](const OptionDialog& dialog) { return dialog.Number(lds_box, lds) != 0; };
    std::array<std::u16string, PrefLabelCount> labels;

    OptionForm form{.dialog = offers_lds ? "VKWDlgLabelPrefs" : "VKWDlgLabelPrefsLHV",
                    .action = Undo::LabelsAndLds,
                    .options = {Option_Check(lds_box, &lds)}};
    for (const int slot : slots) {
        labels[slot] = DBPrefsGetLabelSlot(file, slot);
        // An empty slot means that the file has no wording of its own; the field then shows the
        // standard for the present layout.
        if (labels[slot].empty()) labels[slot] = StandardLabel(slot, lds);
        // The option keeps a pointer into the array, which doesn't move while form.options grows.
        // The field is open only while the LDS layout is off.
        form.options.push_back(
            Option_Text(LabelFieldOf(slot), &labels[slot], LabelLimit).When([&](const OptionDialog& dialog) {
                return !is_lds(dialog);
            }));
    }
    form.prepare = [&](OptionDialog& dialog) {
        if (Db_IsDefaultLocale(file)) return;  // the church's forms are English
        Window_Enable(dialog.Item(lds_box), false);
        // The box just disabled mustn't keep the focus, so it goes to OK. The 1 says that the
        // parameter before it is a control's handle and not a direction. The message is posted, so
        // it is handled after this function has returned.
        Window_PostMessage(dialog.window(), WM_NEXTDLGCTL, reinterpret_cast<WParam>(dialog.Item(IDOK)), 1);
    };
    form.changed = [&](OptionDialog& dialog, int control) {
        // An edition that doesn't offer the LDS choice has it switched off here directly.
        // std::exchange gives the old value, so the dialog counts as changed only if the layout
        // was on. This and the next line come before the labels are filled in, because
        // StandardLabel is asked by way of is_lds.
        if (control == DefaultsButton && !offers_lds && std::exchange(lds, false)) dialog.MarkChanged();
        if (control == DefaultsButton) dialog.Show(lds_box, std::int64_t{0});
        if (control == DefaultsButton || control == lds_box)
            for (const int slot : slots) dialog.Show(LabelFieldOf(slot), StandardLabel(slot, is_lds(dialog)));
        if (offers_lds)
            Window_SetText(dialog.window(),
                           String_Load(is_lds(dialog) ? Text::LdsOnTitle : Text::LdsOffTitle));
    };
    form.stored = [&](OptionDialog&) {
        Cache_MarkChanged(file);
        DBPrefsSetLdsSwitch(file, lds);  // first: it decides what counts as a standard label
        for (const int slot : slots) DBPrefsSetLabelText(file, Pref_LabelSlotField(slot), labels[slot]);
    };
    // The dialog gets the file and the form names the action, so `stored` begins none itself.
    return OptionDlg_Run(owner, &file, 0, form);
}

bool Pref_RunTitles(Window owner, FamilyFile& file) {
    enum { FirstTitle = 7000, Age = 7006, Defaults };
    constexpr int oldest_child = 99;
    const int usual_age = DBPrefsGetChildAge(nullptr);
    // A file that has no age, which reads as 0, starts with the program's usual one.
    int age = DBPrefsGetChildAge(&file) ? DBPrefsGetChildAge(&file) : usual_age;

    OptionForm form{.dialog = Label(Name::SalutationsTemplate),
                    .title = String_Load(Text::TitlesCaption),
                    .action = Undo::Titles,
                    .options = {Option_Number(Age, &age, 1, oldest_child).Refusal(Text::WrongAge)}};
    for (int title = 0; title < PrefTitleCount; ++title) {
        // The place is used after the loop has ended, so `title` is captured by value.
        const OptionPlace place{[&file, title] { return DBPrefsGetTitleText(&file, title); },
                                [&file, title](const std::u16string& text) {
                                    // Wording equal to the standard is stored as an empty text and
                                    // so doesn't count as the file's own. A field that the user
                                    // has emptied comes to the same.
                                    const bool is_standard = text == DBPrefsGetTitleText(nullptr, title);
                                    DBPrefsSetTitleText(file, title, is_standard ? u"" : text);
                                }};
        // The titles begin at 7000 and the age is 7006, so there is room for six of them at most.
        form.options.push_back(Option_Text(FirstTitle + title, place, TitleMaxLength));
    }
    form.changed = [&](OptionDialog& dialog, int control) {
        // A call without a control. If the age on show isn't the stored one, because the file had
        // none, the dialog counts as changed, and OK can store it.
        if (control == 0 && age != DBPrefsGetChildAge(&file)) dialog.MarkChanged();
        // Fills only the fields; the file keeps its titles and its age until the user confirms.
        if (control == Defaults) {
            for (int title = 0; title < PrefTitleCount; ++title)
                dialog.Show(FirstTitle + title, DBPrefsGetTitleText(nullptr, title));
            dialog.Show(Age, std::int64_t{usual_age});
        }
        // Room for one digit too many: else a typed 100 would quietly be 10.
        Edit_SetLimit(dialog.Item(Age), 3);
    };
    form.stored = [&](OptionDialog&) {
        Cache_MarkChanged(file);
        // The titles are written by their places, so only the age, held in a local, is left to
        // store.
        DBPrefsSetChildAge(file, age);
    };
    return OptionDlg_Run(owner, &file, 0, form);
}

bool Pref_RunRefNumbers(Window owner, FamilyFile& file) {
    constexpr int of_individuals = 1200, of_marriages = 1210;
    // Built in place and alive until the dialog has returned, as the options in the form point
    // into both.
    NumberGroup groups[] = {{file, RefIndividuals, of_individuals}, {file, RefMarriages, of_marriages}};
    OptionForm form{.dialog = Label(Name::RefNumberPrefs), .action = Undo::ReferenceNumbers};
    for (NumberGroup& group : groups) group.AddRows(form.options);
    form.stored = [&](OptionDialog&) {
        Cache_MarkChanged(file);
        for (const NumberGroup& group : groups) group.Store();
    };
    return OptionDlg_Run(owner, &file, 0, form);
}
