#include "online/upload/upload_kinds.h"

#include "online/service/service_settings.h"

namespace {

// By kind: what the keys among the service's values end with.
// clang-format off
constexpr const char* kNames[] = {
    "CMV", "VOVAV", "CMV", "REPORT", "ODT", "REPORT", "RTF", "RTF", "BOOK", "BOOKCMV",          // 0 to 9
    "HP", "PIC", "PARENTREP", "ADDRESSREP", "MEDICALREP", "ALTFACTSREP", "KINSHIPREP",          // 10 to 16
    "KINSHIP_RO_REP", "DATAERRORSREP", "BIRTHDAYREP", "MARRIAGEREP", "LDSINDORDREP", "LDSMRGSEALREP"};
// clang-format on

std::string NameOf(int kind) { return kind >= 0 && kind < std::ssize(kNames) ? kNames[kind] : "REPORT"; }

}  // namespace

std::string Upload_FileType(int kind) { return Online_Value("FileType_" + NameOf(kind)); }

std::string Upload_CgiPath(int kind) {
    const std::string path =
        Online_Value(kind == UploadMenuQuery ? "CGI_MenuQuery" : "UploadCGI_" + NameOf(kind));
    return path.starts_with('/') ? path : '/' + path;  // else it would change the host's name
}
