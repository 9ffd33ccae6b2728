#pragma once
// A dialog as an object: what it knows are its members, what it does are the functions it overrides. For
// dialogs that are more than a table of settings (option_dialog.h).

#include <initializer_list>
#include <string>
#include <string_view>

#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"

class DialogObject {
  public:
    DialogObject() = default;
    DialogObject(const DialogObject&) = delete;
    DialogObject& operator=(const DialogObject&) = delete;
    virtual ~DialogObject() = default;

    int Run(std::string_view name, Window owner);      // modal: what End was given
    void Create(std::string_view name, Window owner);  // modeless, and hidden; the object must outlive it
    Window window() const { return window_; }          // none while it isn't open

  protected:
    virtual void OnOpen() {}
    virtual void OnClick(int id) = 0;  // a button, Esc and the close box too; not Help
    virtual void OnSize() {}           // of a dialog that the user can resize
    virtual void OnNotice(int /*id*/, int /*notification*/) {}
    // Keys that data-entry fields offer (form_keys.h). False leaves the key to the field.
    virtual bool OnKey(int /*key*/) { return false; }

    Window Item(int id) const { return Dialog_Item(window_, id); }
    std::u16string Text(int id) const { return Dialog_GetItemText(window_, id); }
    void SetText(int id, std::u16string_view text) const { Dialog_SetItemText(window_, id, text); }
    bool IsOn(int id) const { return Dialog_IsChecked(window_, id) != 0; }
    void SetOn(int id, bool on) const { Dialog_Check(window_, id, on); }
    void Enable(std::initializer_list<int> ids, bool on) const;
    void Show(std::initializer_list<int> ids, bool on) const;
    void Focus(int id);  // a field's text is selected
    void SetHelpTopic(int topic) const;
    void End(int result) const { Dialog_End(window_, result); }

  private:
    static LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam);

    Window window_ = nullptr;
    bool focus_chosen_ = false;
};
