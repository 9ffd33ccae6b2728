#pragma once
// Files, pictures and data of our own, on their way between programs: by the clipboard, or dragged and
// dropped.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/ui/images/image.h"
#include "platform/ui/windows/message.h"

// What another program, or this one, offers. Asking what is there is quick; fetching it may take a while.
class Transfer {
  public:
    explicit Transfer(std::function<const class QMimeData*()> source = {}) : source_(std::move(source)) {}

    std::vector<std::string> MediaTypes() const;  // "image/png": as the program prefers them
    std::string Bytes(const std::string& media_type) const;
    std::vector<std::string> Files() const;  // paths; only those on this machine
    bool HasPixels() const;
    PicImage Pixels() const;

  private:
    std::function<const QMimeData*()> source_;
};

Transfer Clipboard_GetTransfer();  // whatever is on it at the moment of asking

// Each is made only when somebody pastes it.
struct TransferOffer {
    std::vector<std::pair<std::string, std::function<std::string()>>> bytes;  // by media type, the best first
    std::function<PicImage()> pixels;
};
void Clipboard_Offer(TransferOffer offer);

// Whoever drags is always told that it was copied: after a move he would delete the original.
struct DropTarget {
    std::function<bool(const Transfer& dragged, Point client)> accepts;
    // Called when the other program has its answer, so it may open dialogs.
    std::function<void(const Transfer& dropped)> drop;
};
void Window_AcceptDrops(Window window, DropTarget target);  // for as long as the window lives
