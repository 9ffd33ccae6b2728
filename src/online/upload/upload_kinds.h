#pragma once
// What an upload is to the web service. Reports name their own kinds, 3 to 7 and 12 to 22, by number.

#include <string>

enum UploadKind : int {
    UploadContribution = 0,
    UploadGedcom = 1,
    UploadForPartner = 2,  // a contribution that the online partner window asked for, and sends itself
    UploadBook = 8,
    UploadContributedBook = 9,
    UploadHomePage = 10,
    UploadPicture = 11,
    UploadMenuQuery = 999,  // has no file
};

// A kind that isn't known is a report.
std::string Upload_FileType(int kind);  // the word in the form's field FILE_TYPE
std::string Upload_CgiPath(int kind);   // on the host, with its slash
