// What an exported file says about itself and its sender.
#include "exchange/gedcom/export/export_state.h"
#include "exchange/gedcom/submitter.h"
#include "model/facts/fact_labels.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"

namespace {

// The header's pointer and the submitter's record must use the same id, or the pointer leads
// nowhere.
constexpr std::string_view submitter_id = "SUBM";

// Joins the texts with line breaks and skips empty ones, so "a", "" and "b" give two lines without
// a gap. If all are empty, so is the result.
std::u16string Lines(std::initializer_list<std::u16string> lines) {
    std::u16string text;
    for (const std::u16string& line : lines)
        if (!line.empty()) text += (text.empty() ? u"" : u"\n") + line;
    return text;
}

}  // namespace

void GedExport::WriteHeader(const std::string& path) {
    const auto text = [this](int level, GedTag tag, int number) {
        writer_.Value(level, tag, String_Load(static_cast<std::uint32_t>(number)));
    };
    writer_.Line(0, GedHEAD);
    text(1, GedSOUR, Text::Program);
    if (options_.version_55) {
        text(2, GedVERS, Text::GedcomProgramVersion);
        text(2, GedNAME, Text::GedcomProgramName);
        text(2, GedCORP, Text::Company);
    }
    // The texts for destinations, like those for character sets below, must be numbered in the
    // order of their enums.
    text(1, GedDEST, Text::Destination + static_cast<int>(options_.destination));
    WriteDate(1, DateSystem());
    text(1, GedCHAR, Text::Charset + static_cast<int>(options_.charset));
    // With our own tags, a submitter of whom nothing is known is left out. The other destinations
    // get one even then, with a text in place of the name.
    const bool has_submitter = options_.with_submitter && (!rules_.own_tags || !UserInfo_IsEmpty(file_));
    if (has_submitter && options_.version_55) writer_.Pointer(1, GedSUBM, submitter_id);
    // Without its folder, which is nobody else's business.
    const FileName name = File_Split(path);
    // The dot is added only when there is an extension: "family" stays "family", and "family" with
    // "ged" becomes "family.ged".
    writer_.Value(1, GedFILE, ToUtf16(name.name + (name.extension.empty() ? "" : ".") + name.extension));
    if (options_.version_55) {
        writer_.Line(1, GedGEDC);
        text(2, GedVERS, Text::Gedcom);
        text(2, GedFORM, Text::Form);
    }
    if (rules_.own_tags) WriteFactNames();
    if (has_submitter) WriteSubmitter();
}

// What the user calls the facts with a place of their own, and what our other tags mean.
void GedExport::WriteFactNames() {
    writer_.Line(1, GedFactNames);
    // Version 4.0 gets the bare line without any names below it.
    if (!options_.version_55) return;
    const auto name = [this](GedTag tag, const std::u16string& label) {
        // Level 3 belongs to the INDI or FAM line last written, so that line must come before its
        // names.
        writer_.Line(3, tag);
        writer_.Value(4, GedLabel, label);
    };
    const auto label_of = [this](FIELDCODE code) { return FactLabel_GetText(file_, Fact_Number(code)); };
    writer_.Line(2, GedINDI);
    // Tags and fields run in step: GedFact1 goes with IND_DATE_2 and GedFact13 with IND_DATE_14.
    // Both must keep consecutive numbers.
    for (GedTag tag = GedFact1; tag <= GedFact13; ++tag) name(tag, label_of(IND_DATE_2 + tag - GedFact1));
    for (const GedTag tag : {GedToMother, GedToFather}) name(tag, Ged_TagFactName(tag));
    writer_.Line(2, GedFAM);
    name(GedFact1, label_of(MRG_DATE_2));
    for (const GedTag tag : {GedFact2, GedMarriageKind, GedMarriageStatus}) name(tag, Ged_TagFactName(tag));
}

void GedExport::WriteSubmitter() {
    const UserInfo user = UserInfo_Load(file_);
    const bool modern = options_.version_55;
    // For 4.0 the header has no pointer to this record, so it gets no id.
    writer_.Record(GedSUBM, modern ? submitter_id : "");
    const std::u16string name = user.Name();  // the standard wants one
    writer_.Value(1, GedNAME, name.empty() ? String_Load(Text::NotGiven) : name);
    // Readers take the last line for the city's, so the country has a tag.
    const std::u16string address = Lines({user.address1, user.address2, user.CityLine()});
    writer_.Value(1, GedADDR, address);
    // CTRY is a line below ADDR, so without an address there is nothing it could belong to.
    if (modern && !address.empty()) writer_.Value(2, GedCTRY, user.country);
    writer_.Value(1, GedPHON, user.phone);

    const auto more = [this](StyleKey key) {
        return Style_GetString(file_, Style_GetPermanent(file_, PermGedcomExport), key);
    };
    // General, Other and Archive get everything in one note, as they take neither our own tags nor
    // those of temples. Vinekeep and Temple go on to the separate lines below.
    if (!rules_.own_tags && !rules_.temples)
        return writer_.Value(
            1, GedNOTE,
            Lines({more(GedKeyStake), more(GedKeyUnit), more(GedKeyComment1), more(GedKeyComment2)}));
    // Either text is enough for the line above them. The version decides which tags all three
    // lines use.
    if (!more(GedKeyStake).empty() || !more(GedKeyUnit).empty()) {
        writer_.Line(1, modern ? GedOrganization : GedUnit);
        writer_.Value(2, modern ? GedStake : GedNAME, more(GedKeyStake));
        writer_.Value(2, modern ? GedUnitNumber : GedNumber, more(GedKeyUnit));
    }
    writer_.Value(1, GedComment, Lines({more(GedKeyComment1), more(GedKeyComment2)}));
}
