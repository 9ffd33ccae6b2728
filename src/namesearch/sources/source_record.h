#pragma once
// A source as a disc or the server describes it: a 16-bit number, then 20 texts that each end in a zero. They
// are the fields 38 and 141 to 159.

#include "namesearch/sources/source_list.h"

inline constexpr int NsIdField = 38, NsFirstField = 141, NsLayoutField = 159;

// Never fails: what is missing or is no number reads as nothing. Only online lists have layouts.
NsSource NsSource_Parse(ByteSpan record, std::uint32_t list_version);
