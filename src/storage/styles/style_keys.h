#pragma once
// The option keys of styles: a property's number times 2048, plus a sub-index.
//
// Sub-index 0 is the property's own value. 1 to 2030 are the lines of a view, in order: `Opt::Field | n` is
// the field of line n, `Opt::Font | n` its font. 2031 to 2047 are fixed places for texts that aren't lines
// (StyleSlot). A line without a value of its own uses the property's own value.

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

// In every colour key; other colours are 0x00BBGGRR.
inline constexpr std::uint32_t StyleNoColor = 0xFF010203;

// clang-format off
#define STYLE_KEYS(KEY) \
    /* Lines of a view: what is shown */ \
    KEY(Field,                  0x00000, Number)    /* field code; the list ends at the first 0 */ \
    KEY(Unused1,                0x00800, Text)      /* the Unused keys stand in every file and are read by nothing */ \
    KEY(NameFormat,             0x01000, Number)    /* code of the name format table */ \
    KEY(DateFlags,              0x01800, Number) \
    KEY(UseAka,                 0x02000, Number)    /* the alternate name when there is one */ \
    KEY(Font,                   0x02800, Font) \
    KEY(Color,                  0x03000, Color) \
    KEY(Sources,                0x03800, Number)    /* the value's sources follow it */ \
    KEY(Title,                  0x04000, Text)      /* a title of the user's own, for an individual */ \
    KEY(WordWrap,               0x04800, Number) \
    KEY(BoxFill,                0x05000, Color)     /* views outside the tree group */ \
    KEY(PageBorder,             0x05800, Number)    /* 0 none to 5 */ \
    KEY(LineWidth,              0x06000, Number)    /* (value + 1) x 24 units */ \
    KEY(AncestorSpacing,        0x06800, Number)    /* 0 perfect, 1 collapsed, 2 squished */ \
    KEY(Generations,            0x07000, Number) \
    KEY(LabelGenerations,       0x07800, Number) \
    KEY(RootSiblings,           0x08000, Number)    /* the first person's siblings too */ \
    KEY(EmptyBranches,          0x08800, Number) \
    KEY(Unused18,               0x09000, Number) \
    KEY(PageNumbers,            0x09800, Number) \
    KEY(Spouses,                0x0a000, Number)    /* family group sheet: all spouses; picture line: place */ \
    KEY(Footnote,               0x0a800, Text) \
    KEY(BoxShadow,              0x0b000, Color)     /* views outside the tree group */ \
    KEY(Alignment,              0x0b800, Number)    /* 0 left, 1 right, 2 centred */ \
    KEY(EmptyLabels,            0x0c000, Number)    /* captions of empty fields too */ \
    KEY(Unused25,               0x0c800, Number) \
    KEY(FirstNumber,            0x0d000, Number)    /* standard number of the first person or generation */ \
    KEY(AutomaticTitle,         0x0d800, Number) \
    KEY(FootnoteBox,            0x0e000, Number) \
    KEY(Connections,            0x0e800, Number)    /* 0 detached, 1 overlap, 2 fishtail */ \
    KEY(TreeFormat,             0x0f000, Number)    /* 0 fit to page, 1 custom, 2 book layout */ \
    KEY(BoxWidth,               0x0f800, Float)     /* inches, the most a box takes */ \
    KEY(BoxStyle,               0x10000, Number)    /* 0 to 5, 6 none; views outside the tree group */ \
    KEY(LineColor,              0x10800, Color) \
    KEY(PageBorderColor,        0x11000, Color) \
    KEY(Background,             0x11800, Color)     /* of the page */ \
    KEY(Zoom,                   0x12000, Number)    /* percent, 0 fits the window */ \
    /* The printer */ \
    KEY(Orientation,            0x12800, Number)    /* 1 portrait, 2 landscape */ \
    KEY(PaperSize,              0x13000, Number) \
    KEY(PrintQuality,           0x13800, Number)    /* -1 draft to -4 high, or dots per inch */ \
    KEY(PrintColor,             0x14000, Number)    /* 1 black and white, 2 colour */ \
    KEY(Duplex,                 0x14800, Number)    /* 1 one side */ \
    KEY(TrueType,               0x15000, Number) \
    KEY(PrintScale,             0x15800, Number)    /* percent */ \
    KEY(DefaultPrinter,         0x16000, Number)    /* follows the system's default printer */ \
    KEY(PrinterDriver,          0x16800, Text) \
    KEY(PrinterName,            0x17000, Text) \
    KEY(PrinterPort,            0x17800, Text) \
    KEY(PaperSource,            0x18000, Number) \
    KEY(MarginTop,              0x18800, Float)     /* inches, like the next three */ \
    KEY(MarginLeft,             0x19000, Float) \
    KEY(MarginBottom,           0x19800, Float) \
    KEY(MarginRight,            0x1a000, Float) \
    KEY(PageLines,              0x1a800, Number)    /* shows where pages end */ \
    KEY(ContinuousForms,        0x1b000, Number) \
    KEY(OverlapPages,           0x1b800, Number) \
    /* Lines of a view: how a value is worded */ \
    KEY(ShortLabel,             0x1c800, Number) \
    KEY(Label,                  0x1d000, Number) \
    KEY(Unused59,               0x1d800, Number) \
    KEY(DescendantBook,         0x1e000, Number)    /* 1 book layout, 0 custom */ \
    KEY(DescendantLayout,       0x1e800, Number)    /* 0 automatic, 1 horizontal, 2 one column */ \
    KEY(ReferenceNumber,        0x1f000, Number) \
    KEY(StandardNumber,         0x1f800, Number) \
    /* Calendar */ \
    KEY(Year,                   0x20000, Number) \
    KEY(Month,                  0x20800, Number)    /* 0 the whole year */ \
    KEY(MarriedNames,           0x21000, Number) \
    KEY(LivingOnly,             0x21800, Number) \
    KEY(Ages,                   0x22000, Number) \
    KEY(TitleIndividual,        0x22800, Individual)/* the individual that was shown when Title was set */ \
    KEY(Duplicates,             0x23000, Number)    /* a person comes each time, not only the first */ \
    KEY(BlankChildRows,         0x23800, Number) \
    KEY(FirstPage,              0x24000, Number) \
    /* The user's or preparer's name and address: texts. 0x27800 to 0x29000 mean something else in exports. */ \
    KEY(UserFirstName,          0x24800, Text) \
    KEY(UserAddress1,           0x25000, Text) \
    KEY(UserAddress2,           0x25800, Text) \
    KEY(UserCity,               0x26000, Text) \
    KEY(UserPhone,              0x26800, Text) \
    KEY(UserDate,               0x27000, Text) \
    KEY(UserMiddleName,         0x27800, Text) \
    KEY(UserLastName,           0x28000, Text) \
    KEY(UserState,              0x28800, Text) \
    KEY(UserZip,                0x29000, Text) \
    KEY(UserCountry,            0x29800, Text) \
    KEY(PrintDate,              0x2a000, Number)    /* bit 1 the date, bit 0 the time of printing */ \
    KEY(UserEmail,              0x2a800, Text) \
    /* Family group sheet */ \
    KEY(SheetBasicFacts,        0x2b000, Number) \
    KEY(SheetBurial,            0x2b800, Number) \
    KEY(SheetAllFacts,          0x2c000, Number) \
    KEY(SheetRefNumbers,        0x2c800, Number) \
    KEY(SheetPictures,          0x2d000, Number) \
    KEY(SheetPreferredOnly,     0x2d800, Number) \
    KEY(SheetSources,           0x2e000, Number) \
    KEY(SheetNotes,             0x2e800, Number) \
    /* Import and export */ \
    KEY(MapTo,                  0x30000, Number)    /* other side of the pair whose one side is Field, by line */ \
    KEY(GedcomDestination,      0x30800, Number) \
    KEY(GedcomCharacterSet,     0x31000, Number) \
    KEY(GedcomIndent,           0x31800, Number) \
    KEY(GedcomAbbreviate,       0x32000, Number) \
    KEY(GedcomVersion,          0x32800, Number) \
    KEY(DropUnderscores,        0x33000, Number) \
    KEY(SpacePlaces,            0x33800, Number) \
    KEY(KeepPlaceStart,         0x34000, Number)    /* of a place that is too long; 0 keeps the end */ \
    /* Outline tree */ \
    KEY(TitleOnEveryPage,       0x34800, Number) \
    KEY(IndentCharacter,        0x35000, Number) \
    KEY(Indent,                 0x35800, Float)     /* inches for each generation */ \
    KEY(RowsPerPerson,          0x36000, Number) \
    KEY(BlankLines,             0x36800, Number) \
    KEY(OnePageWide,            0x37000, Number) \
    KEY(SortField,              0x37800, Number)    /* field code, 0 unsorted */ \
    KEY(SortAscending,          0x38000, Number) \
    KEY(BatchNumbering,         0x38800, Number)    /* 0 none, 1 through the printout, 2 for each individual */ \
    KEY(LabelStock,             0x39000, Number) \
    KEY(TitleFamily,            0x39800, Marriage)  /* the family that was shown when FamilyTitle was set */ \
    KEY(CustomText,             0x3a000, Text) \
    KEY(Capitals,               0x3a800, Number) \
    /* Picture lines */ \
    KEY(PictureChoice,          0x3b000, Number)    /* 0 to 2 a preferred picture, 3 by category */ \
    KEY(PictureCaption,         0x3b800, Number) \
    KEY(PictureDate,            0x3c000, Number) \
    KEY(PictureCategory,        0x3c800, Text) \
    KEY(PictureType,            0x3d000, Number) \
    KEY(PictureMissing,         0x3d800, Number)    /* what stands in its place; 5 shows MissingPicture */ \
    KEY(PictureWidth,           0x3e000, Float)     /* inches, the most a picture takes */ \
    KEY(BlankRows,              0x40000, Number) \
    /* Scrapbook */ \
    KEY(ScrapLayout,            0x40800, Number)    /* 0 to 4 a preset, 5 a grid */ \
    KEY(ScrapAcross,            0x41000, Number) \
    KEY(ScrapDown,              0x41800, Number) \
    KEY(ScrapCells,             0x42000, Bytes)     /* left, top, right, bottom of each cell, 16 bits each */ \
    KEY(ScrapCellCount,         0x42800, Number) \
    KEY(PrintBrightness,        0x43000, Number) \
    KEY(ScrapFilter,            0x43800, Number) \
    KEY(ScrapCategory,          0x44000, Text) \
    KEY(ScrapType,              0x44800, Number) \
    KEY(NameOptions,            0x45000, Bytes)     /* how the name of a line is formatted */ \
    KEY(Group,                  0x45800, Group)     /* group of the individuals to include */ \
    KEY(LabelsPer,              0x46000, Number)    /* 1 family, 2 individual, 3 couple */ \
    KEY(IncludeSortField,       0x46800, Number)    /* as SortField, for the list of individuals to include */ \
    KEY(IncludeAscending,       0x47000, Number) \
    KEY(MissingPicture,         0x47800, Attachment) \
    KEY(PersonOnNewPage,        0x48000, Number) \
    KEY(SlideSeconds,           0x48800, Number) \
    KEY(PictureFileType,        0x49000, Number)    /* last chosen in the picture file dialog */ \
    KEY(DiscPicture,            0x49800, Number)    /* last picture number on a photo disc */ \
    KEY(DiscName,               0x4a000, Text)      /* last photo disc */ \
    KEY(FamilyTitle,            0x4a800, Text)      /* a title of the user's own, for a family */ \
    /* Trees */ \
    KEY(VariableBoxes,          0x4b000, Number)    /* boxes as large as their text, not all the same */ \
    KEY(CenterOnPage,           0x4b800, Number) \
    KEY(PictureColumn,          0x4c000, Number) \
    KEY(NameTitle,              0x4c800, Number)    /* Mr., Mrs. or Ms. with the name */ \
    KEY(FixedColumns,           0x4d000, Number) \
    KEY(ColumnWidth,            0x4d800, Float)     /* inches */ \
    KEY(ColumnGap,              0x4e000, Float)     /* inches */ \
    KEY(AncestorGenerations,    0x4e800, Number) \
    KEY(DescendantGenerations,  0x50000, Number) \
    KEY(CousinDegree,           0x50800, Number) \
    KEY(LimitKinship,           0x51000, Number) \
    KEY(ClosestOnly,            0x51800, Number) \
    KEY(NaturalOnly,            0x52000, Number) \
    KEY(LineRoot,               0x52800, Individual)/* the root that the next three were set for */ \
    KEY(LineEnd,                0x53000, Individual)/* individual at the end of the direct line */ \
    KEY(AllDescendants,         0x53800, Number)    /* 0 only the direct line */ \
    KEY(LineSiblings,           0x54000, Number) \
    KEY(PreviewPicture,         0x54800, Number) \
    /* Reports */ \
    KEY(CheckCapitals,          0x55000, Number) \
    KEY(CheckEmptyDates,        0x55800, Number) \
    KEY(IndividualNotes,        0x56000, Number) \
    KEY(MarriageNotes,          0x56800, Number) \
    KEY(ReportSources,          0x57000, Number)    /* 1 endnotes, 2 inline, 0 none */ \
    KEY(Immigrant,              0x57800, Number)    /* numbering: 0 from the oldest ancestor, 1 the person is the immigrant */ \
    /* Books and saved views */ \
    KEY(CurrentBook,            0x58000, Number) \
    KEY(ItemFlags,              0x58800, Number)    /* bit 0 starts on an odd page, 1 header, 2 footer */ \
    KEY(Individual,             0x59000, Individual)/* that the item, the moved boxes or the user's name belong to */ \
    KEY(Family,                 0x59800, Marriage) \
    KEY(ItemIndex,              0x5a000, Number) \
    KEY(Book,                   0x5b000, Number) \
    KEY(BookItem,               0x5b800, Number)    /* the style belongs to a book's item */ \
    KEY(BookStyle,              0x5c000, Number) \
    KEY(DocumentedWhom,         0x5c800, Number) \
    KEY(DocumentedWhat,         0x5d000, Number) \
    KEY(DocumentedFull,         0x5d800, Number) \
    KEY(Annotated,              0x5e000, Number) \
    KEY(UnlinkedFootnotes,      0x5e800, Number) \
    KEY(Header,                 0x5f000, Number) \
    KEY(Footer,                 0x5f800, Number) \
    KEY(AllStars,               0x60000, Number)    /* name search: every level, not only 4 and 5 stars */ \
    KEY(ItemNote,               0x60800, Number)    /* attachment with the text of a text item */ \
    KEY(ChosenGroup,            0x61000, Group)     /* group that the user's choice of individuals fills */ \
    KEY(MoreFacts,              0x61800, Number) \
    KEY(ItemObjects,            0x62000, Bytes)     /* chain: objects placed in a text item */ \
    KEY(IndexColumns,           0x62800, Number) \
    KEY(MarkSpouses,            0x63000, Number) \
    /* Fans */ \
    KEY(FanDensity,             0x63800, Number)    /* 1 generous, 2 condensed, 3 squished */ \
    KEY(FanDegrees,             0x64000, Number)    /* 90, 180, 360 */ \
    KEY(SearchSource,           0x64800, Number)    /* name search: 1 online, 0 discs, 255 not chosen yet */ \
    KEY(FanRotate,              0x65000, Number) \
    KEY(FanFlipText,            0x65800, Number) \
    /* Timeline */ \
    KEY(YearsPerInch,           0x66000, Number)    /* 0 twenty, 1 fifty, 2 a hundred */ \
    KEY(TickDecades,            0x66800, Number) \
    KEY(RightToLeft,            0x67000, Number) \
    KEY(EstimatedDates,         0x67800, Number) \
    KEY(HistoricalEvents,       0x68000, Number) \
    KEY(EventsAtBottom,         0x68800, Number) \
    KEY(AkaPlace,               0x69000, Number)    /* 0 instead of the name, 1 between middle and last name */ \
    KEY(CustomSort,             0x69800, Bytes)     /* two sort keys of 56 */ \
    /* Name search and research journal */ \
    KEY(JournalSort,            0x6a000, Number) \
    KEY(SearchSort,             0x6a800, Number) \
    KEY(ShowDone,               0x6b000, Number) \
    KEY(ShowNotDone,            0x6b800, Number) \
    KEY(FilterCategories,       0x6c000, Number) \
    KEY(Categories,             0x6c800, Bytes) \
    KEY(FilterIndividuals,      0x6d000, Number) \
    KEY(SearchGroup,            0x6d800, Group)     /* Group of the name search */ \
    KEY(FilterSources,          0x6e000, Number) \
    KEY(SearchSources,          0x6e800, Bytes) \
    /* Boxes of trees, by sex */ \
    KEY(MaleFill,               0x6f000, Color) \
    KEY(MaleShadow,             0x6f800, Color) \
    KEY(MaleFrame,              0x70000, Color) \
    KEY(FemaleFill,             0x70800, Color) \
    KEY(FemaleShadow,           0x71000, Color) \
    KEY(FemaleFrame,            0x71800, Color) \
    KEY(UnknownFill,            0x72000, Color) \
    KEY(UnknownShadow,          0x72800, Color) \
    KEY(UnknownFrame,           0x73000, Color) \
    KEY(OverlapPageBreaks,      0x73800, Number) \
    KEY(ColorGenerations,       0x74000, Number) \
    KEY(SearchChosenGroup,      0x74800, Group)     /* ChosenGroup of the name search */ \
    KEY(EventCategories,        0x75000, Number)    /* timeline: one bit each, -1 all */ \
    KEY(AllOccurrences,         0x75800, Number) \
    KEY(FanDensityDown,         0x76000, Number)    /* FanDensity of the descendants' half */ \
    KEY(FanShape,               0x76800, Number)    /* two fans: 0, 1, 2 automatic */ \
    KEY(MaleBox,                0x77000, Number)    /* box styles, like BoxStyle */ \
    KEY(FemaleBox,              0x77800, Number) \
    KEY(UnknownBox,             0x78000, Number) \
    KEY(TimelineFormat,         0x78800, Number) \
    KEY(MarriageFacts,          0x79000, Number) \
    KEY(AllMarriageOccurrences, 0x79800, Number) \
    KEY(GroupFirstNames,        0x7a000, Number) \
    KEY(IndexLetters,           0x7a800, Number) \
    KEY(PageCount,              0x7b000, Number) \
    KEY(Backdrop,               0x7b800, Attachment)/* the chart's background picture */ \
    KEY(BackdropShown,          0x7c000, Number) \
    KEY(BackdropTiled,          0x7c800, Number) \
    KEY(BackdropFitted,         0x7d000, Number) \
    KEY(BackdropFade,           0x7d800, Number)    /* percent */ \
    KEY(HighlightRelation,      0x7e000, Number) \
    KEY(RelationFrom,           0x7e800, Individual) \
    KEY(RelationTo,             0x7f000, Individual) \
    KEY(RelationColor,          0x7f800, Color) \
    KEY(MarkNonNatural,         0x80000, Number) \
    /* All-in-one tree */ \
    KEY(StepFamilies,           0x80800, Number) \
    KEY(UnrelatedTrees,         0x81000, Number) \
    KEY(SolitaryBoxes,          0x81800, Number) \
    KEY(FamilyOrder,            0x82000, Number) \
    KEY(ThickRoot,              0x82800, Number) \
    KEY(EveryTree,              0x83000, Number) \
    KEY(PreviewCaption,         0x83800, Number) \
    KEY(ReportTitles,           0x84000, Number) \
    KEY(Filled31,               0x84800, Number)    /* GLOBAL: the defaults of format 31 were written */ \
    /* Maps */ \
    KEY(LabelsOverlap,          0x85000, Number) \
    KEY(MapLeft,                0x88000, Number) \
    KEY(MapRight,               0x88800, Number) \
    KEY(MapTop,                 0x89000, Number) \
    KEY(MapBottom,              0x89800, Number) \
    KEY(MapLevel,               0x8b000, Number) \
    KEY(MapScale,               0x8b800, Float) \
    KEY(SearchRequest,          0x8c000, Number) \
    KEY(MapLayout,              0x8c800, Number)    /* 0 book, 1 wall map */ \
    KEY(MapLegend,              0x8d000, Number) \
    KEY(Unused283,              0x8d800, Number) \
    KEY(MapSymbolKey,           0x8e000, Number) \
    KEY(LegendColumns,          0x8e800, Number) \
    KEY(LegendOnMapPage,        0x8f000, Number) \
    KEY(LegendWidth,            0x8f800, Float)     /* inches */ \
    KEY(SearchIndividual,       0x90000, Individual) \
    KEY(MapFile,                0x90800, Text) \
    /* What the user moved and placed in a tree */ \
    KEY(MovedBoxes,             0x94000, Bytes) \
    KEY(ChartWidth,             0x94800, Number) \
    KEY(ChartHeight,            0x95000, Number) \
    KEY(PictureBox,             0x95800, Number) \
    KEY(PictureFill,            0x96000, Color) \
    KEY(PictureShadow,          0x96800, Color) \
    KEY(PictureFrame,           0x97000, Color) \
    KEY(CaptionBox,             0x97800, Number) \
    KEY(CaptionFill,            0x98000, Color) \
    KEY(CaptionShadow,          0x98800, Color) \
    KEY(CaptionFrame,           0x99000, Color) \
    KEY(FilledMoved,            0x99800, Number)    /* GLOBAL: the defaults of moved boxes were written */ \
    KEY(PlacedPictures,         0x9a000, Bytes) \
    KEY(CaptionWidth,           0x9a800, Float)     /* inches */ \
    KEY(Written,                0x9b000, Number)    /* GLOBAL: written at every open */ \
    KEY(ShortStates,            0x9b800, Number) \
    KEY(Clans,                  0x9c000, Bytes)     /* the name search's clan list */ \
    KEY(Privatize,              0x9c800, Number) \
    KEY(HomePageOption,         0x9d000, Number)
// clang-format on

struct Opt {
#define STYLE_KEY(name, number, kind) static constexpr StyleKey name = number;
    STYLE_KEYS(STYLE_KEY)
#undef STYLE_KEY
};

constexpr StyleKey Style_Property(StyleKey key) { return key & ~StyleKey{2047}; }
constexpr unsigned Style_SubIndex(StyleKey key) { return key & 2047; }

// What a key's value stands for. Texts, fonts, bytes and attachments belong to the style. Individuals and
// marriages are named by record number: whoever copies, merges or deletes people goes by these two kinds
// (Style_MapPeople).
enum class StyleKind { Number, Float, Color, Text, Font, Bytes, Attachment, Group, Individual, Marriage };
StyleKind Style_KindOf(StyleKey key);

std::optional<StyleKey> Style_KeyByName(std::string_view name);  // "BoxWidth"
