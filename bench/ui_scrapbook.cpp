// Turning the pages of a scrapbook with 200 photos of 24 megapixels.

#include <benchmark/benchmark.h>

#include <random>

#include "many_people.h"
#include "pictures/pictures_startup.h"
#include "pictures/store/picture_cache.h"
#include "pictures/store/stored_picture.h"
#include "platform/ui/windows/input.h"
#include "scrapbook/page/scrapbook_state.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/frame/generic_window.h"

namespace {

// Turns between pages of a scrapbook whose pictures have to be read again each time. One large
// photo is made up from random grain and stored 200 times for a single person, and the loop then
// sends the page keys and repaints at once. The file is lent to the app state and goes back to its
// first owner at the end.
constexpr Rect kScreen{0, 0, 1920, 1000};

LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == MAIN_GET_VIEW_AREA) *FromParam<Rect>(lParam) = kScreen;
    return Window_DefProc(window, message, wParam, lParam);
}

// Its preview has as much detail as a real one's.
NewContent Photo() {
    std::mt19937 random(1);
    // Each pixel is a random colour with every channel between 64 and 112. Plain areas would
    // compress far better than a photo does.
    const PicImage grain = Image_Draw({300, 200}, [&](Device device) {
        for (int at = 0; at < 300 * 200; ++at)
            G32_FillRect(device, Rect{0, 0, 1, 1}.moved(at % 300, at / 300),
                         Brush_Create(0x404040 + (random() & 0x303030)));
    });
    // Enlarged twenty times, from 300 by 200 to 6000 by 4000, which is 24 megapixels, and encoded
    // as JPEG.
    return *Pic_MakeContent(
        Pic_New(PictureFile(Obj_Share(Image_EncodeJpeg(Image_Scale(grain, {6000, 4000}), 50)))));
}

// Without a pause in which the next page would be read ahead.
void TurnScrapbookPage(benchmark::State& state) {
    ViewControls_Register();
    Obj_Startup();
    People people(1);
    AppState app{.main_window = GenWnd_Create(0, {}, WS_POPUP | WS_VISIBLE, kScreen, nullptr, 0, MainProc),
                 .file = std::move(people.file),
                 .individual = 1};
    const NewContent photo = Photo();
    for (int index = 0; index < 200; ++index)
        Scrap_InsertAt(*app.file, IndRef(1), index, {Obj_StoreContent(*app.file, 0, photo)});
    const ViewPage page = Scrap_Create(0, app);
    for (int turn = 0; [[maybe_unused]] auto _ : state) {
        // Drops the pictures kept for this file, so that the turn cannot show them from memory.
        Pic_ForgetFile(*app.file);
        // Forward and back by turns, so the loop does not run to the end of the book.
        Window_SendMessage(page.window, WM_KEYDOWN, turn++ % 2 ? VK_PRIOR : VK_NEXT);
        Window_Update(page.window);
    }
    // The windows go while the file is still in the app state that the page works with.
    Window_Destroy(app.main_window);
    people.file = std::move(app.file);
}
BENCHMARK(TurnScrapbookPage)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
