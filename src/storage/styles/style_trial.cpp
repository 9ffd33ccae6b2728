/*
 * The first Begin opens an undo action and, in a read-only file, copies the style as well; later
 * calls do nothing. Keep marks the changes as wanted. The destructor takes back what wasn't kept,
 * through the copy if there is one and otherwise through undo, and frees the copy.
 */
#include "storage/styles/style_trial.h"

#include "platform/base/errors/kept_error.h"
#include "storage/styles/style.h"
#include "storage/styles/style_store.h"

namespace {

void ExchangeValues(FamilyFile& file, RecordNo a, RecordNo b) {
    if (!Style_Load(file, a) || !Style_Load(file, b)) return;
    // Both tables are copied out first, since the first Style_Save ends what Style_Load returned.
    const StyleTable of_a = *Style_Load(file, a), of_b = *Style_Load(file, b);
    Style_Save(file, a, of_b);
    Style_Save(file, b, of_a);
}

}  // namespace

StyleTrial::StyleTrial(FamilyFile& file, RecordNo style, int action)
    : file_(file), style_(style), code_(action) {}

void StyleTrial::Begin() {
    if (action_) return;
    action_.emplace(file_, code_);
    if (file_.IsReadOnly()) before_ = Style_CopyToFile(file_, style_, file_);
}

bool StyleTrial::Keep() {
    kept_ = true;
    if (!action_) return false;
    action_->Keep();
    if (before_) return !Style_Equal(file_, style_, before_);
    const bool changed = Cache_IsChanged(&file_);
    if (!changed) Undo_BeginAction(file_, 0);
    return changed;
}

StyleTrial::~StyleTrial() {
    if (!action_) return;
    EvenWhenFailing([this] {
        // Exchanged rather than copied back: the copy then holds the changed values, and
        // Style_Free releases those instead of the ones the style has again.
        if (before_ && !kept_) ExchangeValues(file_, style_, before_);
        Style_Free(file_, before_);
        if (!before_ && !kept_) action_->TakeBack();
    });
}
