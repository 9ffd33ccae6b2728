#pragma once
// The option keys of styles: a property's number times 2048, plus a sub-index.
//
// Sub-index 0 is the property's own value. 1 to 2030 are the lines of a view, in order: `Opt::Field | n` is the field
// of line n, `Opt::Font | n` its font. 2031 to 2047 are fixed places for texts that aren't lines (StyleSlot).
// A line without a value of its own uses the property's own value.

#include <cstdint>
#include <optional>
#include <string_view>

using StyleKey = std::uint32_t;

// The fixed places that most views share. The others mean something else in each kind of view.
enum StyleSlot : StyleKey {
    SlotPictureMissing = 2031,
    SlotPictureCaption = 2032,
    SlotDateAndTime = 2037,
    SlotBookFooter = 2039,
    SlotBookHeader = 2040,
    SlotSmallText = 2044,
    SlotPageNumber = 2045,
    SlotFootnote = 2046,
    SlotTitle = 2047,
};

inline constexpr std::uint32_t StyleNoColor = 0xFF010203;  // in every colour key; other colours are 0x00BBGGRR

// clang-format off
#define STYLE_KEYS(KEY) \
    /* Lines of a view: what is shown */ \
    KEY(Field,               0x00000) /* field code; the list ends at the first 0 */ \
    KEY(Unused1,             0x00800) /* the Unused keys stand in every file and are read by nothing */ \
    KEY(NameFormat,          0x01000) /* code of the name format table */ \
    KEY(DateFlags,           0x01800) \
    KEY(UseAka,              0x02000) /* the alternate name when there is one */ \
    KEY(Font,                0x02800) /* font */ \
    KEY(Color,               0x03000) /* text colour */ \
    KEY(Sources,             0x03800) /* the value's sources follow it */ \
    KEY(Title,               0x04000) /* text: a title of the user's own, for an individual */ \
    KEY(WordWrap,            0x04800) \
    KEY(BoxFill,             0x05000) /* colour; views outside the tree group */ \
    KEY(PageBorder,          0x05800) /* 0 none to 5 */ \
    KEY(LineWidth,           0x06000) /* (value + 1) x 24 units */ \
    KEY(AncestorSpacing,     0x06800) /* 0 perfect, 1 collapsed, 2 squished */ \
    KEY(Generations,         0x07000) \
    KEY(LabelGenerations,    0x07800) \
    KEY(RootSiblings,        0x08000) /* the first person's siblings too */ \
    KEY(EmptyBranches,       0x08800) \
    KEY(Unused18,            0x09000) \
    KEY(PageNumbers,         0x09800) \
    KEY(Spouses,             0x0a000) /* family group sheet: all spouses; picture line: place */ \
    KEY(Footnote,            0x0a800) /* text */ \
    KEY(BoxShadow,           0x0b000) /* colour; views outside the tree group */ \
    KEY(Alignment,           0x0b800) /* 0 left, 1 centred, 2 right */ \
    KEY(EmptyLabels,         0x0c000) /* captions of empty fields too */ \
    KEY(Unused25,            0x0c800) \
    KEY(FirstNumber,         0x0d000) /* standard number of the first person or generation */ \
    KEY(AutomaticTitle,      0x0d800) \
    KEY(FootnoteBox,         0x0e000) \
    KEY(Connections,         0x0e800) /* 0 detached, 1 overlap, 2 fishtail */ \
    KEY(TreeFormat,          0x0f000) /* 0 fit to page, 1 custom, 2 book layout */ \
    KEY(BoxWidth,            0x0f800) /* inches (float), the most a box takes */ \
    KEY(BoxStyle,            0x10000) /* 0 to 5, 6 none; views outside the tree group */ \
    KEY(LineColor,           0x10800) \
    KEY(PageBorderColor,     0x11000) \
    KEY(Background,          0x11800) /* colour of the page */ \
    KEY(Zoom,                0x12000) /* percent, 0 fits the window */ \
    /* The printer */ \
    KEY(Orientation,         0x12800) /* 1 portrait, 2 landscape */ \
    KEY(PaperSize,           0x13000) \
    KEY(PrintQuality,        0x13800) /* -1 draft to -4 high, or dots per inch */ \
    KEY(PrintColor,          0x14000) /* 1 black and white, 2 colour */ \
    KEY(Duplex,              0x14800) /* 1 one side */ \
    KEY(TrueType,            0x15000) \
    KEY(PrintScale,          0x15800) /* percent */ \
    KEY(DefaultPrinter,      0x16000) /* follows the system's default printer */ \
    KEY(PrinterDriver,       0x16800) /* text */ \
    KEY(PrinterName,         0x17000) /* text */ \
    KEY(PrinterPort,         0x17800) /* text */ \
    KEY(PaperSource,         0x18000) \
    KEY(MarginTop,           0x18800) /* inches (float), like the next three */ \
    KEY(MarginLeft,          0x19000) \
    KEY(MarginBottom,        0x19800) \
    KEY(MarginRight,         0x1a000) \
    KEY(PageLines,           0x1a800) /* shows where pages end */ \
    KEY(ContinuousForms,     0x1b000) \
    KEY(OverlapPages,        0x1b800) \
    /* Lines of a view: how a value is worded */ \
    KEY(ShortLabel,          0x1c800) \
    KEY(Label,               0x1d000) \
    KEY(Unused59,            0x1d800) \
    KEY(DescendantBook,      0x1e000) /* 1 book layout, 0 custom */ \
    KEY(DescendantLayout,    0x1e800) /* 0 automatic, 1 horizontal, 2 one column */ \
    KEY(ReferenceNumber,     0x1f000) \
    KEY(StandardNumber,      0x1f800) \
    /* Calendar */ \
    KEY(Year,                0x20000) \
    KEY(Month,               0x20800) /* 0 the whole year */ \
    KEY(MarriedNames,        0x21000) \
    KEY(LivingOnly,          0x21800) \
    KEY(Ages,                0x22000) \
    KEY(TitleIndividual,     0x22800) /* the individual that was shown when Title was set */ \
    KEY(Duplicates,          0x23000) /* a person comes each time, not only the first */ \
    KEY(BlankChildRows,      0x23800) \
    KEY(FirstPage,           0x24000) \
    /* The user's or preparer's name and address: texts. 0x27800 to 0x29000 mean something else in exports. */ \
    KEY(UserFirstName,       0x24800) \
    KEY(UserAddress1,        0x25000) \
    KEY(UserAddress2,        0x25800) \
    KEY(UserCity,            0x26000) \
    KEY(UserPhone,           0x26800) \
    KEY(UserDate,            0x27000) \
    KEY(UserMiddleName,      0x27800) \
    KEY(UserLastName,        0x28000) \
    KEY(UserState,           0x28800) \
    KEY(UserZip,             0x29000) \
    KEY(UserCountry,         0x29800) \
    KEY(PrintDate,           0x2a000) /* bit 1 the date, bit 0 the time of printing */ \
    KEY(UserEmail,           0x2a800) \
    /* Family group sheet */ \
    KEY(SheetBasicFacts,     0x2b000) \
    KEY(SheetBurial,         0x2b800) \
    KEY(SheetAllFacts,       0x2c000) \
    KEY(SheetRefNumbers,     0x2c800) \
    KEY(SheetPictures,       0x2d000) \
    KEY(SheetPreferredOnly,  0x2d800) \
    KEY(SheetSources,        0x2e000) \
    KEY(SheetNotes,          0x2e800) \
    /* Import and export */ \
    KEY(MapTo,               0x30000) /* other side of the pair whose one side is Field, by line */ \
    KEY(GedcomDestination,   0x30800) \
    KEY(GedcomCharacterSet,  0x31000) \
    KEY(GedcomIndent,        0x31800) \
    KEY(GedcomAbbreviate,    0x32000) \
    KEY(GedcomVersion,       0x32800) \
    KEY(DropUnderscores,     0x33000) \
    KEY(SpacePlaces,         0x33800) \
    KEY(KeepPlaceStart,      0x34000) /* of a place that is too long; 0 keeps the end */ \
    /* Outline tree */ \
    KEY(TitleOnEveryPage,    0x34800) \
    KEY(IndentCharacter,     0x35000) \
    KEY(Indent,              0x35800) /* inches (float) for each generation */ \
    KEY(RowsPerPerson,       0x36000) \
    KEY(BlankLines,          0x36800) \
    KEY(OnePageWide,         0x37000) \
    KEY(SortField,           0x37800) /* field code, 0 unsorted */ \
    KEY(SortAscending,       0x38000) \
    KEY(BatchNumbering,      0x38800) /* 0 none, 1 through the printout, 2 for each individual */ \
    KEY(LabelStock,          0x39000) \
    KEY(TitleFamily,         0x39800) /* the family that was shown when FamilyTitle was set */ \
    KEY(CustomText,          0x3a000) /* text */ \
    KEY(Capitals,            0x3a800) \
    /* Picture lines */ \
    KEY(PictureChoice,       0x3b000) /* 0 to 2 a preferred picture, 3 by category */ \
    KEY(PictureCaption,      0x3b800) \
    KEY(PictureDate,         0x3c000) \
    KEY(PictureCategory,     0x3c800) /* text */ \
    KEY(PictureType,         0x3d000) \
    KEY(PictureMissing,      0x3d800) /* what stands in its place; 5 shows MissingPicture */ \
    KEY(PictureWidth,        0x3e000) /* inches (float), the most a picture takes */ \
    KEY(BlankRows,           0x40000) \
    /* Scrapbook */ \
    KEY(ScrapLayout,         0x40800) /* 0 to 4 a preset, 5 a grid */ \
    KEY(ScrapAcross,         0x41000) \
    KEY(ScrapDown,           0x41800) \
    KEY(ScrapCells,          0x42000) /* bytes: left, top, right, bottom of each cell, 16 bits each */ \
    KEY(ScrapCellCount,      0x42800) \
    KEY(PrintBrightness,     0x43000) \
    KEY(ScrapFilter,         0x43800) \
    KEY(ScrapCategory,       0x44000) /* text */ \
    KEY(ScrapType,           0x44800) \
    KEY(NameOptions,         0x45000) /* bytes: how the name of a line is formatted */ \
    KEY(Group,               0x45800) /* group of the individuals to include */ \
    KEY(LabelsPer,           0x46000) /* 1 family, 2 individual, 3 couple */ \
    KEY(IncludeSortField,    0x46800) /* as SortField, for the list of individuals to include */ \
    KEY(IncludeAscending,    0x47000) \
    KEY(MissingPicture,      0x47800) /* attachment */ \
    KEY(PersonOnNewPage,     0x48000) \
    KEY(SlideSeconds,        0x48800) \
    KEY(PictureFileType,     0x49000) /* last chosen in the picture file dialog */ \
    KEY(DiscPicture,         0x49800) /* last picture number on a photo disc */ \
    KEY(DiscName,            0x4a000) /* text: last photo disc */ \
    KEY(FamilyTitle,         0x4a800) /* text: a title of the user's own, for a family */ \
    /* Trees */ \
    KEY(VariableBoxes,       0x4b000) /* boxes as large as their text, not all the same */ \
    KEY(CenterOnPage,        0x4b800) \
    KEY(PictureColumn,       0x4c000) \
    KEY(NameTitle,           0x4c800) /* Mr., Mrs. or Ms. with the name */ \
    KEY(FixedColumns,        0x4d000) \
    KEY(ColumnWidth,         0x4d800) /* inches (float) */ \
    KEY(ColumnGap,           0x4e000) /* inches (float) */ \
    KEY(AncestorGenerations, 0x4e800) \
    KEY(DescendantGenerations, 0x50000) \
    KEY(CousinDegree,        0x50800) \
    KEY(LimitKinship,        0x51000) \
    KEY(ClosestOnly,         0x51800) \
    KEY(NaturalOnly,         0x52000) \
    KEY(LineRoot,            0x52800) /* the root that the next three were set for */ \
    KEY(LineEnd,             0x53000) /* individual at the end of the direct line */ \
    KEY(AllDescendants,      0x53800) /* 0 only the direct line */ \
    KEY(LineSiblings,        0x54000) \
    KEY(PreviewPicture,      0x54800) \
    /* Reports */ \
    KEY(CheckCapitals,       0x55000) \
    KEY(CheckEmptyDates,     0x55800) \
    KEY(IndividualNotes,     0x56000) \
    KEY(MarriageNotes,       0x56800) \
    KEY(ReportSources,       0x57000) /* 1 endnotes, 2 inline, 0 none */ \
    KEY(Immigrant,           0x57800) /* numbering: 0 from the oldest ancestor, 1 the person is the immigrant */ \
    /* Books and saved views */ \
    KEY(CurrentBook,         0x58000) \
    KEY(ItemFlags,           0x58800) /* bit 0 starts on an odd page, 1 header, 2 footer */ \
    KEY(Individual,          0x59000) /* that the item, the moved boxes or the user's name belong to */ \
    KEY(Family,              0x59800) \
    KEY(ItemIndex,           0x5a000) \
    KEY(Book,                0x5b000) \
    KEY(BookItem,            0x5b800) /* the style belongs to a book's item */ \
    KEY(BookStyle,           0x5c000) \
    KEY(DocumentedWhom,      0x5c800) \
    KEY(DocumentedWhat,      0x5d000) \
    KEY(DocumentedFull,      0x5d800) \
    KEY(Annotated,           0x5e000) \
    KEY(UnlinkedFootnotes,   0x5e800) \
    KEY(Header,              0x5f000) \
    KEY(Footer,              0x5f800) \
    KEY(AllStars,            0x60000) /* name search: every level, not only 4 and 5 stars */ \
    KEY(ItemNote,            0x60800) /* attachment with the text of a text item */ \
    KEY(ChosenGroup,         0x61000) /* group that the user's choice of individuals fills */ \
    KEY(MoreFacts,           0x61800) \
    KEY(ItemObjects,         0x62000) /* chain: objects placed in a text item */ \
    KEY(IndexColumns,        0x62800) \
    KEY(MarkSpouses,         0x63000) \
    /* Fans */ \
    KEY(FanDensity,          0x63800) /* 1 generous, 2 condensed, 3 squished */ \
    KEY(FanDegrees,          0x64000) /* 90, 180, 360 */ \
    KEY(SearchSource,        0x64800) /* name search: 1 online, 0 discs, 255 not chosen yet */ \
    KEY(FanRotate,           0x65000) \
    KEY(FanFlipText,         0x65800) \
    /* Timeline */ \
    KEY(YearsPerInch,        0x66000) /* 0 twenty, 1 fifty, 2 a hundred */ \
    KEY(TickDecades,         0x66800) \
    KEY(RightToLeft,         0x67000) \
    KEY(EstimatedDates,      0x67800) \
    KEY(HistoricalEvents,    0x68000) \
    KEY(EventsAtBottom,      0x68800) \
    KEY(AkaPlace,            0x69000) /* 0 instead of the name, 1 between middle and last name */ \
    KEY(CustomSort,          0x69800) /* bytes: two sort keys of 56 */ \
    /* Name search and research journal */ \
    KEY(JournalSort,         0x6a000) \
    KEY(SearchSort,          0x6a800) \
    KEY(ShowDone,            0x6b000) \
    KEY(ShowNotDone,         0x6b800) \
    KEY(FilterCategories,    0x6c000) \
    KEY(Categories,          0x6c800) /* chain */ \
    KEY(FilterIndividuals,   0x6d000) \
    KEY(SearchGroup,         0x6d800) /* Group of the name search */ \
    KEY(FilterSources,       0x6e000) \
    KEY(SearchSources,       0x6e800) /* chain */ \
    /* Boxes of trees, by sex */ \
    KEY(MaleFill,            0x6f000) \
    KEY(MaleShadow,          0x6f800) \
    KEY(MaleFrame,           0x70000) \
    KEY(FemaleFill,          0x70800) \
    KEY(FemaleShadow,        0x71000) \
    KEY(FemaleFrame,         0x71800) \
    KEY(UnknownFill,         0x72000) \
    KEY(UnknownShadow,       0x72800) \
    KEY(UnknownFrame,        0x73000) \
    KEY(OverlapPageBreaks,   0x73800) \
    KEY(ColorGenerations,    0x74000) \
    KEY(SearchChosenGroup,   0x74800) /* ChosenGroup of the name search */ \
    KEY(EventCategories,     0x75000) /* timeline: one bit each, -1 all */ \
    KEY(AllOccurrences,      0x75800) \
    KEY(FanDensityDown,      0x76000) /* FanDensity of the descendants' half */ \
    KEY(FanShape,            0x76800) /* two fans: 0, 1, 2 automatic */ \
    KEY(MaleBox,             0x77000) /* box styles, like BoxStyle */ \
    KEY(FemaleBox,           0x77800) \
    KEY(UnknownBox,          0x78000) \
    KEY(TimelineFormat,      0x78800) \
    KEY(MarriageFacts,       0x79000) \
    KEY(AllMarriageOccurrences, 0x79800) \
    KEY(GroupFirstNames,     0x7a000) \
    KEY(IndexLetters,        0x7a800) \
    KEY(PageCount,           0x7b000) \
    KEY(Backdrop,            0x7b800) /* attachment: the chart's background picture */ \
    KEY(BackdropShown,       0x7c000) \
    KEY(BackdropTiled,       0x7c800) \
    KEY(BackdropFitted,      0x7d000) \
    KEY(BackdropFade,        0x7d800) /* percent */ \
    KEY(HighlightRelation,   0x7e000) \
    KEY(RelationFrom,        0x7e800) /* individual */ \
    KEY(RelationTo,          0x7f000) /* individual */ \
    KEY(RelationColor,       0x7f800) \
    KEY(MarkNonNatural,      0x80000) \
    /* All-in-one tree */ \
    KEY(StepFamilies,        0x80800) \
    KEY(UnrelatedTrees,      0x81000) \
    KEY(SolitaryBoxes,       0x81800) \
    KEY(FamilyOrder,         0x82000) \
    KEY(ThickRoot,           0x82800) \
    KEY(EveryTree,           0x83000) \
    KEY(PreviewCaption,      0x83800) \
    KEY(ReportTitles,        0x84000) \
    KEY(Filled31,            0x84800) /* GLOBAL: the defaults of format 31 were written */ \
    /* Maps */ \
    KEY(LabelsOverlap,       0x85000) \
    KEY(MapLeft,             0x88000) \
    KEY(MapRight,            0x88800) \
    KEY(MapTop,              0x89000) \
    KEY(MapBottom,           0x89800) \
    KEY(MapLevel,            0x8b000) \
    KEY(MapScale,            0x8b800) /* float */ \
    KEY(SearchRequest,       0x8c000) \
    KEY(MapLayout,           0x8c800) /* 0 book, 1 wall map */ \
    KEY(MapLegend,           0x8d000) \
    KEY(Unused283,           0x8d800) \
    KEY(MapSymbolKey,        0x8e000) \
    KEY(LegendColumns,       0x8e800) \
    KEY(LegendOnMapPage,     0x8f000) \
    KEY(LegendWidth,         0x8f800) /* inches (float) */ \
    KEY(SearchIndividual,    0x90000) \
    KEY(MapFile,             0x90800) /* text */ \
    /* What the user moved and placed in a tree */ \
    KEY(MovedBoxes,          0x94000) /* bytes */ \
    KEY(ChartWidth,          0x94800) \
    KEY(ChartHeight,         0x95000) \
    KEY(PictureBox,          0x95800) \
    KEY(PictureFill,         0x96000) \
    KEY(PictureShadow,       0x96800) \
    KEY(PictureFrame,        0x97000) \
    KEY(CaptionBox,          0x97800) \
    KEY(CaptionFill,         0x98000) \
    KEY(CaptionShadow,       0x98800) \
    KEY(CaptionFrame,        0x99000) \
    KEY(FilledMoved,         0x99800) /* GLOBAL: the defaults of moved boxes were written */ \
    KEY(PlacedPictures,      0x9a000) /* bytes */ \
    KEY(CaptionWidth,        0x9a800) /* inches (float) */ \
    KEY(Written,             0x9b000) /* GLOBAL: written at every open */ \
    KEY(ShortStates,         0x9b800) \
    KEY(Clans,               0x9c000) /* bytes: the name search's clan list */ \
    KEY(Privatize,           0x9c800) \
    KEY(HomePageOption,      0x9d000)
// clang-format on

struct Opt {
#define STYLE_KEY(name, number) static constexpr StyleKey name = number;
    STYLE_KEYS(STYLE_KEY)
#undef STYLE_KEY
};

constexpr StyleKey Style_Property(StyleKey key) { return key & ~StyleKey{2047}; }
constexpr unsigned Style_SubIndex(StyleKey key) { return key & 2047; }

// What a key's value stands for beside a plain number. Chains and attachments belong to the style.
enum class StyleValueKind { Number, Chain, Attachment, Group };
StyleValueKind Style_KindOf(StyleKey key);

std::optional<StyleKey> Style_KeyByName(std::string_view name);  // "BoxWidth"
