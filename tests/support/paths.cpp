#include "support/paths.h"

const std::string& SourceFolder() {
    static const std::string folder = VINEKEEP_SOURCE_DIR;
    return folder;
}
