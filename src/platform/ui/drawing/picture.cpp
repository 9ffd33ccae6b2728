/*
 * Keeps a picture as a list of calls, each of which takes the device to draw on. PictureDevice
 * collects them, Close hands them over, and MetaFile_Play runs them in order on a temporary device
 * placed over the target rectangle.
 */
#include "platform/ui/drawing/picture.h"

#include <utility>

#include "platform/ui/internal/device_handle.h"

struct Picture {
    std::vector<RecordedCall> calls;
};

namespace {

constexpr int kUnitsPerInch = 2400;

}  // namespace

PictureDevice::PictureDevice() : device_(new DeviceHandle) {
    device_->technology = TechnologyPicture;
    device_->pixels_per_inch_x = device_->pixels_per_inch_y = kUnitsPerInch;
    device_->size = {0x3FFFFFFF, 0x3FFFFFFF};
    device_->calls = std::make_unique<std::vector<RecordedCall>>();
}

PictureDevice::~PictureDevice() { delete device_; }

PictureRef PictureDevice::Close() {
    // Leaves an empty list behind, so a second Close doesn't return the same calls again.
    return std::make_shared<const Picture>(Picture{std::exchange(*device_->calls, {})});
}

MetaFilePict MetaFile_SetPict(int width, int height, int units_per_inch_x, int units_per_inch_y,
                              PictureRef picture) {
    return {width, height, units_per_inch_x, units_per_inch_y, std::move(picture)};
}

void MetaFile_Play(Device device, const Rect& rect, const MetaFilePict& pict) {
    if (!pict.picture || pict.width <= 0 || pict.height <= 0) return;
    // On a recording device the whole playing becomes one call, whose copy of `pict` keeps the
    // picture alive.
    if (Record(device, [=](Device d) { MetaFile_Play(d, rect, pict); })) return;
    const Placement place = device->logical();
    const QPointF from = place.map(rect.left, rect.top), to = place.map(rect.right, rect.bottom);
    // Starts with a state of its own, so pens or mappings set by the picture don't reach the
    // caller's device.
    DeviceHandle player;
    player.technology = device->technology;
    player.pixels_per_inch_x = pict.units_per_inch_x;
    player.pixels_per_inch_y = pict.units_per_inch_y;
    // A picture 2400 wide on 200 pixels gets the scale 1/12.
    player.placement = {(to.x() - from.x()) / pict.width, (to.y() - from.y()) / pict.height, from.x(),
                        from.y()};
    player.size = {pict.width, pict.height};
    player.target = device->target;
    player.window = device->window;
    player.limits = device->limits;
    if (device->state.clip) {
        // The caller's clip becomes a limit outside the player's own clipping state, narrowed
        // further by limits already there.
        const QRegion clip = device->placement.map(*device->state.clip).toAlignedRect();
        player.limits = player.limits ? *player.limits & clip : clip;
    }
    for (const RecordedCall& call : pict.picture->calls) call(&player);
    device->changed |= player.changed;
}
