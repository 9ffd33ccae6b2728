// What has to be painted, and when.
//
// A window that paints itself keeps what it shows on a surface. Invalid parts are painted by WM_PAINT when no
// other message waits, or at once by Window_Update. Qt controls paint themselves.

#include "platform/ui/internal/painting.h"

#include <QAbstractScrollArea>
#include <algorithm>

#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/windows.h"

namespace {

// Holds nest: painting is allowed again when as many Paint_Allow calls as Paint_Disallow calls
// were made.
int hold_count = 0;
// Outlives the last hold, until Paint_WasDisallowed takes it.
bool was_held = false;

QRect ClientOf(const WindowRecord& record) { return record.widget ? record.widget->rect() : QRect(); }

// A control hands the region to Qt at once. Other windows gather it in `invalid`, cut to the
// client area, where Paint_Next finds it later. `erase` is only switched on here, so one caller
// that wants it is enough until the paint is taken or validated.
void Invalidate(WindowRecord& record, const QRegion& region, bool erase) {
    if (record.isControl()) {
        if (record.widget) record.widget->update(region);
        // A scroll area shows its content on the viewport, a widget of its own that an update of
        // the outer one doesn't reach.
        if (auto* area = qobject_cast<QAbstractScrollArea*>(record.widget.data())) area->viewport()->update();
        return;
    }
    record.invalid += region & ClientOf(record);
    record.erase |= erase;
}

// Depth first, a parent before its children. A hidden window is skipped with all below it, and its
// invalid part waits until it shows.
WindowRecord* NextIn(const std::vector<WindowRecord*>& records) {
    for (WindowRecord* record : records) {
        if (!(record->style & WS_VISIBLE)) continue;
        if (!record->invalid.isEmpty()) return record;
        if (WindowRecord* below = NextIn(record->children)) return below;
    }
    return nullptr;
}

}  // namespace

WindowRecord* Paint_Next() { return NextIn(Record_TopLevels()); }

void Paint_InvalidateAll(WindowRecord& record) {
    Invalidate(record, ClientOf(record), true);
    for (WindowRecord* child : record.children) Paint_InvalidateAll(*child);
}

void Paint_UpdateTree(WindowRecord& record) {
    Window_Update(record.handle);
    // Goes by handles, since a WM_PAINT handler may destroy windows: each one is looked up again
    // just before its turn.
    for (const Window child : Window_Children(record.handle))
        if (WindowRecord* below = Window_Record(child); below && below->style & WS_VISIBLE)
            Paint_UpdateTree(*below);
}

void Paint_Resize(WindowRecord& record) {
    if (record.isControl() || !record.widget) return;
    const unsigned style = record.type->description.style;
    const QRect now = ClientOf(record);
    // Read before Window_Surface below fits the surface to the new size. Without a surface this is
    // empty, so the whole client area becomes invalid.
    const QRect before = record.surface ? QRect(QPoint(), record.surface->size()) : QRect();
    const bool all = (style & CS_HREDRAW && now.width() != before.width()) ||
                     (style & CS_VREDRAW && now.height() != before.height());
    if (record.surface) Window_Surface(record.handle);
    // Without the redraw styles only the gained part is invalid: from 100x50 to 120x50 that is a
    // strip 20 wide at the right. With CS_HREDRAW the same change invalidates everything.
    Invalidate(record, all ? QRegion(now) : QRegion(now) - before, true);
}

// Made on first demand and fitted to the widget's size and scale at each call. The record owns it.
// Null for windows that Qt paints.
Surface* Window_Surface(Window window) {
    WindowRecord* record = Window_Record(window);
    if (!record || !record->widget || record->isControl() || record->native_input) return nullptr;
    if (!record->surface) record->surface = std::make_unique<Surface>();
    const qreal scale = record->widget->devicePixelRatioF();
    const QSize size = record->widget->size();
    if (record->surface->size() != size || record->surface->scale() != scale)
        record->surface->Resize(size, scale, !record->widget->testAttribute(Qt::WA_OpaquePaintEvent));
    return record->surface.get();
}

void Window_PassMouse(Window window) {
    if (const WindowRecord* record = Window_Record(window); record && record->frame)
        record->frame->setAttribute(Qt::WA_TransparentForMouseEvents);
}

void Window_SurfaceChanged(Window window, const QRegion& region) {
    const WindowRecord* record = Window_Record(window);
    if (record && record->widget) record->widget->update(region);
}

PendingPaint Window_TakePaint(Window window) {
    WindowRecord* record = Window_Record(window);
    if (!record) return {};
    record->paint_taken = true;
    // Told while `invalid` still has the parts; the return below empties it.
    for (const QRect& part : record->invalid) Ui_ScriptedUser().OnTextGone(window, part);
    if (Surface* surface = record->erase ? Window_Surface(window) : nullptr) {
        surface->Clear(record->invalid);
        Window_SurfaceChanged(window, record->invalid);
    }
    return {std::exchange(record->invalid, QRegion()), std::exchange(record->erase, false)};
}

void Window_Invalidate(Window window, bool erase) {
    if (WindowRecord* record = Window_Record(window)) Invalidate(*record, ClientOf(*record), erase);
}

void Window_InvalidateRect(Window window, const Rect& rect, bool erase) {
    if (WindowRecord* record = Window_Record(window)) Invalidate(*record, ToQt(rect), erase);
}

void Window_Validate(Window window) {
    if (WindowRecord* record = Window_Record(window)) {
        record->invalid = QRegion();
        record->erase = false;
    }
}

void Window_Update(Window window) {
    WindowRecord* record = Window_Record(window);
    if (!record || record->invalid.isEmpty() || !Window_IsVisible(window)) return;
    // A handler that doesn't paint, or raises an error before, is not asked again and again.
    struct Asked {
        WindowRecord& record;
        // A copy from before the message, so that what the handler invalidates outside of it still
        // waits afterwards.
        const QRegion region = record.invalid;
        ~Asked() {
            if (!record.paint_taken) record.invalid -= region;
        }
    } asked{*record};
    // Only a Window_TakePaint during this message counts, not one from an earlier paint.
    record->paint_taken = false;
    Window_SendMessage(window, WM_PAINT);
}

void ScrollWindow(Window window, int dx, int dy) { ScrollWindow(window, dx, dy, Window_ClientRect(window)); }

void ScrollWindow(Window window, int dx, int dy, const Rect& rect) {
    WindowRecord* record = Window_Record(window);
    Surface* surface = Window_Surface(window);
    if (!record || !surface) return;
    const QRect area = ToQt(rect) & ClientOf(*record);
    const QRegion waiting = record->invalid & area;  // moves along
    const QRegion uncovered = surface->Scroll(dx, dy, area);
    Ui_ScriptedUser().OnTextMoved(window, area, dx, dy);
    // Invalid parts travel with the picture: for dy = -10, a waiting strip at y 50 to 60 then
    // waits at 40 to 50. What leaves the area is dropped.
    record->invalid = (record->invalid - area) + (waiting.translated(dx, dy) & area);
    Window_SurfaceChanged(window, area);
    // After the assignment above, which takes everything inside the area out of the old region.
    Invalidate(*record, uncovered, true);
}

void Paint_Disallow() {
    ++hold_count;
    was_held = true;
}

void Paint_Allow() {
    // A surplus call must not take the count below zero, or Paint_Allowed would say no without a
    // hold.
    if (hold_count > 0) --hold_count;
}

bool Paint_Allowed() { return hold_count == 0; }

// True once after a hold has ended. While one lasts, the flag isn't touched, so the news is not
// lost.
bool Paint_WasDisallowed() { return hold_count == 0 && std::exchange(was_held, false); }
