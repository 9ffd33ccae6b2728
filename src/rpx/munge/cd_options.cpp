/*
 * Turns the options of a run into one line of text. The processing steps come first, then the
 * reports, then a part for rejections if one of them is on. Fixed texts stand for the whole set or
 * for none of it, and names are listed in between.
 */
#include "rpx/munge/cd_options.h"

#include "rpx/base/tool_texts.h"
#include "texts/batch.h"

namespace {

// Their names are tool texts in a row.
std::string Names(int text, std::initializer_list<bool> chosen) {
    // The text number moves on for flags that are off too, so the flags must stand in the order of
    // the texts. {false, true, false} gives just the text at text + 1.
    std::vector<std::string> names;
    for (const bool is_chosen : chosen) {
        if (is_chosen) names.push_back(Rpx_Text(text));
        ++text;
    }
    return Rpx_Join(names, Rpx_Text(RpxName::NameSeparator));
}

std::string ProcessingText(const RpxCdOptions& o) {
    // With this case gone, the list behind Without names two steps at most.
    if (!o.estimate && !o.standardize && !o.collect) return Rpx_Text(RpxName::NoProcessing);
    const std::string missing = Names(RpxName::DateEstimation, {!o.estimate, !o.standardize, !o.collect});
    return missing.empty() ? Rpx_Text(RpxName::AllProcessing) : Rpx_Text(RpxName::Without) + missing;
}

std::string ReportsText(const RpxCdOptions& o) {
    // With standardize off, changes_report isn't asked for here, nor place_report with collect
    // off.
    if (o.bogon_report && o.trigger_report && (o.changes_report || !o.standardize) &&
        (o.place_report || !o.collect))
        return Rpx_Text(RpxName::AllReports);
    const std::string names =
        Names(RpxName::BogonPart, {o.bogon_report, o.trigger_report, o.changes_report, o.place_report});
    return names.empty() ? Rpx_Text(RpxName::NoReports) : names + Rpx_Text(RpxName::Reports);
}

}  // namespace

std::string RpxCdOptions_Summary(const RpxCdOptions& options) {
    std::vector<std::string> parts = {ProcessingText(options), ReportsText(options)};
    if (options.reject_bogus || options.reject_insane)
        parts.push_back(Rpx_Text(!options.reject_insane  ? RpxName::BogusRejection
                                 : !options.reject_bogus ? RpxName::SanityRejection
                                                         : RpxName::BothRejections));
    return Rpx_Join(parts, Rpx_Text(RpxName::PartSeparator));
}
