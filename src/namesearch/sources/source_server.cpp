/*
 * Fetches sources and then key texts over one connection, and stores the report that took them in.
 * Each request is a row of numbers closed by a 0. The sources have to be merged before the key
 * texts are fetched, since the report's version decides how that answer is read. Saving comes
 * last, when nothing more can fail on the connection.
 */
#include "namesearch/sources/source_server.h"

#include "namesearch/sources/source_record.h"
#include "platform/base/progress.h"
#include "texts/namesearch.h"

namespace {

constexpr std::size_t kLongestKeyText = 2000;
enum KeyTextMode { OneByOne, InOneBlock };
constexpr std::uint32_t kAskElsewhere = 0xFFFFFFFF;

// A server may send us on to another in place of its first number.
std::uint32_t ReadFirstNumber(NetClient& server) {
    for (;; server.Redirect())
        if (const std::uint32_t number = server.ReadNumber(); number != kAskElsewhere) return number;
}

}  // namespace

NsReport NsServer_FetchSources(NetClient& server, const NsReport& known) {
    NsReport list;
    list.first_disc_number = 9990;
    list.disc_count = 1;
    list.disc_letters = "A";
    list.index_title = "Online Version";
    list.version = ReadFirstNumber(server);
    list.size_figure = server.ReadNumber();
    const ByteBuf ids = server.ReadMessage();
    Ns_Require(list.IsCurrentLayout() && ids.Length() / 2 <= NsMostSources);

    // A report that has noted no version has 0 as its highest, and so asks for all.
    const bool refresh_all = known.MaxVersion() < list.version;
    Bytes request;
    // Asks by place in the id message, from 1, not by id: with 7, 12 and 30 on offer and 12 known,
    // the request is 1, 3, 0.
    for (std::size_t i = 0; i < ids.Length() / 2; ++i)
        if (refresh_all || !known.FindSource(Load16(ids.At(2 * i).data())))
            Bytes_Put16(request, static_cast<std::uint32_t>(i + 1));
    const std::size_t wanted = request.size() / 2;
    Bytes_Put16(request, 0);
    server.Send(request);

    std::size_t received = 0;
    while (list.sources.size() < wanted) {
        const ByteBuf record = server.ReadMessage(true);
        Ns_Require((received += record.Length()) <= NsLargestBlock);
        list.sources.push_back(NsSource_Parse(record.At(0), list.version));
    }
    return list;
}

void NsServer_FetchKeyTexts(NetClient& server, NsReport& report) {
    std::vector<std::uint32_t> wanted;
    Bytes request;
    // Key 0 is left out, as it would end the request early.
    for (const auto& [key, texts] : report.keys)
        if (key && !texts) Bytes_Put32(request, wanted.emplace_back(key));
    Bytes_Put32(request, 0);
    server.Send(request);

    const std::uint32_t mode = server.ReadNumber(1);
    Ns_Require(mode == OneByOne || mode == InOneBlock);
    ByteBuf block;
    if (mode == InOneBlock) {
        // Not used, but it has to be read to get to the block.
        if (report.version >= NsFirstOnlineList) server.ReadNumber();  // its size when unpacked
        block = server.ReadMessage(true);
    }
    ByteReader in(block.At(0));
    const auto next_text = [&] {
        return mode == InOneBlock ? in.GetText() : server.ReadString(kLongestKeyText);
    };
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        if (i % 128 == 0) WaitBox_CheckAbort();
        // The texts come without their keys, so the order of `wanted` pairs them. The braces
        // matter too: they make sure that the first text is read before the second.
        report.keys[wanted[i]] = NsKeyTexts{next_text(), next_text()};
    }
}

int NsServer_UpdateSources(FamilyFile& file) {
    const WaitBoxScope progress(Text::FetchingSources);
    NsFile loaded = NsFile::Load(file);
    const int before = loaded.report.SourceCount();
    NetClient server;
    server.Open();
    loaded.MergeSources(NsServer_FetchSources(server, loaded.report));
    NsServer_FetchKeyTexts(server, loaded.report);
    server.Close();
    loaded.report.NoteVersion();
    if (!loaded.report.sources.empty()) loaded.Save(file);  // without any it would be no report
    return loaded.report.SourceCount() - before;
}
