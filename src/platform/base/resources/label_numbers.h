#pragma once
// Numbers of configuration texts (Label) that several parts of the program use. All of them:
// resources/texts/labels.tsv.

enum LabelNumber : int {
    // Sections and keys of the settings
    ProgramSection = 377,  // most of the program's own settings
    LastFileSection = 360,
    LastFileKey = 361,  // in ProgramSection: whether the next start opens it
    LastFolderSection = 363,
    LastFolderKey = 364,

    // Extensions of files, without dot
    FamilyExtension = 323,
    BackupCopyExtension = 324,
    GedcomExtension = 327,
    LogExtension = 329,
    WorkExtension = 335,     // of files that are being written
    PrivateExtension = 336,  // of the copy in which the facts of the living are hidden
    WorkFiles = 337,         // all that are being written, as a pattern
    FirstFileName = 339,     // proposed for a new family file
};
