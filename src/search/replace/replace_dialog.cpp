/*
 * Lets the user search a family file, or one text in a window of its own, and replace what is
 * found. The same dialog serves twice: first it asks what to look for, then the run calls it again
 * for each occurrence it has to ask about. Dialog and run work on one shared request, so what is
 * typed during a question is what the run searches for next. A session ties the run to the
 * progress box, has the view rebuilt after changes and tells the result.
 */
#include "search/replace/replace_dialog.h"

#include <ranges>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/message.h"
#include "search/replace/file_texts.h"
#include "search/search_commands.h"
#include "search/stoppable.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/search.h"
#include "viewkit/command_ids.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int FindEdit = 1000, ReplaceEdit = 1001, FindButton = 1002, ReplaceButton = 1003, AllButton = 1004,
              CaseBox = 1005, WordsBox = 1006, FoundText = 1007, PlaceText = 1008, ContextEdit = 1009;
constexpr int FoundTopic = 20130000;
constexpr int TextLimit = 256;

// One object for the whole program. The run keeps a reference to it, so a text changed during a
// question reaches the run without being handed over.
ReplaceRequest& TheRequest() {
    static ReplaceRequest request;
    return request;
}

// Asks what to find, or, with an occurrence, what to do about it.
class ReplaceDialog : public DialogObject {
  public:
    // `found` and the text it views belong to the caller and must outlive the dialog; null means
    // that nothing has been found yet. In a read-only file or archive mode searching still works,
    // but nothing can be replaced.
    ReplaceDialog(const AppState& app, Window owner, const ReplaceFound* found)
        : owner_(owner), found_(found), may_replace_(!app.file->IsReadOnly() && !app.archive_mode) {}

    ReplaceAction Ask() {
        Run("SRCHRPLDLG", owner_);
        return action_;
    }

  private:
    void OnOpen() override {
        for (const int id : {FindEdit, ReplaceEdit}) Edit_SetLimit(Item(id), TextLimit);
        SetOn(CaseBox, request_.match_case);
        SetOn(WordsBox, request_.whole_words);
        SetText(FindEdit, request_.find);
        SetText(ReplaceEdit, request_.replacement);
        Enable({ReplaceEdit}, may_replace_);
        // Called by hand so that the buttons fit the texts just filled in; with nothing to find,
        // all of them start disabled.
        OnNotice(FindEdit, EN_CHANGE);
        found_ ? ShowFound() : HideLowerHalf();
    }

    // Cuts the window off at the upper edge of FoundText. The controls that need an occurrence are
    // hidden as well, or the Tab key could still reach them.
    void HideLowerHalf() {
        const Rect whole = Window_Rect(window());
        Window_Resize(window(), whole.width(), Window_Rect(Item(FoundText)).top - whole.top);
        Show({FoundText, PlaceText, ContextEdit, ReplaceButton}, false);
        Focus(FindEdit);
    }

    void ShowFound() {
        SetHelpTopic(FoundTopic);
        SetText(FindButton, String_Load(Text::FindNext));
        SetText(PlaceText, found_->label);
        const ReplaceSnippet snippet = Replace_GetSnippet(found_->text, found_->occurrence);
        SetText(ContextEdit, snippet.text);
        // The span counts from the start of the snippet; found_->occurrence counts from the start
        // of the whole text and would select the wrong place.
        Edit_SetSel(Item(ContextEdit), static_cast<int>(snippet.occurrence.start),
                    static_cast<int>(snippet.occurrence.End()));
        Focus(ShowDefault());
    }

    // Enter replaces what was found. Whoever has typed nothing to replace it with only looks for it, and must
    // not lose it by pressing Enter once more.
    int ShowDefault() const {
        // request_ isn't written before a click, so until then it still holds the text that was
        // found.
        const bool replaces = may_replace_ && Text(FindEdit) == request_.find && !Text(ReplaceEdit).empty();
        const int button = replaces ? ReplaceButton : FindButton;
        Window_SendMessage(window(), DM_SETDEFID, button);
        return button;
    }

    void OnNotice(int id, int notification) override {
        if (notification != EN_CHANGE) return;
        if (found_) ShowDefault();
        if (id != FindEdit) return;
        const std::u16string sought = Text(FindEdit);
        // The occurrence belongs to the old text. If "Hal" was found and the field now reads
        // "Hals", only Find stays enabled, until the field reads "Hal" again. Before the first
        // search there is no such tie.
        const bool is_what_was_found = !found_ || sought == request_.find;
        Enable({FindButton}, !sought.empty());
        Enable({ReplaceButton, AllButton}, !sought.empty() && may_replace_ && is_what_was_found);
    }

    void OnClick(int id) override {
        switch (id) {
            case FindButton: action_ = ReplaceAction::FindNext; break;
            case ReplaceButton: action_ = ReplaceAction::Replace; break;
            case AllButton: action_ = ReplaceAction::ReplaceAll; break;
            case IDCANCEL: break;
            default: return;
        }
        request_ = {Text(FindEdit), Text(ReplaceEdit), IsOn(CaseBox), IsOn(WordsBox)};
        End(1);
    }

    Window owner_;
    const ReplaceFound* found_;
    bool may_replace_;
    ReplaceRequest& request_ = TheRequest();
    ReplaceAction action_ = ReplaceAction::Close;
};

// A run with the user. However it ends, the view shows what the file holds, and the file is let go of.
class Session {
  public:
    // The callback keeps a copy of `show`, because a default argument is gone once the constructor
    // has returned.
    Session(AppState& app, Window owner, ReplaceAction action, const std::function<void(TextSpan)>& show = {})
        : run(*app.file, TheRequest(), action,
              [&app, owner, show](const ReplaceFound& found) {
                  if (show) show(found.occurrence);
                  return ReplaceDialog(app, owner, &found).Ask();
              }),
          app_(app),
          owner_(owner) {}
    // Posted, not sent: it waits in the queue while `run` is destroyed, which keeps the last
    // replacements.
    ~Session() { Window_PostMessage(app_.main_window, MAIN_REBUILD_DONE); }

    bool Walk(const std::function<void()>& walk) {
        bool finished = false;
        WaitBox_Stoppable([&] { finished = run.Walk(walk); });
        // A restart doesn't reset changed(), so replacements made for an earlier text still bring
        // the view up to date. The rebuild is sent, so it is done before TellResult shows a
        // message.
        if (run.changed()) {
            View_Services().close_find(app_);
            Window_SendMessage(app_.view, VIEW_REBUILD);
        }
        return finished;
    }

    void TellResult() const {
        if (!run.refused().empty())
            MsgBox_StringId(owner_, Text::SomeRefused, MB_OK | MB_ICONINFORMATION, {}, {NamesOfRefused()});
        // Without a restart, both walks of a session add to the same count. It can be 0 here, when
        // the user only looked at what was found.
        if (run.found()) {
            MsgBox_StringId(owner_, Text::ReplacementCount, MB_OK | MB_ICONINFORMATION, {}, {run.count()});
        } else {
            MsgBox_StringId(owner_, Text::TextNotFound, MB_OK | MB_ICONINFORMATION);
            // Posted, so that this session ends before the command opens the dialog again.
            Window_PostMessage(owner_, WM_COMMAND, CommandReplace);
        }
    }

    ReplaceRun run;

  private:
    std::u16string NamesOfRefused() const {
        constexpr std::size_t most = 15;
        std::u16string names;
        for (const std::u16string& name : run.refused() | std::views::take(most)) names += name + u'\n';
        if (run.refused().size() > most) names += u"...";
        return names;
    }

    AppState& app_;
    Window owner_;
};

ReplaceAction AskWhatToFind(const AppState& app, Window owner) {
    // The boxes start afresh with each command, while the two texts stay as they were last typed.
    TheRequest().match_case = false;
    TheRequest().whole_words = true;
    return ReplaceDialog(app, owner, nullptr).Ask();
}

// Without `first` the whole file at once.
void RunSession(AppState& app, const std::function<void(ReplaceRun&)>& first, RecordRef searched) {
    if (!first && !Search_ReturnToFamilyPage(app)) return;
    const ReplaceAction action = AskWhatToFind(app, app.main_window);
    if (action == ReplaceAction::Close) return;
    // One session serves both walks, so Replace All, once chosen in the note, goes on through the
    // file without further questions.
    Session session(app, app.main_window, action);
    if (first) {
        if (!session.Walk([&] { first(session.run); })) return;
        constexpr unsigned question = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;
        // No is the default button. The page is changed only after Yes, so whoever declines stays
        // where he is.
        if (MsgBox_StringId(app.main_window, Text::AskForRestOfText, question,
                            String_Load(Text::AskForRestTitle)) != IDYES ||
            !Search_ReturnToFamilyPage(app))
            return;
    }
    if (session.Walk([&] { Replace_SearchFile(session.run, searched); })) session.TellResult();
}

}  // namespace

void Replace_RunCommand(AppState& app) {
    // Number 0 stands for no note.
    if (const RecordRef note = Search_GetShownNote(app); note.number)
        RunSession(
            app, [note](ReplaceRun& run) { Replace_SearchNote(run, note); }, note);
    else
        RunSession(app, {}, {});
}

void Replace_RunInTextItem(AppState& app, Window owner, const std::function<void(ReplaceRun&)>& search,
                           const std::function<void(TextSpan)>& show) {
    const ReplaceAction action = AskWhatToFind(app, owner);
    if (action == ReplaceAction::Close) return;
    Session session(app, owner, action, show);
    // After a restart `search` is called again, and has to hand over the text as it stands then,
    // with what was already replaced.
    if (session.Walk([&] { search(session.run); })) session.TellResult();
}
