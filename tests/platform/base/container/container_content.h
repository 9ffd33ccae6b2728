/*
 * Fills compound files with reproducible bytes and reads them back into a sorted map, so that a
 * test can keep the map it expects and ask for the first deviation. Storages become keys that end
 * in a slash, streams become their full path. A failed ASSERT leaves only the helper it stands in,
 * so the calling test goes on.
 */
#pragma once
// Containers and plain maps of the same content, for comparing.

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <string>

#include "platform/base/container/compound_file.h"
#include "platform/base/resources/texts.h"

using Content = std::map<std::u16string, std::string>;  // path of a stream -> its bytes

inline std::string ReadAll(CompoundStream& stream) {
    std::string bytes(stream.Size(), '\0');
    std::size_t done = 0;
    // EXPECT, because ASSERT can't be used in a function that returns a value.
    EXPECT_EQ(stream.ReadAt(0, bytes.data(), bytes.size(), done), S_OK);
    EXPECT_EQ(done, bytes.size());
    return bytes;
}

inline void ReadTree(CompoundStorage& storage, const std::u16string& path, Content& content) {
    for (const CompoundElement& element : storage.Elements()) {
        if (element.kind == 1) {
            std::unique_ptr<CompoundStorage> below;
            ASSERT_EQ(storage.OpenStorage(element.name, below), S_OK);
            // Indexing alone makes an entry without bytes, so a storage with nothing in it is
            // compared too.
            content[path + element.name + u"/"];
            ReadTree(*below, path + element.name + u"/", content);
        } else {
            std::unique_ptr<CompoundStream> stream;
            ASSERT_EQ(storage.OpenStream(element.name, stream), S_OK);
            content[path + element.name] = ReadAll(*stream);
        }
    }
}

inline Content ReadTree(CompoundStorage& root) {
    Content content;
    ReadTree(root, u"", content);
    return content;
}

// The first difference, short enough to read; empty when there is none.
inline std::string Difference(const Content& found, const Content& expected) {
    for (const auto& [name, bytes] : expected) {
        auto same = found.find(name);
        if (same == found.end()) return "missing: " + ToUtf8(name);
        if (same->second == bytes) continue;
        // Both ends are given, so different lengths do no harm: "ab" found for "abc" differs from
        // 2 on.
        auto [at, _] = std::mismatch(bytes.begin(), bytes.end(), same->second.begin(), same->second.end());
        return ToUtf8(name) + " has " + std::to_string(same->second.size()) + " bytes, not " +
               std::to_string(bytes.size()) + ", and differs from " + std::to_string(at - bytes.begin()) +
               " on";
    }
    // Every expected name was found with equal bytes by now, so only surplus names can make the
    // sizes differ.
    return found.size() == expected.size() ? "" : "more elements than expected";
}

inline void Put(CompoundStorage& storage, std::u16string_view name, std::string_view bytes) {
    std::unique_ptr<CompoundStream> stream;
    std::size_t done = 0;
    ASSERT_EQ(storage.CreateStream(name, true, stream), S_OK);
    ASSERT_EQ(stream->WriteAt(0, bytes.data(), bytes.size(), done), S_OK);
    ASSERT_EQ(done, bytes.size());
}

// The same size and seed give the same bytes on each call, so a test can make the expected bytes
// again instead of keeping them.
inline std::string Pattern(std::size_t size, unsigned seed) {
    std::mt19937 random(seed);
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}
