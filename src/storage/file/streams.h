#pragma once
// Streams that other modules keep in the family file's container, and the errors of the container.

#include <memory>
#include <string_view>

#include "platform/base/errors/error.h"
#include "platform/base/errors/expected_error.h"
#include "storage/family_file.h"

// None when there is no such stream, or no access to it. Any other failure is raised.
std::unique_ptr<CompoundStream> Db_OpenStream(FamilyFile& file, std::string_view name);
// A stream of that name mustn't exist yet.
std::unique_ptr<CompoundStream> Db_CreateStream(FamilyFile& file, std::string_view name);
// A stream or a storage. A missing one is no error.
void Db_DestroyElement(FamilyFile& file, std::string_view name);

// Raises the error that a failed container call stands for. With retry 1 it returns when the user wants to
// try again: repeat the call.
void Db_RaiseStorageError(const FamilyFile& file, StgResult result, int retry);
// Repeats the call until it succeeds or the user gives up.
template <class Call>
void Db_Retry(const FamilyFile& file, Call call) {
    for (StgResult result = call(); result != S_OK; result = call()) Db_RaiseStorageError(file, result, 1);
}

// ErrorBadRecord: a record number out of range or of the wrong kind. Only a damaged file or a program error
// has one, so the file counts as damaged from here on.
[[noreturn]] void Db_RaiseBadRecord(const FamilyFile& file);
// Reads what the file can be used without, such as a row of a list: it is read each time that it is painted,
// and a message each time would never end. Damaged data, which raise ErrorBadRecord, read as nothing.
template <class Read>
auto Db_ReadDamaged(Read read) -> decltype(read()) {
    const ErrorExpected damage(ErrorBadRecord);
    try {
        return read();
    } catch (const ProgramError& error) {
        if (error.code() != ErrorBadRecord) throw;
        return {};
    }
}

// A numbered consistency check: 0 when it holds, else 1, after a message with the number unless quiet.
int Db_Verify(bool holds, int check, bool quiet);
