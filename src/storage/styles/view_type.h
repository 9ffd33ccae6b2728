#pragma once
// The kinds of views: what the main window can show. Family files and settings keep the numbers, so they
// never change.

#include "texts/shared.h"

enum ViewType : int {
    EmptyView = 1,  // no family file is open, or nobody makes the view that was asked for
    FamilyPage = 2,

    // Charts and reports
    AncestorTree = 3,
    DescendantTree = 4,
    OutlineTree = 5,
    KinshipReport = 6,
    CalendarView = 7,
    GroupSheet = 8,  // of one family
    CustomReport = 9,
    LabelsView = 10,

    // Pages about a person or a family
    ScrapbookView = 11,
    ScrapbookTable = 12,
    FactsPage = 13,
    NotesPage = 14,
    AddressPage = 15,
    MedicalPage = 16,
    LineagePage = 17,
    MarriageFactsPage = 18,
    MarriageNotesPage = 19,
    SlideShow = 20,

    ArchiveView = 22,  // family files and texts on an archive disc

    // More reports
    RelationshipReport = 24,
    DataErrorsReport = 25,
    MedicalReport = 26,
    AddressReport = 27,
    BirthdayReport = 28,
    MarriageReport = 29,
    ParentageReport = 30,
    LdsOrdinancesReport = 31,
    LdsSealingReport = 32,
    DocumentedEventsReport = 33,
    BibliographyReport = 34,
    AlternateFactsReport = 35,

    // Books, and what only they hold
    BooksView = 40,
    RegisterReport = 41,  // this and the next two are the genealogy reports
    NgsReport = 42,
    AhnentafelReport = 43,
    BookIndexView = 44,
    BookContentsView = 45,
    TextItemView = 46,

    // More charts
    AncestorFan = 47,
    DescendantFan = 48,
    HourglassFan = 49,
    HourglassTree = 51,
    KinseekerReport = 52,
    TimelineView = 53,
    VerticalTree = 54,  // of ancestors
    AllInOneTree = 55,
    MapView = 56,

    KinseekerCenter = 57,
    ResearchJournal = 58,
    PublishingCenter = 59,
};
// The user texts that name a kind: "Standard Ancestor Tree", and the name that it has in usage events.
constexpr int ViewType_Name(int type) { return Text::FirstViewName + type - EmptyView; }
constexpr int ViewType_UsageName(int type) { return Text::FirstUsageName + type - EmptyView; }
