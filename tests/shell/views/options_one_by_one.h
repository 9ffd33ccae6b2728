#pragma once
// Sets one control of a dialog of options otherwise at a time, and compares what the view draws.

#include "platform/ui/images/image.h"
#include "shell/views/family_to_show.h"
#include "shell/views/option_controls.h"
#include "viewkit/view/view_paint.h"

// Set `wanted`, the control's place in its dialog, forget `done`, and open the dialog. Afterwards `changed`
// tells whether there was something to change, `control` which one it was, and `count` how many there are.
class OptionsOneByOne : public FamilyToShow {
  protected:
    void OnDialog(Window dialog) override {
        const std::vector<Window> controls = ControlsOf(dialog);
        if (dialog == done) return Press(dialog, IDCANCEL);
        done = dialog;
        count = static_cast<int>(controls.size());
        if (prepared) {
            const auto found = std::ranges::find(controls, prepared, Window_Id);
            if (found != controls.end()) Change(*found);
            return Press(dialog, IDOK);
        }
        changed = wanted < count && Change(controls[wanted]);
        if (wanted < count) control = Window_Id(controls[wanted]);
        Press(dialog, changed ? IDOK : IDCANCEL);
    }
    static void Press(Window dialog, int button) {
        Window_SendCommand(dialog, button, BN_CLICKED, Dialog_Item(dialog, button));
    }
    static bool Change(Window control) {
        const int id = Window_Id(control);
        if (IsSwitch(control)) {
            const bool before = Button_GetCheck(control);
            Window_SendMessage(control, BM_CLICK);
            return Button_GetCheck(control) != before;
        }
        if (IsField(control)) {
            std::u16string text = Window_GetText(control);
            const bool is_number = !text.empty() && text[0] >= u'0' && text[0] <= u'9';
            text = !is_number ? text + u" x" : text == u"1" ? u"2" : u"1";
            Window_SetText(control, text);
            return true;
        }
        const int rows = Combo_Count(control);
        if (rows < 2) return false;
        Combo_SetSel(control, (Combo_GetSel(control) + rows / 2) % rows);
        Window_SendCommand(Window_Parent(control), id, CBN_SELCHANGE, control);
        return true;
    }

    std::string Drawn() {
        const MetaFilePict picture = View_MakeMetafile(*main.chart);
        if (!picture.picture) return {};
        const Rect paper{0, 0, picture.width / 30 + 1, picture.height / 30 + 1};
        return Image_EncodePng(Image_Draw({paper.right, paper.bottom},
                                          [&](Device device) { MetaFile_Play(device, paper, picture); }));
    }

    int prepared = 0;  // a control to set before all else
    int wanted = 0, count = 0, control = 0;
    bool changed = false;
    Window done = nullptr;
};
