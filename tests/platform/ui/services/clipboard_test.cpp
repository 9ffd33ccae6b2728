/*
 * Puts texts, drawings and rich text on the clipboard through the program's own calls and looks at
 * what Qt then offers to others, and once the other way round. Each change runs as open, empty,
 * set, close. The clipboard is one for the whole process, so each test empties or replaces what
 * the one before has left. The last test follows ownership, which passes on when somebody else
 * empties the clipboard.
 */
#include "platform/ui/services/clipboard.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>
#include <vector>

#include "platform/base/errors/error.h"
#include "platform/ui/windows/message.h"

namespace {

MetaFilePict RedSquare() {  // 2 x 1 inches, the left half red
    PictureDevice device;
    G32_FillRect(device, {0, 0, 2400, 2400}, Brush_Create(Color_FromRGB(255, 0, 0)));
    // The size comes first, then the units per inch: 4800 by 2400 at 2400 per inch makes 2 by 1
    // inches.
    return MetaFile_SetPict(4800, 2400, 2400, 2400, device.Close());
}

TEST(Clipboard, OffersPicturesAsImageAndAsDrawing) {
    Clipboard_Open(nullptr);
    Clipboard_Empty();
    Clipboard_SetText(u"Müller\r\nŁukasz");
    Clipboard_SetPicture(RedSquare());
    Clipboard_Close();
    // Line ends go in as \r\n and come back as \n.
    EXPECT_EQ(Clipboard_GetText(), u"Müller\nŁukasz");

    const QMimeData* const offered = QGuiApplication::clipboard()->mimeData();
    ASSERT_TRUE(offered->hasImage());
    const QImage image = qvariant_cast<QImage>(offered->imageData());
    // Only the proportion is checked, so the resolution of the image may change. The right half
    // was never painted and has to come out white.
    ASSERT_EQ(image.width(), image.height() * 2);
    EXPECT_EQ(image.pixel(image.width() / 4, image.height() / 2), qRgb(255, 0, 0));
    EXPECT_EQ(image.pixel(image.width() * 3 / 4, image.height() / 2), qRgb(255, 255, 255));
    const QByteArray drawing = offered->data("image/svg+xml");
    // 2 by 1 inches at 25.4 mm each.
    EXPECT_TRUE(drawing.contains("<svg width=\"50.8mm\" height=\"25.4mm\""))
        << drawing.left(300).toStdString();
}

// A chart of twenty feet would take gigabytes at the usual resolution.
TEST(Clipboard, ALargeChartBecomesAnImageOfBearableSize) {
    PictureDevice device;
    G32_FillRect(device, {0, 0, 240 * 2400, 24 * 2400}, Brush_Create(Color_FromRGB(255, 0, 0)));
    Clipboard_Open(nullptr);
    Clipboard_Empty();
    Clipboard_SetPicture(MetaFile_SetPict(240 * 2400, 24 * 2400, 2400, 2400, device.Close()));
    Clipboard_Close();
    const QImage image = qvariant_cast<QImage>(QGuiApplication::clipboard()->mimeData()->imageData());
    // 240 by 24 inches shrink to 8000 by 800 pixels, about 33 per inch. The red pixel near the far
    // corner shows that the chart was scaled and not cut off.
    EXPECT_NEAR(image.width(), 8000, 1);
    EXPECT_NEAR(image.height(), 800, 1);
    EXPECT_EQ(image.pixel(7900, 790), qRgb(255, 0, 0));
}

TEST(Clipboard, OffersRichTextBesidePlainText) {
    const std::string rtf = R"({\rtf1\ansi {\b M\'fcller}})";
    Clipboard_Open(nullptr);
    Clipboard_Empty();
    Clipboard_SetText(u"Müller");
    Clipboard_SetRichText(rtf);
    Clipboard_Close();
    const QMimeData* const offered = QGuiApplication::clipboard()->mimeData();
    EXPECT_EQ(offered->data("text/rtf").toStdString(), rtf);
    EXPECT_EQ(offered->text(), u"Müller");
    EXPECT_FALSE(offered->hasImage());

    // Qt takes ownership of the data in setMimeData, so it must not be deleted here.
    auto* others = new QMimeData;
    others->setData("application/rtf", "{\\rtf1 theirs}");
    QGuiApplication::clipboard()->setMimeData(others);
    EXPECT_EQ(Clipboard_GetRichText(), "{\\rtf1 theirs}");
    EXPECT_FALSE(Clipboard_HasText());
}

std::vector<unsigned> asked;

LResult OwnerProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_DESTROYCLIPBOARD) asked.push_back(message);
    return Window_DefProc(window, message, wParam, lParam);
}

TEST(Clipboard, BelongsToOneAtATimeAndTellsWhoLosesIt) {
    RegisterClass({.name = "ClipboardOwner", .procedure = OwnerProc});
    const Window owner = Window_CreateEx(0, "ClipboardOwner", u"", WS_POPUP, 0, 0, 10, 10, nullptr, 0);
    Clipboard_Open(owner);
    Clipboard_Empty();
    Clipboard_SetText(u"Anna");
    {
        const ErrorQuiet quiet;
        // Opening it a second time before it is closed throws, even for the same window, and
        // leaves the text set so far intact.
        EXPECT_THROW(Clipboard_Open(owner), ProgramError);
    }
    Clipboard_Close();
    EXPECT_EQ(Clipboard_GetText(), u"Anna");
    EXPECT_TRUE(asked.empty());

    Clipboard_Open(nullptr);
    Clipboard_Empty();
    Clipboard_Close();
    // The owner hears of its loss once, when another empties the clipboard, and not when it closes
    // its own. It has to live until then, so it is destroyed last.
    EXPECT_EQ(asked, std::vector<unsigned>{WM_DESTROYCLIPBOARD});
    EXPECT_FALSE(Clipboard_HasText());
    Window_Destroy(owner);
}

}  // namespace
