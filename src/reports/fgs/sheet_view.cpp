/*
 * Shows family group sheets in a window and prints them, singly or in batches. A rebuild gathers
 * the blocks of a sheet, has Fgs_Paginate place every line, and keeps the finished pages in the
 * view state, so that drawing only picks a page by its number. FgsView_Startup registers how the
 * state and its window are made. FgsView_PrintPage uses that registration for a temporary view: it
 * sets the mode first, then makes the window and sends it the command.
 */
#include "reports/fgs/sheet_view.h"

#include "boxes/chart_title.h"
#include "boxes/line_values.h"
#include "boxes/page_bands.h"
#include "model/kin/family_links.h"
#include "model/people/attachment_list.h"
#include "platform/base/progress.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/fgs/sheet_pages.h"
#include "storage/styles/style.h"
#include "tables/layout/report_layout.h"
#include "texts/reports.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/printing/print_batch.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_warnings.h"

namespace {

constexpr int kCueCard = 7, kLdsPoints = 8;

struct FgsState : ViewState {
    std::vector<SheetPage> pages;

    // The mode is kept among the print settings as a plain value, so FgsView_PrintPage can set it
    // through the base class before there is a window.
    SheetMode mode() const { return SheetMode(printing.sheet_mode); }
    bool IsOfNotes() const { return mode() == SheetPersonNotes || mode() == SheetMarriageNotes; }
};

// Build hands this to the builders as a callback. A picture line may come back without an
// attachment, when the format wants something shown in place of a missing picture; only when there
// is neither is the result empty.
std::optional<PictureLine> PictureOf(const FgsState& view, int entry, FIELDCODE code, FieldRow whose) {
    const PictureLine picture{view.owner->file.get(),
                              Box_GetPicture(view, entry, {whose.individual, whose.marriage}, code), FitTop,
                              Box_MissingPicture(Box_GetFormat(view, entry).picture)};
    if (!picture.attachment && picture.missing == MissingPicture::Nothing) return {};
    return picture;
}

// Each note may have a font of its own, which only paper shows.
Font FontOfNote(const FgsState& view) {
    const FamilyFile& file = *view.owner->file;
    const RecordRef record =
        view.mode() == SheetPersonNotes ? IndRef(view.primary_individual) : MrgRef(view.primary_marriage);
    // Number 0 means that there is no current record. No note is looked up then, and the font is
    // asked for with note 0.
    const RecordNo note = record.number ? Rec_GetAttch(file, record, AttchNotePosition) : 0;
    return FontCache_Intern(Style_GetFont(file, view.style, Opt::Font | SlotSmallText, {note, 0}));
}

// Gives one item for each line of the style, in the same order, because a block finds its font and
// colour by its entry number. A sheet of notes has a single item, at entry 0.
std::vector<TextItem> FontsOf(const FgsState& view, bool lds) {
    if (view.IsOfNotes()) return {{.font = FontOfNote(view)}};
    std::vector<TextItem> entries;
    for (const BoxFormat& format : Box_Look(view).lines) {
        entries.push_back(format.Item({}));
        if (!lds) continue;
        // On an LDS sheet only the height is replaced, whatever the style says; the rest of each
        // line's font and its colour stay.
        LogFont small = FontCache_GetLogFont(format.font);
        small.height = kLdsPoints;
        entries.back().font = FontCache_Intern(small);
    }
    return entries;
}

void Build(FgsState& view) {
    const FamilyFile& file = *view.owner->file;
    view.pages.clear();
    Box_LoadFormats(view);
    SheetSource source{file,
                       view.style,
                       view.mode(),
                       view.primary_individual,
                       view.primary_marriage,
                       std::bind_front(PictureOf, std::cref(view))};
    // A blank form is built for person 0 and marriage 0, so that nobody's facts get into it.
    if (view.blank_boxes) source.individual = source.marriage = 0;
    const Sheet sheet = Fgs_BuildItems(source);

    const bool titled = view.mode() == SheetOfStyle;
    // Both strings must outlive the call of Fgs_Paginate, since the look holds the date only as a
    // view of this text.
    const std::u16string title = titled ? Box_GetTitleText(view) : u"",
                         date = titled ? Style_GetString(file, view.style, Opt::UserDate) : u"";
    const SheetLook look{{view.page_metrics.printable.cx, Box_UsablePageHeight(view)},
                         FontsOf(view, sheet.lds),
                         Box_GetFormat(view, SlotTitle).Item(title),
                         date};
    // The lambda limits the life of the progress box: it is gone before any of the warnings below
    // can open.
    SheetPages laid = [&] {
        const WaitBoxScope progress(Text::LayingOutSheet);
        return Fgs_Paginate(Gfx_BeginRender(view), sheet, look);
    }();
    view.pages = std::move(laid.pages);
    // The extent is one page even if there are none. VIEW_DRAW then gets page 1 with an empty
    // vector, fails its range check and draws nothing.
    View_SetExtentPages(view, look.page.cx, std::max(1, static_cast<int>(view.pages.size())));
    BookPage_BeginItem(view);
    // Page numbers start at 1 and the vector at 0: page 3 hands over the people of pages[2].
    for (int page = 1; page <= std::ssize(view.pages); ++page)
        BookPage_AddPage(view, page, view.pages[page - 1].people);
    // A batch passes over those who have no notes.
    view.empty = view.mode() != SheetOfNothing && (view.pages.empty() || (view.batch && !sheet.has_text));
    // Once for a whole batch, too, whose sheets differ.
    const auto warn = [&view](int text, bool applies) {
        // Outside a batch View_IsNews hears of the sheets that fit as well. In a batch it hears
        // only of cramped ones, so a good sheet between two bad ones isn't reported to it.
        if ((applies || !view.batch) && View_IsNews(view, text, applies)) MsgBox_Warning(view.window, text);
    };
    warn(sheet.lds ? Text::LdsCramped : Text::FamilyPageCramped, laid.family_page_cramped);
    warn(Text::SectionsCramped, laid.sections_cramped);
}

// Runs when a batch begins, so view.batch must be set. The question appears only if some member
// has no marriage, because any_of is tested first. Any answer but Yes leaves singles false, and No
// is the preset button. In the other modes singles keeps its value.
void AskAboutSingles(FgsState& view) {
    if (view.mode() != SheetOfStyle && view.mode() != SheetFamilyPage) return;
    const auto is_single = [&](RecordNo person) {
        return Rec_GetMarriageCount(*view.owner->file, person) == 0;
    };
    view.batch->singles =
        std::ranges::any_of(view.batch->members, is_single) &&
        MsgBox_StringId(view.window, view.mode() == SheetOfStyle ? Text::AskSingles : Text::AskSinglesOnPage,
                        MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

LResult FgsView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The cast holds because MakeRecord makes the state as an FgsState; CreateView must not be
    // given any other kind.
    auto& view = static_cast<FgsState&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD: Build(view); return 0;
        case VIEW_CURRENT_CHANGED:
        case VIEW_FONTS_CHANGED: View_Rebuild(view); return 0;
        case VIEW_DRAW:
            if (view.page >= 1 && view.page <= std::ssize(view.pages))
                Fgs_DrawPage(Gfx_BeginRender(view), view.pages[view.page - 1], view.drawing_rect,
                             Box_GetLinePen(view).color);
            return 0;
        case VIEW_GET_END: return View_AnswerPageEnd(view, lParam);
        case VIEW_BATCH_BEGIN: AskAboutSingles(view); return 0;
        case VIEW_BATCH_END:
            // Told once at the end, instead of for each record that was passed over.
            if (view.IsOfNotes() && view.batch->some_empty) MsgBox_Warning(window, Text::SomeHadNoNotes);
            return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(int type, AppState& workspace) {
    auto view = std::make_unique<FgsState>();
    View_InitState(*view, type, &workspace);
    view->paged = view->footer = view->printing.one_page_wide = view->printing.by_family = true;
    view->unsupported.insert({PopupPeople, CommandPeopleToInclude, CommandGenerations, CommandOptions,
                              CommandMaximumWidths, CommandSort, CommandBoxStyles, CommandBackgroundPicture});
    return view;
}

Window CreateView(ViewState& view) {
    const Window window = View_CreateWindow(view, FgsView_WndProc);
    View_PostChanged(view, kCueCard);
    return window;
}

// Kinds that aren't listed are printed as the sheet of one person.
SheetMode ModeOfPage(int view_kind) {
    switch (view_kind) {
        case FamilyPage: return SheetFamilyPage;
        case MarriageFactsPage: return SheetOfMarriage;
        case NotesPage: return SheetPersonNotes;
        case MarriageNotesPage: return SheetMarriageNotes;
        default: return SheetOfPerson;
    }
}

}  // namespace

// Must run before FgsView_PrintPage, which gets its view from the maker registered here.
void FgsView_Startup() { ViewKind_SetMaker({GroupSheet}, {.record = MakeRecord, .create = CreateView}); }

void FgsView_PrintPage(AppState& app, int command) {
    const SheetMode mode = ModeOfPage(app.view_kind);
    const bool notes = mode == SheetPersonNotes || mode == SheetMarriageNotes;
    const std::unique_ptr<ViewState> view = ViewKind_Register(GroupSheet, app, true);
    // Page setup needs no contents, and Build never marks a view in this mode as empty.
    view->printing.sheet_mode = command == CommandPageSetup ? SheetOfNothing : mode;
    // Goes by the mode of the page and not by sheet_mode, so that page setup, too, knows whether
    // the page is about a person or a family.
    view->printing.by_family = mode != SheetOfPerson && mode != SheetPersonNotes;
    if (notes) view->style_index = PermNotes;
    // Making the window commits what was typed, so that no failure of the printing can take it back.
    const std::unique_ptr<WindowHandle, decltype(&Window_Destroy)> window(ViewKind_Create(*view),
                                                                          Window_Destroy);
    if (command != CommandPageSetup && !notes && Vkw_Edition() != EditionSleuth)
        MsgBox_Warning(app.main_window, Text::PrintedAsSheet);
    // Sent and not posted, so the command is done before the locals go. The window is declared
    // after its record and therefore destroyed first, while the state it uses still exists.
    Window_SendMessage(window.get(), WM_COMMAND, command);
}
