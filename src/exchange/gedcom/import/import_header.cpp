// What a GEDCOM file says about itself and its sender. That is not about the family: the log is its place.
#include <algorithm>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/submitter.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/exchange.h"

namespace {

// For the program's name together with its version, in UTF-16 units.
constexpr std::size_t producer_limit = 31;

// ImportOther also tells the caller that the message doesn't say which tag it is about, so
// ImportHeader puts the tag in front.
int MessageFor(GedTag tag) {
    switch (tag) {
        case GedDEST: return Text::ImportDestination;
        case GedDATE: return Text::ImportDate;
        case GedCHAR: return Text::ImportCharset;
        case GedFILE: return Text::ImportFileName;
        default: return Text::ImportOther;
    }
}

// Tags that a program is known to write in the wrong kind of record, by how its name begins.
constexpr struct {
    // In capitals, since IsHabit compares it with the producer in capitals. It must match from the
    // start, which is why "FREUNION" needs a line besides "REUNION".
    std::u16string_view producer;
    GedTag tag;
} habits[] = {{u"REUNION", GedPHON},
              {u"FREUNION", GedPHON},
              {u"FTREE", GedMARR},
              {u"EFTREE", GedMARR},
              {u"TMG", GedDIV}};

// The text of the submitter that a line of his record or his address holds; none for other lines.
std::u16string* TextOf(UserInfo& submitter, GedTag tag) {
    // The result points into `submitter`, so whoever calls can write through it. Several tags may
    // share one text, and then the later line wins.
    switch (tag) {
        case GedSubmitterFirst: return &submitter.first;
        case GedSubmitterMiddle: return &submitter.middle;
        case GedSubmitterLast: return &submitter.last;
        case GedADR1:
        case GedSubmitterAddress1: return &submitter.address1;
        case GedADR2:
        case GedSubmitterAddress2: return &submitter.address2;
        case GedCITY: return &submitter.city;
        case GedSTAE:
        case GedSTAT: return &submitter.state;
        case GedPOST:
        case GedSubmitterZip: return &submitter.zip;
        case GedCTRY: return &submitter.country;
        case GedPHON: return &submitter.phone;
        case GedDATE: return &submitter.date;
        default: return nullptr;
    }
}

void TakeName(std::u16string written, UserInfo& submitter) {
    // GEDCOM puts the surname between slashes, and the name functions get backslashes instead:
    // "John /Smith/" is handed on as "John \Smith\".
    std::ranges::replace(written, u'/', u'\\');
    const NameValue name = Name_SetText(written);
    submitter.first = Name_GetPart(name, NameGiven);
    submitter.middle = Name_GetPart(name, NameMiddle);
    // There is no text for a suffix, so it stands behind the surname. The trim removes the blank
    // when either is missing.
    submitter.last = String_Trim(
        std::u16string(Name_GetPart(name, NameSurname)).append(u" ").append(Name_GetPart(name, NameSuffix)));
}

}  // namespace

void GedImport::ImportHeader() {
    // Only the first header counts. A second one would otherwise replace the date, language and
    // producer that were read from it.
    if (seen_header_) return LeaveOut(GedWarnSecondHeader);
    seen_header_ = true;
    log_.Message(Text::ImportHeader);
    // Words the character set for the log: as named if it was read as just that, else with the
    // code page that was used, and with an example from the text if there is one.
    const auto read_as = [this](const std::u16string& named) {
        const std::u16string page = ToUtf16(content_.read_as);
        if (page.empty()) return named;
        if (content_.example.empty()) return Text_Format(String_Load(Text::ReadAs), {named, page});
        return Text_Format(String_Load(Text::ReadAsIn), {named, page, content_.example});
    };
    bool names_charset = false;
    Inside([&](GedTag tag) {
        if (tag == GedFactNames || tag == GedFactNames2) return ReadFactNames();
        // The log gets the submitters from submitters_ further down, so the pointer itself says
        // nothing new.
        if (tag == GedSUBM && line_.IsPointer()) return;
        if (tag == GedSOUR) return ImportProducer();
        // Date, language and character set are remembered here and still go on to the log below,
        // so these branches don't return.
        if (tag == GedDATE) header_date_ = Value();
        if (tag == GedLANG) {
            language_ = Value();
            const std::string language = Language_Find(language_);
            // Only a language that is recognised and isn't English puts the day first. An unknown
            // one leaves the month in front, like English.
            days_come_first_ = !language.empty() && language != "en";
        }
        if (tag == GedCHAR && content_.other_than_named) Warn(GedWarnCharset);
        const int message = MessageFor(tag);
        const std::u16string name = message == Text::ImportOther ? ToUtf16(line_.tag) + u" " : u"";
        names_charset |= tag == GedCHAR;
        log_.Message(message, tag == GedCHAR ? read_as(Flat()) : name + Flat());
    });
    // A file that names no character set still had to be read as something, and the log tells as
    // what.
    if (!names_charset && !content_.read_as.empty())
        log_.Message(Text::ImportCharset, read_as(String_Load(Text::NotGiven)));
    for (const std::u16string& submitter : submitters_) log_.Message(Text::ImportSubmitter, submitter);
    for (const GedTag tag : counts.Items())
        if (IsLeftOut(tag)) log_.Message(Text::ImportLeftOut, FactNameOf(tag));
    log_.EmptyLine();
    log_.Message(Text::ImportRecords);
}

void GedImport::ImportProducer() {
    std::u16string all = ReadLine();
    producer = all.substr(0, producer_limit);
    while (!end_ && line_.level > 1) {
        // Asked before Flat moves on to the next line. Only the version right below the program
        // counts, not that of a corporation or data source further down.
        const bool is_version = tag_ == GedVERS && line_.level == 2;
        all += u", " + ToUtf16(line_.tag);
        const std::u16string more = u" " + Flat();
        all += more;
        // The version is added whole or not at all: a name of 25 characters and " 7.0" make 29 and
        // fit, while a name of 29 would make 33 and stays alone.
        if (is_version && producer.size() + more.size() <= producer_limit) producer += more;
    }
    log_.Message(Text::ImportSource, all);
}

// Our own files tell what the user called the facts that have a place of their own in the record.
void GedImport::ReadFactNames() {
    Inside([&](GedTag record) {
        if (record != GedINDI && record != GedFAM) return LeaveOut();
        Inside([&](GedTag fact) {
            if (fact >= GedToMother && fact <= GedMarriageStatus) return Skip();  // always called the same
            if (fact < GedFact1 || fact > GedFact13) return LeaveOut();
            // A family has one such fact. Its name stands first, whatever the tag.
            const GedTag named = record == GedFAM ? GedMrgFact2 : Ged_MapIndTag(fact);
            Inside([&](GedTag label) {
                if (label != GedLabel) return LeaveOut();
                if (const std::u16string name = Value(); !name.empty()) fact_names_.try_emplace(named, name);
            });
        });
    });
}

// A name from the file's own header goes before the usual one. The items of the import question
// get their names here, too.
std::u16string GedImport::FactNameOf(GedTag tag) const {
    const auto own = fact_names_.find(tag);
    return own == fact_names_.end() ? Ged_TagFactName(tag) : own->second;
}

// All of it is in the log already.
void GedImport::ImportSubmitter() {
    // Only a batch stores the sender; otherwise the record is passed over.
    if (!options_.batch) return Skip();
    UserInfo submitter;
    submitter.date = header_date_;
    std::vector<std::u16string> lines;  // that continue the address
    // Skip is called for every tag, known or not, so that the lines below it aren't taken for the
    // submitter's. A name gets here as well, and TextOf has nothing for it.
    const auto take = [&](GedTag tag) {
        if (std::u16string* text = TextOf(submitter, tag)) *text = Value();
        Skip();
    };
    Inside([&](GedTag tag) {
        if (tag == GedNAME) TakeName(Value(), submitter);
        if (tag != GedADDR) return take(tag);
        submitter.address1 = Value();
        Inside([&](GedTag below) {
            // Two lines are kept at most: one for the second address line and one for the city.
            // More are dropped.
            if (below == GedCONT && lines.size() < 2) lines.push_back(Value());
            take(below);
        });
    });
    // Of two lines the first is surely street. A single one is treated as the city line below,
    // until a city of its own says otherwise.
    if (lines.size() == 2) submitter.address2 = lines.front();
    if (!lines.empty()) {
        UserInfo last;
        // A line that can't be split into city, state and code is taken for the city as a whole.
        if (!Ged_SplitCityLine(lines.back(), last)) last.city = lines.back();
        // Many files name the city, state and code once more by themselves.
        if (submitter.city.empty() || submitter.city == last.city) {
            for (const auto part : {&UserInfo::city, &UserInfo::state, &UserInfo::zip})
                if ((submitter.*part).empty()) submitter.*part = last.*part;
        } else if (submitter.address2.empty()) {
            submitter.address2 = lines.back();
        }
    }
    // The date of the header counts as content: with it alone the submitter is stored, too.
    if (submitter != UserInfo()) Ged_StoreSubmitter(file_, submitter);
}

// What isn't held against a contribution.
bool GedImport::IsHabit(GedWarning warning, const GedLine& line) const {
    switch (warning) {
        case GedWarnNoLevel: return after_continued_;
        case GedWarnCharset:
        case GedWarnNameCut:
        case GedWarnSlashes:
        case GedWarnProgramsOwn:
        case GedWarnNearestDate:
        case GedWarnDateCut: return true;
        case GedWarnUnexpected:
            // Only tags right below a record are excused, and only for a program that is known for
            // them. Anywhere else the warning counts.
            return std::ranges::any_of(habits, [&](const auto& habit) {
                return line.level == 1 && Ged_TagByAnyText(line.tag) == habit.tag &&
                       String_Convert(producer, CharUpper).starts_with(habit.producer);
            });
        default: return false;
    }
}
