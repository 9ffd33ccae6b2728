// The DOS-era file and the two databases. The input changes a sound sample, three bytes for each byte of it:
// where, and what.
#include <cstdint>

#include "../tests/exchange/oldformats/old_samples.h"
#include "exchange/oldformats/dos_convert.h"
#include "exchange/oldformats/multi_db.h"
#include "exchange/oldformats/single_db.h"
#include "model/model_startup.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    Db_Startup();
    Model_Startup();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 1) return 0;
    // Works on its own copy, so the sample stays sound. The remainder brings every place into
    // range: in a sample of 1,000 bytes, place 2500 changes byte 500. The sample mustn't be empty,
    // and one or two bytes left over at the end are ignored.
    const auto changed = [&](std::string bytes) {
        for (std::size_t i = 1; i + 2 < size; i += 3)
            bytes[Load16(data + i) % bytes.size()] = static_cast<char>(data[i + 2]);
        return bytes;
    };
    // Created at the first input and used by all later ones, so each run has to leave the file as
    // it found it.
    static const std::string path = File_TempFile("fuzz.vkw"), source = File_TempFile("older");
    static const std::unique_ptr<FamilyFile> file = Db_Create(path);
    const OldTarget target{*file, path, true};
    // Damages only the chosen part; the other parts of the sample stay sound.
    const auto multi = [&](std::string MultiSample::*part) {
        MultiSample sample;
        sample.*part = changed(sample.*part);
        return MultiDb_Import(sample.Write(File_TempFile("database") + "/"), target);
    };
    // The first byte chooses the importer. Case 1 damages nothing: it hands the rest of the input
    // to the sample's builder.
    const auto import = [&] {
        switch (data[0] % 6) {
            case 0: return OldFile_Convert(OldFile_Load(WriteBytes(source, changed(DosSample()))), target);
            case 1:
                return OldFile_Convert(OldFile_Load(WriteBytes(source, DosSample({data + 1, data + size}))),
                                       target);
            case 2: return SingleDb_Import(WriteBytes(source, changed(SingleSample().bytes)), target);
            case 3: return multi(&MultiSample::people);
            case 4: return multi(&MultiSample::families);
            default: return multi(&MultiSample::notes);
        }
    };
    // The hold spans the whole import, and the rollback then drops its changes. Error_Try stands
    // between the two calls so that a refused sample still gets to the release and the rollback.
    Cache_SetHold(*file, true);
    Error_Try([&] { File_Delete(import().log); });
    Cache_SetHold(*file, false);
    Cache_Rollback(*file);
    return 0;
}
