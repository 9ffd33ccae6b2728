#pragma once
// What the one view shows as the journal or as the report: rows with a Done box, stars and three texts.

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "storage/types.h"

struct ViewState;

struct NsListRow {
    enum Look { Plain, Heading, Explanation, Large };
    enum Fold { NoFold, Closed, Open };

    Look look = Plain;
    bool across = false;  // its first text has the whole width
    Fold fold = NoFold;
    int indent = 0;                 // steps, of the first text
    std::optional<bool> done = {};  // none: it has no box
    int stars = 0;
    std::array<std::u16string, 3> texts = {};
    RecordNo individual = 0;

    bool IsSelectable() const { return look != Heading && look != Explanation; }
};

struct NsListColumns {
    int first_heading;          // user text; those of the four other columns follow it
    std::array<int, 3> shares;  // of the texts' width, in percent
};

enum class NsListAction { New, Open, Delete, Done, Mark, OrderDisc, Unfold, Fold };

using NsListSelection = std::optional<std::size_t>;

class NsListContent {
  public:
    virtual ~NsListContent() = default;

    // Reads all anew. The selection follows its row, or is gone with it.
    virtual void Load(NsListSelection& selected) = 0;
    virtual void Close(NsListSelection) {}

    virtual NsListColumns Columns() const = 0;
    virtual std::size_t Count() const = 0;
    virtual NsListRow Row(std::size_t row) const = 0;
    // A plain row that is cut to one line: it needn't be read to be measured.
    virtual bool IsOneLine(std::size_t) const { return false; }

    virtual bool Offers(NsListAction action, NsListSelection selected) const = 0;
    virtual bool IsMarked(NsListSelection) const { return false; }
    // One that is offered. True when the rows may be others now.
    virtual bool Run(NsListAction action, NsListSelection& selected) = 0;
};

std::unique_ptr<NsListContent> NsJournal_MakeContent(ViewState& view);
std::unique_ptr<NsListContent> NsResults_MakeContent(ViewState& view);
