/*
 * Decides, whenever a popup menu opens, which of its commands can be used. A first pass grays
 * nearly everything while the file has no people, then a function for the popup refines that, and
 * at last comes what this view can't do. Later steps overrule earlier ones, so their order is part
 * of the rules. The functions share a MenuState, worked out once for each opening.
 */
#include <algorithm>
#include <initializer_list>
#include <iterator>

#include "platform/ui/windows/message.h"
#include "storage/pages/undo_view.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/viewkit.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_services.h"

namespace {

// What decides about most items.
struct MenuState {
    // `file` may be null, but has_people and writable are true only when there is one. Archive
    // mode counts as not writable.
    const ViewState& view;
    Menu popup;
    const FamilyFile* file;
    bool has_people;
    bool writable;

    void Gray(std::initializer_list<int> commands) const {
        for (const int command : commands) Menu_Gray(popup, command);
    }
    // Both ends are included. It relies on the commands between them having consecutive numbers.
    void GrayRange(int first, int last) const {
        for (int command = first; command <= last; ++command) Menu_Gray(popup, command);
    }
    bool IsOneOf(std::initializer_list<int> types) const {
        return std::ranges::find(types, view.type) != types.end();
    }
};

void UpdateFile(const MenuState& state) {
    const ViewState& view = state.view;
    if (view.empty || !state.has_people) Menu_Gray(state.popup, CommandExportView);
    if (view.empty) state.Gray({CommandPrint, CommandPublish});
}

void UpdateEdit(const MenuState& state, LParam position) {
    const ViewState& view = state.view;
    const LResult pane = Window_SendMessage(view.owner->main_window, MAIN_GET_PANE, PaneFocus);
    // The pane with the focus fills in the Edit menu itself. The passes at the end of
    // View_OnInitMenuPopup still go over the result.
    if (pane && reinterpret_cast<Window>(pane) != view.window) {
        Window_SendMessage(reinterpret_cast<Window>(pane), WM_INITMENUPOPUP,
                           reinterpret_cast<WParam>(state.popup), position);
        return;
    }
    const auto object = static_cast<RecordNo>(Window_SendMessage(view.window, VIEW_GET_OBJECT));
    // Grayed before the object is asked, so that object_menu can enable again what suits it. With
    // an object, cutting and pasting are then grayed once more, whatever it answered, but Delete
    // stays as object_menu left it.
    state.Gray({CommandCut, CommandPaste, CommandPasteSpecial, CommandDelete});
    View_Services().object_menu(view, object, state.popup);
    if (object)
        state.Gray({CommandCut, CommandPaste, CommandPasteSpecial});
    else
        Menu_Enable(state.popup, CommandCopy, !state.IsOneOf({BooksView, KinseekerCenter, PublishingCenter}));
    Undo_UpdateMenu(state.file, state.popup, CommandUndo);
}

void UpdateView(const MenuState& state) {
    // Without people the whole popup has been grayed; these four commands are of use even then.
    if (!state.has_people)
        for (const int command : {CommandFamilyPage, CommandArchive, CommandZoom, CommandOnline})
            Menu_Enable(state.popup, command);
    Menu_Gray(state.popup, CommandSource);
    if (!state.view.owner->individual) Menu_GrayPopup(state.popup, PopupMoreIndividual);
    if (!state.view.owner->marriage) Menu_GrayPopup(state.popup, PopupMoreFamily);
    // Must follow the loop above, which may just have enabled the zoom.
    if (state.IsOneOf({BooksView, KinseekerCenter, PublishingCenter})) Menu_Gray(state.popup, CommandZoom);
}

// Pictures are placed on trees whose boxes the user places himself.
void UpdatePicture(const MenuState& state) {
    const ViewState& view = state.view;
    const auto object = static_cast<RecordNo>(Window_SendMessage(view.window, VIEW_GET_OBJECT));
    // Here the commands begin gray, and the steps below enable what is possible.
    Menu_GrayAll(state.popup);
    View_Services().object_menu(view, object, state.popup);
    if (view.selected_picture < 0) {  // one in a box has its caption in the scrapbook
        state.Gray({CommandPictureCaption, CommandPictureProperties});
    } else if (const Size size = View_Services().object_size(*state.file, object);
               size == Size()) {  // a caption by itself
        Menu_SetTextId(state.popup, CommandPictureProperties, Text::MenuCaptionProperties);
        Menu_Gray(state.popup, CommandMoreAboutObject);
        DeleteMenu(state.popup, CommandContrast, MF_BYCOMMAND);
    }
    // The same two settings that let boxes be moved in view_input.cpp: 1 for an ancestor tree, 0
    // for a descendant tree.
    if ((view.type == AncestorTree && view.Setting(Opt::TreeFormat) == 1) ||
        (view.type == DescendantTree && view.Setting(Opt::DescendantBook) == 0))
        for (const int command : {CommandPictureFromFile, CommandPictureFromCd, CommandPictureFromScanner,
                                  CommandPictureFromScrapbook, CommandInsertCaption})
            Menu_Enable(state.popup, command);
    if (!view.unsupported.contains(CommandBackgroundPicture))
        Menu_Enable(state.popup, CommandBackgroundPicture);
    // Comes last, to take back whatever was enabled above when nothing may be changed or the view
    // is empty.
    if (!state.writable || view.empty) {
        state.GrayRange(CommandPictureFromFile, CommandPictureProperties);
        state.Gray({CommandContrast, CommandEditPicture, CommandRetakePicture});
    }
}

void UpdateFormat(const MenuState& state) {
    const ViewState& view = state.view;
    if (!view.Setting(Opt::MovedBoxes)) Menu_Gray(state.popup, CommandResetBoxes);
    if (view.type != MapView) Menu_Gray(state.popup, CommandChangeMap);
    if (!state.has_people) Menu_Enable(state.popup, CommandPageLines);
    Menu_Check(state.popup, CommandPageLines, view.page_lines);
    // The two ranges depend on the numbers of the view types: one that is put between their ends
    // counts as a report, too. Inside a book such a report loses its Format command.
    const bool report = state.IsOneOf({KinshipReport, CustomReport}) ||
                        (view.type >= RelationshipReport && view.type <= AlternateFactsReport) ||
                        (view.type >= RegisterReport && view.type <= BookContentsView);
    if (view.book_item && report) Menu_Gray(state.popup, CommandFormat);
}

void UpdateBooks(const MenuState& state) {
    if (!state.writable) state.Gray({CommandNewBook, CommandDeleteBook, CommandSavedViews});
    // With no item lent, the answer is an empty item and closing isn't grayed here.
    if (const BookItem item = ViewMgr_GetShownItem(*state.view.owner);
        item && item.book == Book_GetSavedViews(*state.file))
        Menu_Gray(state.popup, CommandCloseItem);  // a saved view is left for another view
    // The commands on books and items keep their state only in the list of books, and only when it
    // can be changed. Elsewhere the whole range is grayed.
    if (state.view.type == BooksView && state.writable)
        Menu_Gray(state.popup, CommandSavedViews);
    else
        state.GrayRange(CommandBookProperties, CommandRemoveItem);
}

}  // namespace

void View_OnInitMenuPopup(ViewState& view, Menu popup, LParam position) {
    const FamilyFile* file = view.owner->file.get();
    const MenuState state{view, popup, file, file && Ind_GetCount(*file) > 0,
                          file && !file->IsReadOnly() && !view.owner->archive_mode};
    const int key = Menu_GetPopupKey(popup);
    constexpr int work_without_people[] = {PopupFile, PopupEdit, PopupPreferences, PopupHelp};
    // Everything is enabled at first, people or not, so UpdateBooks has only to gray.
    if (key == PopupBooks)
        Menu_EnableAll(popup);
    else if (!state.has_people && !std::ranges::count(work_without_people, key))
        Menu_GrayAll(popup);
    switch (key) {
        case PopupFile: UpdateFile(state); break;
        case PopupEdit: UpdateEdit(state, position); break;
        case PopupView: UpdateView(state); break;
        case PopupPeople:
            Menu_Gray(popup, CommandMergeTwo);
            if (view.empty) Menu_Gray(popup, CommandDeleteSelected);
            break;
        case PopupPicture: UpdatePicture(state); break;
        case PopupFormat: UpdateFormat(state); break;
        case PopupMoreIndividual:
            if (!view.owner->individual) Menu_GrayAll(popup);
            break;
        case PopupMoreFamily:
            if (!view.owner->marriage) Menu_GrayAll(popup);
            break;
        case PopupBooks: UpdateBooks(state); break;
    }
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (const int command = GetMenuItemId(popup, i); View_LacksDialog(view, command))
            Menu_Gray(popup, command);
    // What this kind of view can't do, whole popups among it.
    for (const int what : view.unsupported) {
        // An entry may be a command or the key of a popup, so both are tried.
        Menu_Gray(popup, what);
        Menu_GrayPopup(popup, what);
    }
    // When the popup that opens is itself among them, all its items go gray, whatever was decided
    // before.
    if (view.unsupported.contains(key)) Menu_GrayAll(popup);
    // After the graying, so that the calculators stay usable even in a view that can do nothing
    // else with people. One that is named in `unsupported` itself stays gray.
    if (key == PopupPeople && state.has_people)  // the calculators need nothing of the view
        for (const int command : {CommandRelationshipCalculator, CommandSoundexCalculator})
            Menu_Enable(popup, command, !view.unsupported.contains(command));
}
