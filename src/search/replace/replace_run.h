#pragma once
// One run of Find and Replace: it is handed text after text, asks about each occurrence and stores what was
// replaced. file_texts.h knows the texts of a family file.
//
// All replacements of a run are one undoable action: the first one holds the file (undo.h), and whoever made
// the run lets go of it when the views show the result. What is replaced when the user is asked about the
// next occurrence is his: it is saved, and stays.

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "search/texts/text_pattern.h"
#include "storage/pages/undo.h"

struct ReplaceRequest {
    std::u16string find, replacement;
    bool match_case = false;
    bool whole_words = true;
};

enum class ReplaceAction { FindNext, Replace, ReplaceAll, Close, Restart /* with another text to find */ };

struct ReplaceFound {
    std::u16string label;  // where it is
    std::u16string_view text;
    TextSpan occurrence;
};
// The user's answer. He may have changed the request.
using ReplaceQuestion = std::function<ReplaceAction(const ReplaceFound&)>;

struct ReplacedText {
    std::u16string text;
    // For texts with formatting: what became of the one before.
    std::span<const TextSpan> occurrences;
    std::u16string_view replacement;
};

struct FileText {
    std::u16string text;
    std::size_t limit;  // a result that is longer than this, and than the text was, isn't stored
    std::u16string label;
    // 0, or the user text that tells why nothing was stored.
    std::function<int(const ReplacedText&)> store;
    bool is_name = false;  // never emptied
};

class ReplaceRun {
  public:
    // `action`: FindNext or ReplaceAll.
    ReplaceRun(FamilyFile& file, ReplaceRequest& request, ReplaceAction action, ReplaceQuestion ask);
    ~ReplaceRun();  // what is replaced stays

    // Runs `walk`, again from its beginning whenever the user wants another text found. False when he closed
    // the run. An error, or Stop in the progress box, takes back what was replaced since the last question.
    bool Walk(const std::function<void()>& walk);

    // For the walk. Search answers false when the walk is to end.
    FamilyFile& file() const { return file_; }
    bool Wants(std::u16string_view text) const { return pattern_.IsIn(text); }
    bool Search(FileText text);

    bool found() const { return found_; }
    // Where texts stayed as they were, during Replace All.
    const std::vector<std::u16string>& refused() const { return refused_; }
    bool changed() const { return changed_; }
    long long count() const { return count_; }

  private:
    void Compile();
    void Confirm();
    void Ask(const FileText& text, TextSpan occurrence);
    int Replace(FileText& text, std::span<const TextSpan> occurrences);

    FamilyFile& file_;
    ReplaceRequest& request_;
    ReplaceAction action_;
    ReplaceQuestion ask_;
    TextPattern pattern_;
    long long count_ = 0;
    std::vector<std::u16string> refused_;
    bool found_ = false, changed_ = false, told_of_names_ = false;
    std::optional<UndoAction> unasked_;  // from the first replacement on: those since the last question
};

// Some twenty-five words on either side of an occurrence, with line breaks as text fields want them.
struct ReplaceSnippet {
    std::u16string text;
    TextSpan occurrence;
};
ReplaceSnippet Replace_GetSnippet(std::u16string_view text, TextSpan occurrence);
