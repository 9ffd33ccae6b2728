/*
 * Checks the style's line settings against the root, resets those that don't suit him, and gathers
 * the people on the line only when it holds.
 */
#include "Tree/family/direct_line.h"

#include <utility>

#include "model/kin/relations.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"

DirectLine DirectLine_Read(FamilyFile& file, RecordNo style, RecordNo root) {
    DirectLine line{.on = !Style_GetValue(file, style, Opt::AllDescendants),
                    .siblings = Style_GetValue(file, style, Opt::LineSiblings) != 0,
                    .end = Style_GetValue(file, style, Opt::LineEnd)};
    if (!Ind_IsInUse(file, line.end)) line.end = 0;

    const bool broken = line.on && (!line.end || !Kin_IsAncestor(file, line.end, root));
    if (!Undo_WasToggled(file) && (broken || Style_GetValue(file, style, Opt::LineRoot) != root)) {
        Style_SetValue(file, style, Opt::LineRoot, root);
        Style_SetValue(file, style, Opt::LineEnd, root);
        Style_SetValue(file, style, Opt::AllDescendants, 1);
        Style_SetValue(file, style, Opt::LineSiblings, 0);
        return {};
    }
    // Right after Undo or Redo a broken line comes here with its settings kept, and is just not
    // shown.
    if (!line.on || broken) return {};

    // Kin_MarkAncestors works in the file's own marks, so the user's are moved out first and put
    // back afterwards.
    MarkSet users_marks = std::exchange(file.marks, {});
    Kin_MarkAncestors(file, line.end);
    line.people = std::exchange(file.marks, std::move(users_marks));
    return line;
}
