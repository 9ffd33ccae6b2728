#include "rpx/munge/cd_options.h"

#include "rpx/base/tool_texts.h"

namespace {

constexpr int BogusRejection = 9872, SanityRejection = 9873, BothRejections = 9874;
constexpr int AllProcessing = 9875, NoProcessing = 9876, FirstStepName = 9877, Without = 9880;
constexpr int AllReports = 9881, NoReports = 9882, FirstReportName = 9883, Reports = 9887;
constexpr int PartSeparator = 9888, NameSeparator = 9889;

// Their names are tool texts in a row.
std::string Names(int text, std::initializer_list<bool> chosen) {
    std::vector<std::string> names;
    for (const bool is_chosen : chosen) {
        if (is_chosen) names.push_back(Rpx_Text(text));
        ++text;
    }
    return Rpx_Join(names, Rpx_Text(NameSeparator));
}

std::string ProcessingText(const RpxCdOptions& o) {
    if (!o.estimate && !o.standardize && !o.collect) return Rpx_Text(NoProcessing);
    const std::string missing = Names(FirstStepName, {!o.estimate, !o.standardize, !o.collect});
    return missing.empty() ? Rpx_Text(AllProcessing) : Rpx_Text(Without) + missing;
}

std::string ReportsText(const RpxCdOptions& o) {
    if (o.bogon_report && o.trigger_report && (o.changes_report || !o.standardize) &&
        (o.place_report || !o.collect))
        return Rpx_Text(AllReports);
    const std::string names =
        Names(FirstReportName, {o.bogon_report, o.trigger_report, o.changes_report, o.place_report});
    return names.empty() ? Rpx_Text(NoReports) : names + Rpx_Text(Reports);
}

}  // namespace

std::string RpxCdOptions_Summary(const RpxCdOptions& options) {
    std::vector<std::string> parts = {ProcessingText(options), ReportsText(options)};
    if (options.reject_bogus || options.reject_insane)
        parts.push_back(Rpx_Text(!options.reject_insane  ? BogusRejection
                                 : !options.reject_bogus ? SanityRejection
                                                         : BothRejections));
    return Rpx_Join(parts, Rpx_Text(PartSeparator));
}
