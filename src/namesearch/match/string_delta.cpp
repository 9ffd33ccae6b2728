/*
 * Writes a text as the changes that lead to it from an older one, and rebuilds it from both. A
 * code is a row of bytes with the operation in the low two bits and a length in the upper six, and
 * an insertion is followed by its characters. The last operation is marked, so the end of a code
 * can be found without the old text. The capitalizing of names stands apart from this.
 */
#include "namesearch/match/string_delta.h"

#include <algorithm>

#include "platform/base/text/locale.h"

namespace {

// These numbers are part of the code, so they can't be reordered. Copy has to be 0, because the
// end mark is put on it by setting a bit.
enum Operation { Copy, CopyAndEnd, Insert, Skip };
constexpr std::size_t kLongest = 63;

Operation OperationOf(char byte) { return static_cast<Operation>(byte & 3); }
std::size_t LengthOf(char byte) { return static_cast<unsigned char>(byte) >> 2; }

class Encoder {
  public:
    // Round the longest run that both have; of several, the first.
    void Describe(std::string_view before, std::string_view after) {
        std::size_t best = 0, in_before = 0, in_after = 0;
        // Starts with no more than `best` characters left can't yield a longer run and are passed
        // over.
        for (std::size_t i = 0; i + best < before.size(); ++i)
            for (std::size_t j = 0; j + best < after.size(); ++j) {
                const std::size_t run =
                    std::ranges::mismatch(before.substr(i), after.substr(j)).in1 - (before.begin() + i);
                if (run > best) best = run, in_before = i, in_after = j;
            }
        // Also ends the recursion: with an empty side there is no run, and adding an empty text
        // writes nothing.
        if (best == 0) {
            Add(Skip, before);
            return Add(Insert, after);
        }
        // Left part, run, right part: the decoder reads the old text once from left to right.
        // "Anna" to "Hanna" shares "nna", which gives skip 1, insert 2 with "Ha", and copy 3 as
        // the end.
        Describe(before.substr(0, in_before), after.substr(0, in_after));
        Add(Copy, before.substr(in_before, best));
        Describe(before.substr(in_before + best), after.substr(in_after + best));
    }

    std::string Finish() {
        // A final copy takes the end mark itself and saves a byte. Otherwise a copy of length 0 is
        // added, so that equal empty texts have a code too.
        if (ends_with_copy_)
            code_.back() |= CopyAndEnd;
        else
            code_ += static_cast<char>(CopyAndEnd);
        return code_;
    }

  private:
    void Add(Operation operation, std::string_view text) {
        // A length has six bits, so a run of 100 becomes pieces of 63 and 37.
        for (std::size_t at = 0; at < text.size(); at += kLongest) {
            const std::string_view piece = text.substr(at, kLongest);
            code_ += static_cast<char>(piece.size() << 2 | operation);
            if (operation == Insert) code_ += piece;
            ends_with_copy_ = operation == Copy;
        }
    }

    std::string code_;
    bool ends_with_copy_ = false;
};

}  // namespace

std::string StrDelta_Encode(std::string_view old_text, std::string_view new_text) {
    Encoder encoder;
    encoder.Describe(old_text, new_text);
    return encoder.Finish();
}

std::optional<std::string> StrDelta_Decode(std::string_view old_text, std::string_view code) {
    std::string text;
    while (!code.empty()) {
        const Operation operation = OperationOf(code[0]);
        const std::size_t length = LengthOf(code[0]);
        code.remove_prefix(1);
        // A reference, so that removing the prefix below moves on in whichever text was read.
        // Inserted characters come from the code, all others from the old text.
        std::string_view& from = operation == Insert ? code : old_text;
        // Asking for more than is left means that the code is damaged or belongs to another old
        // text. Like a code without an end, it gives no result.
        if (length > from.size()) break;
        if (operation != Skip) text += from.substr(0, length);
        from.remove_prefix(length);
        if (operation == CopyAndEnd) return text;
    }
    return {};
}

std::optional<std::size_t> StrDelta_CodeLength(std::string_view bytes) {
    for (std::size_t at = 0; at < bytes.size(); ++at) {
        if (OperationOf(bytes[at]) == CopyAndEnd) return at + 1;
        // Steps over the inserted characters, which could otherwise be taken for operations.
        if (OperationOf(bytes[at]) == Insert) at += LengthOf(bytes[at]);
    }
    return {};
}

std::string Ns_CapitalizeName(std::string_view name) {
    std::string result(name);
    for (std::size_t i = 0; i < result.size(); ++i) {
        const char16_t letter = CodePage_Decode(CodePage::Windows, static_cast<std::uint8_t>(name[i]));
        const int byte = CodePage_Encode(CodePage::Windows, Char_To(letter, i == 0 ? CharUpper : CharLower));
        // A letter whose changed form isn't in the code page keeps its byte. Only the first
        // character of the whole name becomes a capital: "MARY ANN" turns into "Mary ann".
        if (byte >= 0) result[i] = static_cast<char>(byte);
    }
    return result;
}
