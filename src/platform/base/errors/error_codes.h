#pragma once
// The errors that the code raises or asks about, by name. What the user reads about each, and how grave it
// is, stands under its number in resources/texts/errors.tsv; the build checks that it does.

enum ErrorCode : int {
    ErrorUnknown = 1,
    ErrorCancelled = 101,    // by the user, or he has read why already: shows nothing
    ErrorNothingToDo = 134,  // shows nothing
    ErrorNotOpened = 534,    // the user has declined: shows nothing

    // Any file
    ErrorBadFileName = 102,
    ErrorCantCreate = 129,
    ErrorCantWrite = 130,
    ErrorFileInUse = 202,
    ErrorCantReplace = 203,
    ErrorNoPermission = 509,
    ErrorNoFile = 512,
    ErrorNoFolder = 513,
    ErrorWriteProtected = 515,
    ErrorNoMoreFiles = 516,
    ErrorFileExists = 520,
    ErrorFileMissing = 521,
    ErrorWriteFailed = 527,
    ErrorDiskFull = 530,
    ErrorTooManyFiles = 533,

    // The family file
    ErrorTableFull = 301,
    ErrorTooManyPeople = 303,
    ErrorTooManyFactLabels = 306,
    ErrorTooManyMarriageLabels = 307,
    ErrorAncestorLoop = 427,
    ErrorDescendantLoop = 428,
    ErrorTooManyBooks = 496,
    ErrorListFull = 500,
    ErrorForeignFile = 510,
    ErrorNeedsNewerProgram = 511,
    ErrorReadFault = 518,
    ErrorWriteFault = 519,
    ErrorFileLost = 522,
    ErrorBadRecord = 523,
    ErrorFileFault = 524,
    ErrorNewerFormat = 525,
    ErrorFormatTooOld = 526,
    ErrorBadHeader = 528,
    ErrorFileMemory = 529,
    ErrorTooManyObjects = 531,
    ErrorFileHeld = 532,  // it is open somewhere else
    ErrorNoFamilyFile = 536,
    ErrorCantGrow = 540,
    ErrorCompressedFile = 541,
    ErrorCutShort = 542,  // the end of the file is missing
    ErrorStreamNotOpened = 703,
    ErrorOldFileLibrary = 705,
    ErrorNoSharing = 706,
    ErrorFileMisused = 707,

    // GEDCOM, backups, archive discs
    ErrorGedcomExtension = 125,
    ErrorGedcomExists = 126,
    ErrorGedcomNotOpened = 127,
    ErrorNoGedcom = 128,
    ErrorNobodyToImport = 132,
    ErrorDiscChanged = 161,
    ErrorBackupExtension = 163,
    ErrorBackupExists = 164,
    ErrorCantPack = 206,
    ErrorCantUnpack = 207,
    ErrorWrongVolume = 208,
    ErrorDamagedBuffer = 211,

    // Older files, databases, append
    ErrorNoOldFile = 106,
    ErrorOldFileDamaged = 107,
    ErrorOldFileLinks = 109,
    ErrorNoSafetyCopy = 160,
    ErrorDatabaseNotOpened = 453,
    ErrorDatabaseCut = 454,

    // Search, name search, maps
    ErrorNoWordToFind = 114,
    ErrorTooManyWords = 115,
    ErrorDiscField = 465,
    ErrorDiscAttribute = 468,
    ErrorNewerReport = 476,
    ErrorMapMissing = 498,
    ErrorNoMap = 499,
    ErrorNoOutlines = 55000,

    // Printing
    ErrorPrintNotStarted = 110,
    ErrorPrintDiskFull = 111,
    ErrorPrintFailed = 113,
    ErrorNoPrinter = 404,

    // Windows, and the program itself
    ErrorOpenDialog = 104,
    ErrorSaveDialog = 105,
    ErrorClipboardBusy = 118,
    ErrorNoControl = 401,
    ErrorNoWindow = 426,
    ErrorNoErrorTexts = 601,
    ErrorNoMainWindow = 602,
    ErrorBadMemory = 609,
    ErrorNoResources = 622,
};

// What ErrorLevel answers. Each is the highest of its kind.
enum ErrorGrade : int {
    LevelQuiet = 2,        // a view drops it
    LevelEndsCommand = 4,  // the action is taken back
    LevelClosesFile = 5,   // anything above ends the program
};
