// Any bytes as the text of a place, and as the definition of a map.

#include "maps/projection.h"
#include "platform/base/resources/texts.h"
#include "search/location/place_regions.h"
#include "search/location/place_search.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    const std::u16string text = ToUtf16(bytes);
    LocDb_TrimPlace(text);
    Loc2aprx_PlaceCode(text);
    const MapDefinition map = MapDefinition::Parse(bytes);
    for (const double latitude : {-90, 0, 45, 90}) map.Project({latitude, 10 + map.TurnFor(10)});
    return 0;
}
