/*
 * Checks the whole life of a list of sources: parsing one packed description, storing the list in
 * each version, merging a newer list into a report, and getting one from a server or a disc.
 * Described makes the fields of a source and Record turns them into bytes, which the parsing test
 * reads directly and the scripted server sends. The disc tests put the same fields behind a disc
 * kept in memory. Settings, the message window and the disc reader belong to the whole program, so
 * a test or fixture that changes one of them to suit itself has to put it back.
 */
#include <deque>

#include "namesearch/report_test.h"
#include "namesearch/sources/source_disc.h"
#include "namesearch/sources/source_record.h"
#include "namesearch/sources/source_server.h"
#include "platform/base/settings/settings.h"
#include "servers/scripted_server.h"

namespace {

using Fields = std::map<int, std::string>;
constexpr std::uint32_t kOnlineList = NsFirstOnlineList + 1;

// The least that a source needs here. The three names share field 158, divided by bars, and are
// told apart by their place, so "Parish" becomes names[2].
Fields Described(int id, const std::string& flags) {
    return {{38, std::to_string(id)}, {141, flags}, {149, "x"}, {158, "North|County|Parish"}};
}

// Fields have no numbers in the bytes, only their order, so each one from NsFirstField to
// NsLayoutField must be written even when it is empty. The map is taken by value because looking
// up a missing field adds an empty text to it.
Bytes Record(Fields fields) {
    Bytes record{1, 0};
    Bytes_PutText(record, fields[NsIdField]);
    for (int field = NsFirstField; field <= NsLayoutField; ++field) Bytes_PutText(record, fields[field]);
    return record;
}

std::vector<int> Ids(const NsReport& report) {
    std::vector<int> ids;
    for (const NsSource& source : report.sources) ids.push_back(source.id);
    return ids;
}

TEST(SourceLists, ADescriptionIsParsedAndKeptInEveryVersion) {
    Fields fields = Described(7, "3A");
    fields.insert({{142, "t"},
                   {145, " 0.5"},
                   {147, "12:7/4/1997"},
                   {152, "1:x:3:"},
                   {154, "4"},
                   {156, "65537"},
                   {157, "5:6"},
                   {159, "2:8:40:0:3"}});
    const NsSource source = NsSource_Parse(Record(fields), kOnlineList);
    // The digits of the flags come lowest first: in "3A" the 3 is the low half of the byte and the
    // A the high half, which makes 0xA3.
    EXPECT_EQ(source.flags, 0xA3);
    EXPECT_EQ(source.names[2], "Parish");
    EXPECT_EQ(source.number145, 0.5f);
    // The number before the colon is no part of the date, and the year comes last in the text.
    EXPECT_EQ(source.date147, DateSet(1997, 7, 4, DatePlain));
    // A part that is no number counts as 0 and keeps its place, while the colon at the end adds no
    // fourth part.
    EXPECT_EQ(source.list152, (std::vector<std::uint16_t>{1, 0, 3}));
    // Only the low 16 bits are kept: 65537 is 65536 + 1, so 1 is left.
    EXPECT_EQ(source.number156, 1);
    EXPECT_EQ(source.layout, (NsLayout{{2, 8, 40}, 7, 1, 6}));
    EXPECT_TRUE(source.HasItem(NsLayout::DateItem) && !source.HasItem(NsLayout::ExtensionItem));
    // A record may break off after its id. The fields that it lacks keep the values of a new
    // NsSource.
    EXPECT_EQ(NsSource_Parse(Bytes{1, 0, '9'}, 22), NsSource{.id = 9});

    NsReport list = MadeUpList({source, MadeUpSource(8, 0)}, kOnlineList);
    list.keys = {{3, NsKeyTexts{"", "b"}}, {9, NsKeyTexts{"c", "d"}}};
    EXPECT_EQ(NsReport::Deserialise(list.Serialise()).sources, list.sources);
    EXPECT_EQ(NsReport::Deserialise(list.Serialise()).keys, list.keys);
    // The oldest version has to come last, because the check of the versions after the loop uses
    // the list as the loop leaves it. Within the loop only the names are compared, as the one
    // thing that each version must bring back.
    for (const std::uint32_t version : {kOnlineList, 22u, NsOldestList}) {
        list.version = version;
        EXPECT_TRUE(NsReport::Check(list.Serialise(), [](int rule) { ADD_FAILURE() << rule; }));
        EXPECT_EQ(NsReport::Deserialise(list.Serialise()).sources[1].names, list.sources[1].names);
    }
    EXPECT_EQ(NsReport::Deserialise(list.Serialise()).versions, std::vector{NsOldestList});
    EXPECT_EQ(list.DiscLabel(1) + u"; " + list.DiscLabel(2),
              u"Index, surnames A to L; Index, surnames M to Z");
}

TEST_F(ReportTest, AMergeKeepsHitsWithTheirSourcesAndReadable) {
    const RecordNo ann = Person(u"Ann Lee");
    Add(ann, Census, kFive, 7);
    Add(ann, Land, kFour, 0, {"Ann", "Lee", NsNoCode, 12});
    found.Save(*file);
    // A source whose code_char is 0 is passed over by the merge, so 3 is missing from the ids
    // below.
    NsSource not_taken = MadeUpSource(3, 0);
    not_taken.code_char = 0;
    // The source of the marriages has no hits, and may change its kind.
    found.MergeSources(
        MadeUpList({MadeUpSource(1, 0), MadeUpSource(2, SourceExtended), not_taken,
                    MadeUpSource(30, SourceExtended | SourceHasDate), MadeUpSource(40, SourceExtended)}));
    // The report is saved and loaded again so that the hits and their details are read with the
    // sources as merged. Source 30 was offered with other flags although a hit refers to it, and
    // that hit must still give place 12.
    found.Save(*file);
    NsFile loaded = NsFile::Load(*file);
    EXPECT_EQ(Ids(loaded.report), (std::vector{50, 40, 2, 30, 1001, 1}));
    EXPECT_EQ(Hits(loaded), (Lines{"1 50:7 14", "1 30:0 13"}));
    EXPECT_EQ(loaded.HitDetails(1)[0].place, 12);
}

struct WithServer : ReportTest {
    // The server's name is a setting of the whole program, and would send later tests to a server
    // that is gone.
    ~WithServer() override { Ini_PutString("QNS", "ServerName", {}); }
    static std::string Said(const Bytes& bytes) { return {bytes.begin(), bytes.end()}; }

    // Offers the sources 30 and 77, and texts for one key.
    void Update(bool in_one_block, bool hangs_up = false) {
        // The server's half of the talk, in its fixed order: version, a number and the ids, then
        // the positions asked for, the records, the keys asked for and their texts. Each side
        // waits for the other, so a step left out here would stall or confuse the client.
        ScriptedServer server([&](const ScriptedServer::Peer& peer) {
            if (redirected && peer.Hear(8) != "a ticket") return;
            Bytes out;
            Bytes_Put32(out, kOnlineList);
            Bytes_Put32(out, 1000);
            // Each id takes two bytes, the low one first.
            Bytes_PutBlock(out, Bytes{30, 0, 77, 0});
            peer.Say(Said(std::exchange(out, {})));
            asked.clear();
            // Positions count from 1, so a zero can end the request. A short answer, as when the
            // client has gone, ends the loop too.
            for (std::string n; (n = peer.Hear(2)).size() == 2 && n[0];) asked.push_back(n[0]);
            if (hangs_up) return;
            for (const int n : asked)
                Bytes_PutBlock(out, Ns_Pack(Record(n == 1 ? Described(30, "11") : Described(77, "12"))));
            peer.Say(Said(std::exchange(out, {})));
            Bytes texts;
            for (std::string key; (key = peer.Hear(4)).size() == 4 && key[0];)
                Bytes_Put(texts, Bytes{'a', 0, 'b', 0});
            // The first byte says how the texts follow: 1 for one packed block with its unpacked
            // size before it, 0 for the plain texts.
            out = {in_one_block};
            if (in_one_block) Bytes_Put32(out, texts.size());
            in_one_block ? Bytes_PutBlock(out, Ns_Pack(texts)) : Bytes_Put(out, texts);
            peer.Say(Said(out));
        });
        // Sends the client on: four bytes of 255 stand where the version would be, then come the
        // address, the port and a ticket of eight bytes that the real server wants to hear first.
        // It is made after the server because it needs that server's port.
        ScriptedServer doorman([&](const ScriptedServer::Peer& peer) {
            Bytes out{255, 255, 255, 255, 127, 0, 0, 1};
            Bytes_Put16(out, server.port());
            peer.Say(Said(out) + "a ticket");
        });
        Ini_PutString("QNS", "ServerName", u"127.0.0.1");
        Ini_PutInt("QNS", "ServerPort", (redirected ? doorman : server).port());
        EXPECT_EQ(Error_Try([&] { NsServer_UpdateSources(*file); }), !hangs_up);
    }
    bool redirected = false;
    std::vector<int> asked;
};

TEST_F(WithServer, AnUpdateAddsSourcesAndAsksOnlyForWhatIsNew) {
    Add(Person(u"Ann Lee"), Land, kFive);
    // Looking the key up is enough to add it with empty texts, and such a key is what the update
    // has to ask about.
    found.report.keys[5];
    found.Save(*file);
    // The stored bytes are compared as a whole, so an update that breaks off halfway must not have
    // written anything.
    const Bytes before = *NsStream_Read(*file);
    Update(false, true);
    EXPECT_EQ(NsStream_Read(*file), before);

    Update(false);
    EXPECT_EQ(asked, (std::vector{1, 2}));
    found = NsFile::Load(*file);
    EXPECT_EQ(Ids(found.report), (std::vector{50, 77, 40, 30, 1001}));
    EXPECT_EQ(Hits(found), Lines{"1 30:0 14"});

    found.report.keys[6];
    found.Save(*file);
    redirected = true;
    Update(true);
    // The list still held 1 and 2 from the last update. That it is empty now shows both that the
    // redirected client reached the server with its ticket and that it needed no source again.
    EXPECT_EQ(asked, std::vector<int>());
    EXPECT_EQ(NsFile::Load(*file).report.keys,
              (decltype(NsReport::keys){{5, NsKeyTexts{"a", "b"}}, {6, NsKeyTexts{"a", "b"}}}));
}

// A disc with two parts, the names in part 0 and the sources in part 1. A field's slot is its own
// number, so that GetFieldText can look it up directly.
struct DiscInMemory : CdDb {
    std::map<CdAttribute, std::uint32_t> numbers{
        {CdDiscNumber, 9002}, {CdListVersion, 6}, {CdDiscCount, 2}, {CdDiscSequence, 2}};
    // Mutable because GetFieldText is const, yet adds an empty text for each field that a source
    // lacks.
    mutable std::vector<Fields> records{Described(10, "12"), Described(20, "10")};

    int GetKind() const override { return CdKindNameIndex; }
    std::optional<std::uint32_t> GetNumber(CdAttribute a) const override {
        return numbers.contains(a) ? std::optional(numbers.at(a)) : std::nullopt;
    }
    std::optional<std::string> GetString(CdAttribute a) const override {
        return a == CdTitle ? "Index" : "AM";
    }
    int PartCount() const override { return 2; }
    int PartKind(int part) const override { return part ? CdPartSources : CdPartNames; }
    std::int64_t PartLastRecord(int part) const override { return part ? std::ssize(records) : 500; }
    std::optional<std::int64_t> StepRecord(int, std::int64_t record, bool, int step) const override {
        return record + step;
    }
    int FieldSlot(int, std::int64_t, int field) const override { return field; }
    int GetFieldText(int, std::int64_t record, int slot, std::span<char> buffer) const override {
        const std::string& text = records.at(record)[slot];
        // A text as long as the buffer is refused too, since the closing zero needs a place: 10
        // characters take a buffer of 11.
        if (text.size() >= buffer.size()) return CdBufferTooSmall;
        buffer[text.copy(buffer.data(), text.size())] = 0;
        return CdDone;
    }
    std::unique_ptr<CdImageStream> OpenImageStream(int, std::int64_t) const override { return nullptr; }
};

TEST(SourceDiscs, TheListIsReadOrTheFailureNamed) {
    DiscInMemory disc;
    disc.records[1][142].assign(5000, 'x');
    const NsReport list = NsDisc_LoadSources(disc);
    // The disc has number 9002 and is the second of its set, so the first one is 9001.
    EXPECT_EQ(Ids(list), (std::vector{10, 20}));
    EXPECT_EQ(std::tuple(list.version, list.first_disc_number, list.size_figure),
              std::tuple(19u, 9001, 1000u));
    EXPECT_EQ(list.sources[1].text142.size(), 5000u);

    disc.records[1][142].assign(40000, 'x');
    EXPECT_EQ(ErrorOf([&] { NsDisc_LoadSources(disc); }), ErrorDiscField);
    // The field is still too long, but now the missing attribute is the error, so the attributes
    // are read before the records.
    disc.numbers.erase(CdDiscCount);
    EXPECT_EQ(ErrorOf([&] { NsDisc_LoadSources(disc); }), ErrorDiscAttribute);
}

TEST_F(ReportTest, TheUserIsAskedUntilTheDiscIsThere) {
    Ini_PutString("Archive", "Drive", ToUtf16(std::filesystem::path(path).parent_path().string()));
    std::deque<MessageAnswer> answers;
    std::vector<std::u16string> asked;
    // Each question uses up one answer. With none left, at(0) throws, so one question too many
    // fails the test instead of waiting for somebody.
    Message_SetWindow([&](const std::u16string& text, int, const std::u16string&) {
        asked.push_back(text);
        const MessageAnswer answer = answers.at(0);
        answers.pop_front();
        return answer;
    });
    const auto text = [](int number) { return Text_Format(String_Load(number), {u"M"}); };

    // OK tries again and leads to text 5049, Cancel asks in 5055 whether to give up, No goes back
    // to 5049, and Yes ends it with false.
    answers = {AnswerOk, AnswerCancel, AnswerNo, AnswerCancel, AnswerYes};
    EXPECT_FALSE(NsDisc_Ask({})) << "the program has no reader";
    EXPECT_EQ(std::exchange(asked, {}),
              (std::vector{text(5048), text(5049), text(5055), text(5049), text(5055)}));

    CdDb_SetReader([](const std::string&) { return std::make_unique<DiscInMemory>(); });
    // The disc in the drive is number 2 of its set, as wanted, so nothing may be asked. There is
    // no answer left for a question either.
    EXPECT_TRUE(NsDisc_Ask({2, 19}));
    answers = {AnswerOk, AnswerCancel, AnswerYes};
    // Now disc 1 is wanted while disc 2 is in the drive, so the first question is another one,
    // 5050.
    EXPECT_FALSE(NsDisc_Ask({1, 19, u"M"}));
    EXPECT_EQ(asked, (std::vector{text(5050), text(5053), text(5055)}));
    CdDb_SetReader(nullptr);
    Ini_PutString("Archive", "Drive", {});
}

}  // namespace
