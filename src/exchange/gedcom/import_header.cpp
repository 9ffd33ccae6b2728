#include "exchange/gedcom/import_state.h"

namespace {

int MessageFor(GedTag tag) {
    switch (tag) {
        case GedSOUR: return GedLogSource;
        case GedDEST: return GedLogDestination;
        case GedDATE: return GedLogDate;
        case GedCHAR: return GedLogCharset;
        case GedFILE: return GedLogFileName;
        default: return GedLogOther;
    }
}

}  // namespace

// It is about the file, not the family: the log is its place.
void GedImport::ImportHeader() {
    if (seen_header_) return LeaveOut(GedWarnSecondHeader);
    seen_header_ = true;
    log.Message(GedLogHeader);
    Inside([this](GedTag tag) {
        if (tag == GedFactNames || tag == GedFactNames2 || tag == GedSUBM) return Skip();  // read before
        if (tag == GedCHAR && content_.other_than_named) Warn(GedWarnCharset);
        const int message = MessageFor(tag);
        const std::u16string name = message == GedLogOther ? ToUtf16(line_.tag) + u" " : u"";
        log.Message(message, name + Flat());
    });
    for (const std::u16string& submitter : submitters_) log.Message(GedLogSubmitter, submitter);
    log.EmptyLine();
    log.Message(GedLogRecords);
}

// Our own files tell what the user called the facts that have a place of their own in the record.
void GedImport::ReadFactNames() {
    Inside([&](GedTag record) {
        Inside([&](GedTag fact) {
            Inside([&](GedTag label) {
                const std::u16string name = Value();
                if (label == GedLabel && !name.empty()) fact_names[Ged_MapTagInContext(fact, record)] = name;
            });
        });
    });
}
