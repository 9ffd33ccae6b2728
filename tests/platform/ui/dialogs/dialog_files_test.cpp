// Every dialog in resources/dialogs can be read, and its texts fit.

#include <gtest/gtest.h>

#include <QApplication>
#include <QFontMetrics>
#include <filesystem>
#include <map>

#include "platform/base/resources/resource_file.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/windows/application.h"

namespace {

// What a button or check box needs beside its text.
int RoomBeside(const DialogItem& item) {
    // In pixels: 8 for a frame's caption, 12 for a push button, and 22 for the other kinds, which
    // draw a box or circle before their text. A check box 100 wide thus has 78 for its letters.
    if (item.class_name != "BUTTON") return 0;
    // In Windows the low four bits of a button's style are its kind, one number and not separate
    // flags.
    const unsigned kind = item.style & 0xF;
    return kind == BS_GROUPBOX ? 8 : kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON ? 12 : 22;
}

// With other fonts, too: the letters of one are wider than those of another, whatever their average is.
class DialogFont : public testing::TestWithParam<const char*> {
  protected:
    // The font in use is kept before it is replaced. Only the family changes and the size stays,
    // so the two runs differ in the shapes of the letters.
    DialogFont() {
        Ui_Initialize();
        before = QApplication::font();
        QApplication::setFont(QFont(GetParam(), before.pointSize()));
    }
    // The font belongs to the whole program, so tests that follow would otherwise measure with
    // this one.
    ~DialogFont() override { QApplication::setFont(before); }
    QFont before;
};
// Each family gives a run of its own. Where one isn't installed, Qt takes another in its place,
// and the run then measures that.
INSTANTIATE_TEST_SUITE_P(DialogFiles, DialogFont, testing::Values("DejaVu Sans", "Liberation Sans"));

TEST_P(DialogFont, HasRoomForTheTexts) {
    const QFontMetrics metrics(QApplication::font());
    for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
        if (file.path().extension() != ".dialog") continue;
        const std::string name = file.path().stem().string();
        const DialogTemplate& form = *Dialog_LoadTemplate(name);
        EXPECT_TRUE(form.bad_lines.empty())
            << name << ", line " << (form.bad_lines.empty() ? 0 : form.bad_lines.front());
        for (const DialogItem& item : form.items) {
            // Only texts that are seen and that belong to the form itself count.
            if (item.text.empty() || (item.class_name != "STATIC" && item.class_name != "BUTTON") ||
                !(item.style & WS_VISIBLE))
                continue;
            const Rect place = Dialog_MapRect(item.units);
            // The "&" marks the letter for the keyboard and isn't drawn, so it must not take up
            // width.
            const QString text = QString::fromStdU16String(item.text).remove(u'&');
            const bool wraps = item.class_name == "STATIC";
            // The height is far more than any text needs, so only the width decides where lines
            // break.
            const QRect room(0, 0, place.width() - RoomBeside(item), 10000);
            const QRect needed = metrics.boundingRect(room, wraps ? Qt::TextWordWrap : 0, text);
            // A wrapped text can still be too wide if one word alone doesn't fit. The height
            // counts only for texts that wrap, with two pixels to spare.
            const bool fits =
                needed.width() <= room.width() && (!wraps || needed.height() <= place.height() + 2);
            EXPECT_TRUE(fits) << name << ": \"" << text.toStdString() << "\" needs "
                              << needed.width() + RoomBeside(item) << " x " << needed.height()
                              << " pixels and has " << place.width() << " x " << place.height();
            // These edges are compared in the units of the dialog, not in pixels, so the font
            // plays no part. Touching the edge is allowed.
            EXPECT_LE(item.units.right, form.units.cx)
                << name << ": \"" << text.toStdString() << "\" reaches over the edge";
            EXPECT_LE(item.units.bottom, form.units.cy)
                << name << ": \"" << text.toStdString() << "\" reaches over the edge";
        }
    }
}

// One family: OK and Cancel are alike everywhere, 4 apart and 7 from the right edge.
TEST(DialogFiles, TheirButtonsStandAlike) {
    for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
        if (file.path().extension() != ".dialog") continue;
        const DialogTemplate& form = *Dialog_LoadTemplate(file.path().stem().string());
        const DialogItem *ok = nullptr, *cancel = nullptr;
        for (const DialogItem& item : form.items) {
            if (item.id == IDOK) ok = &item;
            if (item.id == IDCANCEL) cancel = &item;
            // Help is checked wherever it occurs, also in dialogs that lack OK or Cancel and are
            // skipped below.
            if (item.class_name == "BUTTON" && item.id == ID_HELP) {
                EXPECT_EQ(item.units.right, form.units.cx - 7) << file.path();
            }
        }
        if (!ok || !cancel) continue;
        const Rect a = ok->units, b = cancel->units;
        // Two arrangements count. Beside: if OK ends at 100, Cancel starts at 104 on the same
        // height. Below: Cancel has the same left edge, starts 4 under OK and ends 7 before the
        // edge of the dialog.
        const bool beside = a.top == b.top && b.left == a.right + 4;
        const bool below = a.left == b.left && b.top == a.bottom + 4 && b.right == form.units.cx - 7;
        EXPECT_TRUE(beside || below) << file.path();
        EXPECT_EQ(a.height(), 14) << file.path();
        EXPECT_EQ(b.height(), 14) << file.path();
    }
}

// A text before it, a caption below it, or a name of its own. The family page puts its names together itself.
TEST(DialogFiles, ScreenReadersHaveANameForEachControl) {
    for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
        const std::string name = file.path().stem().string();
        if (file.path().extension() != ".dialog" || name.ends_with("DLGFAMPAG")) continue;
        const DialogItem* before = nullptr;
        const std::vector<DialogItem>& items = Dialog_LoadTemplate(name)->items;
        for (const DialogItem& item : items) {
            const bool picture = item.class_name == "BMButton";
            // What stands in a field is its content and not its name, and the text of a picture
            // button doesn't count as one either.
            const bool has_text = !picture && item.class_name != "EDIT" && !item.text.empty();
            // Only the item directly before it in the file can label a control, so the order of
            // lines in a dialog file matters.
            const bool labelled = before && (before->class_name == "STATIC" ||
                                             (before->class_name == "BUTTON" && !before->text.empty()));
            // A caption is tied to its control by number: the one for item 120 has the id 10120,
            // wherever it stands in the file.
            const bool has_caption =
                std::ranges::find(items, item.id + 10000, &DialogItem::id) != items.end();
            // Only what can be reached with the Tab key needs a name.
            if (item.style & WS_TABSTOP) {
                EXPECT_TRUE(has_text || (labelled && !picture) || has_caption || !item.spoken_name.empty())
                    << name << ": " << item.id;
            }
            // Must come after the check, or each item would count as its own label.
            before = &item;
        }
    }
}

TEST(DialogFiles, FieldsToTypeInHaveAFrame) {
    for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
        if (file.path().extension() != ".dialog") continue;
        for (const DialogItem& item : Dialog_LoadTemplate(file.path().stem().string())->items)
            if (item.class_name.starts_with("VKWClassEdit")) {
                // The classes are chosen by how their names begin, so each variant of such a field
                // is checked too.
                EXPECT_TRUE(item.style & WS_BORDER) << file.path() << ": " << item.id;
            }
    }
}

TEST(DialogFiles, ALetterLeadsToOneControl) {
    for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
        if (file.path().extension() != ".dialog") continue;
        // For each letter, the place of the first text that uses it. It starts empty for each
        // dialog, as letters need to differ only within one.
        std::map<QChar, Rect> places;
        for (const DialogItem& item : Dialog_LoadTemplate(file.path().stem().string())->items) {
            const QString text = QString::fromStdU16String(item.text);
            const qsizetype mark = text.indexOf(u'&');
            // With SS_NOPREFIX a text shows its "&" as it is, so no letter is marked.
            const bool plain = item.class_name == "STATIC" && item.style & SS_NOPREFIX;
            if (mark < 0 || plain || !(item.style & WS_VISIBLE)) continue;
            // Made small, because "&Name" and "&no" would answer to the same key.
            const QChar letter = text[mark + 1].toLower();
            // If the letter is already there, the map keeps the first place and reports that
            // nothing was added. The second text then passes only if it has exactly the same
            // rectangle.
            const auto [first, is_new] = places.try_emplace(letter, item.units);
            // Of two texts in one place, for inches and centimeters, only one is shown.
            EXPECT_TRUE(is_new || first->second == item.units) << file.path() << ": " << text.toStdString();
        }
    }
}

}  // namespace
