#pragma once
// What the pages of More About have in common: a dialog template that grows with the view, and fields that
// are stored when they are left, each time as an undoable action.
//
// One rule keeps typed text from being lost or stored in the wrong place: a field that is marked modified
// holds text that isn't stored. Only one can be so; loading leaves it alone, and whoever puts something else
// under it commits first.

#include <functional>
#include <string>

#include "editors/more_about/more_about.h"
#include "editors/page/page_flag.h"
#include "editors/page/page_scale.h"
#include "editors/page/refused_text.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/menus/menu.h"
#include "storage/records/field_code.h"

class AboutPage {
  public:
    virtual ~AboutPage() = default;

    // ---- for the view ----

    void Create(const LogFont& font);
    void Layout(const Rect& place, double text);
    virtual void Open();    // shows the view's record, which is another one than before
    virtual void Reload();  // the records have changed behind the page
    // Stores all that was typed. False: something is refused.
    bool Commit();
    bool ShowRefusal();  // after that: the user lands on it
    void Close();        // the controls are about to go
    void TakeFocus() const;
    void ShowStatus(bool active, bool now) const;  // what the page is for, and where its sources are
    virtual void GoToField(FIELDCODE, int /*occurrence*/) {}
    virtual void AttachWords(const FamilyFile*) {}
    // Before anything is stored, the page is asked whether it wants the command as things are.
    virtual bool TakesCommand(int command) const;
    virtual void OnMenuCommand(int command);
    virtual void UpdateMenu(Menu popup);

  protected:
    AboutPage(MoreAbout& view, const char* template_name, std::span<const Stretch> stretches,
              int first_control)
        : view_(view), current_(first_control), template_name_(template_name), stretches_(stretches) {}

    // ---- what a page fills in ----

    virtual void SetUp() {}   // the controls are there
    virtual void Load() = 0;  // the records into the controls, by SetField
    // `ask`: the user is there to be asked. False: refused. The field's text stays unless it is unmarked.
    virtual bool StoreField(int id, bool ask) = 0;
    virtual bool StoreRest(bool /*ask*/) { return true; }  // what isn't stored by leaving a field
    virtual bool IsStoredField(int /*id*/) const { return true; }
    virtual void OnFocus(int id);
    virtual void OnTyping(int /*id*/) {}
    virtual void OnControl(int /*id*/, int /*notification*/) {}  // of those that are no text fields
    virtual bool OnKey(int key);
    virtual bool OnMessage(unsigned /*message*/, WParam, LParam) { return false; }
    virtual void PlaceMore(const PageScale& /*across*/, double /*unit_down*/) {}
    virtual bool HasSource() const { return false; }  // can the current control have citations?
    virtual void Undo();
    virtual void UpdateUndo(Menu menu, bool right_click) const;

    // ---- what it works with ----

    FamilyFile& File() const { return *view_.app.file; }
    RecordRef Record() const { return view_.record; }
    bool HasRecord() const { return MoreAbout_HasRecord(view_); }
    bool IsReadOnly() const;
    Window Item(int id) const { return Dialog_Item(window_, id); }
    void Enable(int id, bool on) const { Window_Enable(Item(id), on); }
    void SetVisible(int id, bool on) const;
    void SetField(int id, std::u16string_view text) const;  // unless something is typed in it
    void SetTip(int id, int tip) const;                     // of a text field: while it is empty
    void FocusTo(int id);                                   // when the message being handled is done
    Window FocusedEdit() const;

    void Refresh();  // Load, and the title
    bool HasTypedText() const;
    void DropTypedText();
    void RememberRefused(int id, std::u16string text);  // Undo brings it back, to be mended
    bool CommitField();
    // Runs work that stores and may ask: nothing else is stored from inside, and nothing at all in a
    // read-only file.
    bool Storing(const std::function<bool(bool ask)>& work);
    bool StoreAsField(int id, FIELDCODE code, bool ask);  // the record's field, from the control's text

    MoreAbout& view_;
    Window window_ = nullptr;
    DlgItems places_;       // as designed
    int current_;           // control that has, or last had, the focus
    int ref_number_ = 0;    // the field of the reference number, if there is one
    bool loading_ = false;  // the page itself writes into its controls
    bool storing_ = false;
    bool closing_ = false;  // what isn't stored now is lost

  private:
    static LResult Procedure(Window window, unsigned message, WParam wParam, LParam lParam);
    void OnNotice(int id, int notification, Window control);
    void OnEdit(int id, int notification);

    const char* template_name_;
    std::span<const Stretch> stretches_;
    LogFont font_;
    int typed_ = 0;  // the field that was typed in last
    RefusedText refused_;
    bool refusal_told_ = false;  // the user has just read why it isn't stored
    struct {
        int control = 0;  // 0: none
        std::u16string text;
        bool leaving = false;  // it was refused as the user left the field, who is still on the way
    } undone_;                 // typing that was taken back before it was stored
    bool closed_ = false;
};
