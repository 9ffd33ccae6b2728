/*
 * Wraps the container's stream calls so that a failure is either tried again or raised as a
 * program error. Each wrapper hands Db_Retry a lambda, and S_OK from it ends the loop, so a
 * failure that the caller should take as an ordinary outcome is turned into S_OK there. Damage is
 * noted for the file before the error goes up.
 */
#include "storage/file/streams.h"

#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "storage/file/lineage.h"
#include "texts/storage.h"

std::unique_ptr<CompoundStream> Db_OpenStream(FamilyFile& file, std::string_view name) {
    std::unique_ptr<CompoundStream> stream;
    Db_Retry(file, [&] {
        const StgResult result = file.storage->OpenStream(ToUtf16(name), stream);
        return result == STG_E_FILENOTFOUND || result == STG_E_ACCESSDENIED ? S_OK : result;
    });
    return stream;
}

std::unique_ptr<CompoundStream> Db_CreateStream(FamilyFile& file, std::string_view name) {
    std::unique_ptr<CompoundStream> stream;
    Db_Retry(file, [&] { return file.storage->CreateStream(ToUtf16(name), false, stream); });
    return stream;
}

void Db_DestroyElement(FamilyFile& file, std::string_view name) {
    Db_Retry(file, [&] {
        const StgResult result = file.storage->DestroyElement(ToUtf16(name));
        return result == STG_E_FILENOTFOUND ? S_OK : result;
    });
}

void Db_RaiseStorageError(const FamilyFile& file, StgResult result, int retry) {
    const int code = StgErrorCode(result, file.building);
    // Another try can't cure these, so they are raised with retry 0 even when the caller passed 1.
    const bool hopeless = code == ErrorFileMissing || code == ErrorFileHeld || code == ErrorNoFamilyFile ||
                          code == ErrorBadHeader || code == ErrorFileMisused;
    try {
        Error(code, hopeless ? 0 : retry);
    } catch (const ProgramError&) {
        if (result == STG_E_READFAULT) Lineage_NoteDamage(file, true);  // and trying again didn't help
        throw;
    }
}

void Db_RaiseBadRecord(const FamilyFile& file) {
    // Noted first, since the call below doesn't come back.
    Lineage_NoteDamage(file);
    Error(ErrorBadRecord);
}

int Db_Verify(bool holds, int check, bool quiet) {
    if (holds) return 0;
    if (!quiet) {
        Message_Show(ToUtf16(std::to_string(check)), MessageOk | MessageWarning, AnswerOk,
                     String_Load(Text::TitleCheck));
    }
    return 1;
}
