/*
 * Puts a chart view into a main window without a user and lets tests look at it as data, as clicks
 * or as a printed picture. The file passes back and forth: Show() hands it to the main window and
 * Close() takes it back, so records and styles can be changed through the fixture only between the
 * two. Message boxes are answered from a field and their texts collected. DrawnChart prints a
 * shown view into an image and translates places of the chart into pixels.
 */
#pragma once
// A main window that shows charts of the test's family, and answers their message boxes.

#include "Tree/chart_test.h"
#include "boxes/boxes_startup.h"
#include "charts/chart_view.h"
#include "charts/charts_startup.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/images/image.h"
#include "storage/styles/style.h"
#include "viewkit/box_view.h"
#include "viewkit/paper_of_variants.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

// A chart as it is printed, with 100 pixels to the inch. Places are the chart's.
class DrawnChart {
  public:
    explicit DrawnChart(ViewState& view) : origin_{view.origin.x, view.origin.y} {
        const MetaFilePict picture = View_MakeMetafile(view);
        // What the picture is wider than the content is split evenly between left and right. Ink()
        // uses the same margin downwards.
        margin_ = (picture.width - view.content.cx) / 2;
        const Rect paper{0, 0, picture.width / kUnits, picture.height / kUnits};
        image_ = Image_Draw({paper.right, paper.bottom},
                            [&](Device device) { MetaFile_Play(device, paper, picture); });
    }
    // How dark it is there, or a pixel beside it: 0 for white paper, 255 for black.
    int Ink(Point at) const {
        // Division drops fractions and a thin line may fall into the next pixel, so the darkest of
        // nine counts. Only the lowest byte, red, is read, which is enough for black and grey.
        int most = 0;
        for (int dx = -1; dx <= 1; ++dx)
            for (int dy = -1; dy <= 1; ++dy) {
                const ColorRef color = Image_GetPixel(image_, {(at.x - origin_.x + margin_) / kUnits + dx,
                                                               (at.y - origin_.y + margin_) / kUnits + dy});
                most = std::max(most, 255 - static_cast<int>(color & 0xFF));
            }
        return most;
    }
    const PicImage& image() const { return image_; }

  private:
    // Units to a pixel: with 100 pixels to the inch the picture has 2400 units to the inch.
    static constexpr int kUnits = 24;
    Point origin_;
    int margin_ = 0;
    PicImage image_;
};

struct ChartViewTest : ChartTest {
    ChartViewTest() {
        Viewkit_Startup();
        Boxes_Startup();
        Charts_Startup();
        // The function holds a pointer to this fixture, so TearDown() has to remove it before the
        // fixture is gone.
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            messages.push_back(text);
            return answer;
        });
    }
    void TearDown() override {
        // First of all the file must come back, since the base class tears down what it owns.
        Close();
        MsgBox_SetAnswer(nullptr);
        WaitBox_SetWindow({});
        WaitBox_ResetTimes();
        ChartTest::TearDown();
    }

    // The workspace has the file for as long as a view is shown.
    ChartView& Show(int type, RecordNo root, BookPages* index = nullptr) {
        Close();
        // Cleared after closing the old view and before creating the new one, so the list holds
        // what this chart has to say.
        messages.clear();
        // From here on the fixture's own file pointer is empty, until Close().
        main.owner.file = std::move(file);
        Main_SetCurrent(main.owner, root, 0);
        view = ViewKind_Register(type, main.owner, false);
        // The index must be in place before the view is created, because that is when it is
        // filled.
        view->book_pages = index;
        ViewKind_Create(*view);
        return static_cast<ChartView&>(*view);
    }
    void Close() {
        // Without a file in the main window no chart is shown, so a second Close() in a row does
        // nothing. The window is destroyed while the file is still there.
        if (!main.owner.file) return;
        Window_Destroy(view->window);
        file = std::move(main.owner.file);
    }
    void Set(int type, StyleKey key, std::uint32_t value) {
        Close();
        // Changes the style that the next chart of this type will use. The shown chart is closed
        // first and doesn't come back by itself.
        Style_SetValue(*file, Style_GetPermanent(*file, View_StyleIndexOfType(type)), key, value);
    }
    void Click(ViewPoint point) {
        Window_SendMessage(view->window, VIEW_CLICK, WM_LBUTTONDOWN, AsParam(&point));
    }
    using Settings = VariantSettings;
    std::string OnPaper(int type, RecordNo root, const std::vector<ViewVariant>& variants) {
        return PaperOf(variants, [&](const Settings& settings) -> ViewState& {
            Close();
            const int index = View_StyleIndexOfType(type);
            // try_emplace keeps the first entry, so later variants still start from the style of
            // the beginning and not from the one set two lines below.
            own_styles_.try_emplace(index, Style_GetPermanent(*file, index));
            Style_SetPermanent(*file, index, VariantStyle(*file, own_styles_[index], settings));
            return Show(type, root);
        });
    }
    RecordNo Selected() {
        return static_cast<RecordNo>(Window_SendMessage(view->window, VIEW_GET_INDIVIDUAL));
    }

    // Cousins who married; he was married before, and they have a foster child. All have short names, and
    // dates.
    Cousins NamedCousins() {
        const Cousins family = MarriedCousins();
        Family(family.he, Person(SexFemale), {Person(SexFemale)});
        Family(Person(), 0, {family.grandfather});
        const ParentSide foster{ParentageFoster};
        const RecordNo last = Person();
        Rec_AddChild(*file, last, {Rec_GetFirstParents(*file, family.child), foster, foster});
        // The person made last gives the highest number, so the loop reaches everybody. P1 is born
        // in 1807 and dies in 1857; his father gets no birth and she no death, so that boxes with
        // only one date occur too.
        for (RecordNo person = 1; person <= last; ++person) {
            Ind_SetName(*file, person, IND_NAME, Name_SetText(u"P" + ToUtf16(std::to_string(person))));
            const int born = 1800 + 7 * static_cast<int>(person);
            if (person != family.his_father)
                Ind_SetFactDate(*file, person, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
            if (person != family.she)
                Ind_SetFactDate(*file, person, IND_DATE_1, DateSet(born + 50, 0, 0, DatePlain));
        }
        return family;
    }
    RecordNo WithAncestors(int generations, Sex sex = SexMale) {
        const RecordNo person = Person(sex);
        Ind_SetName(*file, person, IND_NAME, Name_SetText(u"Anna Maria Smith"));
        // Each call adds one person and two smaller trees: 1 generation is 1 person, 3 are 7 and 9
        // are 511.
        if (generations > 1)
            Family(WithAncestors(generations - 1), WithAncestors(generations - 1, SexFemale), {person});
        return person;
    }

    std::unique_ptr<ViewState> view;
    MainWindow main;
    std::vector<std::u16string> messages;
    int answer = IDOK;

  private:
    std::map<int, RecordNo> own_styles_;  // by style index: the settings before OnPaper changed them
};
