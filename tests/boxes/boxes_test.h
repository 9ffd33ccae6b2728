/*
 * Sets up a couple with a child and a view that measures text with a printer context. The file
 * begins in the base class and moves into app with the first Use, so tests reach it through
 * family(), and TearDown hands it back. Options are written to the style and take effect when
 * Box_LoadFormats reads them, which is why Use, Set and SetLines all end with it. What was laid
 * out is then read from the shared text block.
 */
#pragma once
// A view without a window, and a person to put into its boxes.

#include "boxes/box_text.h"
#include "boxes/boxes_startup.h"
#include "model/model_test.h"
#include "model/people/marriage.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style.h"
#include "viewkit/printing/print_settings.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_services.h"

struct BoxesTest : ModelTest {
    BoxesTest() {
        Boxes_Startup();
        Rec_AddMarriage(*file, john, marriage, true);
        Rec_AddMarriage(*file, mary, marriage, false);
        Rec_AddChild(*file, child, {marriage});
        Name(john, u"John Paul Smith");
        Name(mary, u"Mary Jones");
        Ind_SetFactDate(*file, john, IND_DATE_0, DateSet(1850, 9, 12, DatePlain));
        Ind_SetFactLine(*file, john, IND_LINE_0, u"Springfield, Sangamon County, Illinois, United States");
        Ind_SetFactDate(*file, john, IND_DATE_1, DateSet(1920, 0, 0, DateAbout));
        Mrg_SetFactDate(*file, marriage, MRG_DATE_0, DateSet(1875, 0, 0, DatePlain));
        Use(AncestorTree);
    }
    // The services are shared by all views, and the functions that Picture puts there hold this
    // fixture. They must go with it, or a later test would call into a destroyed object.
    ~BoxesTest() override { View_Services() = {}; }
    void TearDown() override {
        // The base class works on its own file member, so the file has to be back there before its
        // TearDown runs.
        file = std::move(app.file);
        ModelTest::TearDown();
    }

    // From here on the workspace has the file: family().
    void Use(int type) {
        // Only the first call has a file to move. Without the check a second Use would overwrite
        // the one in app with nothing.
        if (file) app.file = std::move(file);
        View_InitState(view, type, &app);
        // The print settings below are read from the view's style, so the style has to be in place
        // before the printer context is made.
        view.style = view.book_style = Style_GetPermanent(family(), view.style_index);
        view.primary_individual = john;
        view.measuring = Print_CreatePrinterDC(Print_SettingsFromStyle(view));
        Box_LoadFormats(view);
    }
    // The constructor already calls Name before Use has moved the file, hence the two places to
    // look in.
    FamilyFile& family() { return app.file ? *app.file : *file; }
    void Name(RecordNo person, std::u16string_view name) {
        Ind_SetName(family(), person, IND_NAME, Name_SetText(name));
    }

    using Settings = std::vector<std::pair<StyleKey, std::uint32_t>>;
    // An option of a single line has the line's number added to its key, as in Opt::Label | 1; a
    // key like Opt::MaleBox holds for the whole view.
    void Set(const Settings& settings) {
        for (const auto& [key, value] : settings) Style_SetValue(family(), view.style, key, value);
        Box_LoadFormats(view);
    }
    // In place of the lines so far, and of their options.
    void SetLines(const std::vector<FIELDCODE>& codes, Settings settings = {}) {
        for (unsigned line = 1; line <= 4; ++line) Style_RemoveValues(family(), view.style, line);
        for (StyleKey line = 1; line <= codes.size(); ++line)
            settings.emplace_back(Opt::Field | line, codes[line - 1]);
        Set(settings);
    }

    // Of the box last laid out; a picture is "[]".
    static std::string Lines() {
        // A bar ends each line, so an empty line shows as a bar of its own.
        std::string text;
        for (const BlockLine& line : TextBlock_Get().lines) {
            const auto* words = std::get_if<TextLine>(&line.what);
            text += (words                                         ? ToUtf8(words->text)
                     : std::holds_alternative<RuleLine>(line.what) ? "--"
                                                                   : "[]") +
                    "|";
        }
        return text;
    }

    // One that only the view's services know of: it can't be deleted, and the file isn't sound with it.
    RecordNo Picture(Size size) {
        damaged = true;
        // Answers for every picture, so the size given in the last call holds for the earlier ones
        // too.
        View_Services().object_size = [size](const FamilyFile&, RecordNo) { return size; };
        View_Services().draw_object = [this](const RenderContext& context, const FamilyFile&, RecordNo,
                                             const Rect& room, int) {
            painted.push_back(room);
            brightness = context.brightness;
        };
        const RecordNo picture = Attch_Create(family(), 0);
        Attch_SetType(family(), picture, AttchOle);
        Attch_SetObj(family(), picture, {1});
        return picture;
    }

    // These records are made in the base class's file before the constructor body begins to fill
    // them.
    RecordNo john = Rec_NewInd(*file, SexMale), mary = Rec_NewInd(*file, SexFemale),
             child = Rec_NewInd(*file, SexMale), marriage = Rec_NewMrg(*file);
    // The view is given a pointer to app, so app is declared first and outlives it.
    AppState app;
    ViewState view;
    std::vector<Rect> painted;
    int brightness = 0;
};
