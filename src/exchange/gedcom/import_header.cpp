#include "exchange/gedcom/import_state.h"
#include "model/fact_labels.h"

void GedImport::ImportHeader() {
    if (seen_header_) return WarnAndSkip(GedWarnSecondHeader);
    seen_header_ = true;
    log.Message(GedLogHeader);
    if (content_.other_than_named) Warn(GedWarnCharset);
    Inside([this](GedTag tag) {
        switch (tag) {
            case GedSOUR:
                log.Message(GedLogSource, Value());
                break;
            case GedDEST:
                log.Message(GedLogDestination, Value());
                break;
            case GedDATE:
                log.Message(GedLogDate, Value());
                break;
            case GedCHAR:
                log.Message(GedLogCharset, Value());
                break;
            case GedFILE:
                log.Message(GedLogFileName, Value());
                break;
            case GedFactNames:
            case GedFactNames2:
                ImportFactNames(false);
                return;
            default:
                break;  // about the file, not the family
        }
        // What stands below them is about the file too.
        const bool checking = checking_;
        checking_ = false;
        Skip();
        checking_ = checking;
    });
    log.EmptyLine();
}

// Our own files tell what the user called the facts that have a place of their own in the record.
void GedImport::ImportFactNames(bool collecting) {
    const bool checking = checking_;
    checking_ = false;
    Inside([&](GedTag record) {
        Inside([&](GedTag fact) {
            Inside([&](GedTag label) {
                if (label != GedLabel) return;
                const std::u16string name = Value();
                if (fact < GedFact1 || fact >= GedFact1 + 13 || name.empty()) return;
                if (collecting)
                    fact_names[Ged_MapTagInContext(fact, record)] = name;
                else
                    FactLabel_SetText(file_, record == GedFAM ? FactMarriage0 + 2 : fact - GedFact1 + 2,
                                      name);
            });
        });
    });
    checking_ = checking;
}
