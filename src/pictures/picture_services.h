#pragma once
// What pictures need of the folders above. Buttons and commands whose service nobody has filled in are grey.

#include <string>

#include "viewkit/view/view_services.h"

struct PictureUpload {
    std::u16string title;
    std::u16string description;
};

struct PictureServices {
    Service<bool()> can_upload;  // a web service is set
    // Lets the user word them. False: he would rather not send it.
    Service<bool(Window owner, PictureUpload& upload)> describe_upload;
    // Sends the JPEG file to the user's home page, and tells him how it went.
    Service<void(Window owner, const std::string& path, const PictureUpload& upload)> post_upload;
};

inline PictureServices& Pic_Services() {
    static PictureServices services;
    return services;
}
