// For developers: inserts, deletes, cuts, pastes and undoes at random, and checks the family file now and
// then. Runs on Ctrl+Alt+Shift+F10 when the ini file has a Seed in its section SelfTest.

#include <fstream>
#include <random>

#include "pictures/store/picture_compression.h"
#include "pictures/store/stored_picture.h"
#include "platform/base/errors/error.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "scrapbook/page/scrapbook_state.h"
#include "storage/file/file_services.h"
#include "texts/labels.h"
#include "texts/scrapbook.h"
#include "texts/shared.h"
#include "texts/undo.h"

namespace {

constexpr struct {
    int command, text;
} kCommands[] = {{CommandDelete, Text::SelfTestDelete},
                 {CommandCut, Text::SelfTestCut},
                 {CommandCopy, Text::SelfTestCopy},
                 {CommandPaste, Text::SelfTestPaste},
                 {CommandUndo, Text::SelfTestUndo}};

int Setting(int key, int usual) { return Ini_GetInt(Label(Name::SelfTestSection), Label(key), usual); }

// The log opens anew for each run, beside the family file with the extension SBS. The page's
// testing flag lasts as long as the object, which is why it can't be copied: a copy's destructor
// would clear the flag too early.
class SelfTest {
  public:
    explicit SelfTest(ScrapState& page) : page_(page), log_(File_SetExt(page.file().path, "SBS")) {
        page.testing = true;
    }
    ~SelfTest() { page_.testing = false; }
    SelfTest(const SelfTest&) = delete;
    SelfTest& operator=(const SelfTest&) = delete;

    // True when all steps ran and no check failed. An error up to LevelEndsCommand ends the run
    // with false; a graver one is logged and thrown on.
    bool Run() {
        try {
            for (; step_ < Setting(Name::Steps, 1000); ++step_) {
                Step();
                Window_Update(page_.window);
                // Counts the finished steps from 1, so the usual settings check after steps 100,
                // 200 and so on up to 1000. An Interval of 0 counts as 1, as a remainder by 0 is
                // undefined.
                const long long done = step_ + 1;
                if (done >= Setting(Name::FirstCheck, 100) &&
                    done % std::max(1, Setting(Name::Interval, 100)) == 0 && !Check())
                    return false;
            }
            return true;
        } catch (const ProgramError& error) {
            // As step_ is a member and not a variable of the loop, the log still names the step
            // that failed.
            Log(Text::SelfTestError, error.code());
            if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
            return false;
        }
    }

  private:
    // Gives 0 to end - 1. The end must be above 0.
    int Below(int end) { return static_cast<int>(random_() % static_cast<unsigned>(end)); }
    // std::endl flushes each line, so the log reaches up to the last step even when the program
    // dies in it.
    void Log(int text, long long a = 0, long long b = 0) {
        log_ << step_ << ": " << ToUtf8(Text_Format(String_Load(text), {a, b})) << std::endl;
    }

    void Step() {
        // Count() itself can be drawn too: the place behind the last item.
        Scrap_Select(page_, Below(page_.Count() + 1));
        // With five commands this draws 0 to 6, and both 5 and 6 insert. Insertions thus come
        // twice as often as any one command, and the scrapbook tends to fill.
        const int choice = Below(std::ssize(kCommands) + 2);
        if (choice >= std::ssize(kCommands)) return Insert();
        // Before anything is copied, the clipboard holds what the user has put there.
        copied_ = copied_ || (page_.Current() && (kCommands[choice].command == CommandCut ||
                                                  kCommands[choice].command == CommandCopy));
        if (kCommands[choice].command == CommandPaste && !copied_) return;
        // Logged before the command runs, so that a failure inside it follows its own line.
        Log(kCommands[choice].text, page_.selected + ScrapFirstPosition);
        Scrap_OnCommand(page_, kCommands[choice].command);
    }

    PictureFile Scrap_MakeTestPicture() {
        const Size size{1 + Below(300), 1 + Below(300)};
        return PictureFile::FromPixels(Image_Draw(size, [&](Device device) {
            for (int blot = 0; blot < 20; ++blot) {
                DC_SelectBrush(device,
                               Brush_Create(Color_FromRGB(51 * Below(6), 51 * Below(6), 51 * Below(6))));
                // The offsets are half of the ellipse's 80 by 60, so its middle lies within the
                // picture while its edges may be cut off.
                G32_Ellipse(device, Rect{0, 0, 80, 60}.moved(Below(size.cx) - 40, Below(size.cy) - 30));
            }
        }));
    }

    void Insert() {
        FamilyFile& file = page_.file();
        if (page_.Count() >= Setting(Name::Objects, 2000) || !Scrap_GetRoom(file, page_.owner))
            return Log(Text::Full);
        const int setting = Below(CompressionSettings);
        const NewContent content =
            *Pic_MakeContent(Pic_New(PicCompress_Apply(Scrap_MakeTestPicture(), setting), {}, setting));
        // Storing the picture and listing it form one action, so that they belong to the same undo
        // step.
        Obj_RunAction(file, Undo::InsertPicture, [&] {
            const RecordNo picture = Obj_StoreContent(file, 0, content);
            Scrap_InsertAt(file, page_.owner, page_.selected, {picture});
            Log(Text::Inserted, picture, page_.selected + ScrapFirstPosition);
        });
        Scrap_Reload(page_);
    }

    // The copy is the last state that was known to be sound.
    bool Check() {
        const bool sound = Check_RunToFile(page_.file(), {});
        Log(sound ? Text::CheckPassed : Text::CheckFailed);
        const PaintHold hold;
        // After a failed check nothing is copied, and the copy of the last passed check stays. A
        // copy that fails ends the run as well.
        return sound && Db_CopyTo(page_.app.file, File_SetExt(page_.file().path, "VKS"));
    }

    ScrapState& page_;
    std::ofstream log_;
    std::mt19937 random_{static_cast<unsigned>(Setting(Name::Seed, 0))};
    long long step_ = 0;
    bool copied_ = false;
};

}  // namespace

void Scrap_SelfTest(ScrapState& page) {
    if (Setting(Name::Seed, 0) == 0) return;
    // The temporary ends with this statement, so the testing flag is cleared before the message
    // box opens.
    const bool sound = SelfTest(page).Run();
    MsgBox_StringId(page.window, sound ? Text::Finished : Text::SelfTestFailed,
                    MB_OK | (sound ? MB_ICONINFORMATION : MB_ICONEXCLAMATION));
}
