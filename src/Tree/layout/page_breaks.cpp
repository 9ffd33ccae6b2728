/*
 * Shifts boxes out of the strips along y and then along x, each direction on its own, after a
 * check that they fit between two strips. The places are sorted by their start and one running
 * shift is carried along, so a push also moves what follows.
 */
#include "Tree/layout/page_breaks.h"

#include <algorithm>

namespace {

// One direction. A box moves with all that begins where it does, or later.
void KeepOutOfStrips(std::vector<Place*>& places, Length Place::*start, Length Place::*size, Length page,
                     Length overlap) {
    std::ranges::sort(places, {}, [&](const Place* place) { return place->*start; });
    const Length step = page - overlap;  // a strip begins at each multiple
    Length shift = 0;
    for (auto first = places.begin(); first != places.end();) {
        const Length from = (*first)->*start;
        const auto end =
            std::find_if(first, places.end(), [&](const Place* place) { return place->*start != from; });
        Length longest = 0;
        std::for_each(first, end, [&](const Place* place) { longest = std::max(longest, place->*size); });

        const Length at = from + shift;
        // The next one that the box hasn't passed.
        const Length strip = (std::max<Length>(0, at - overlap) / step + 1) * step;
        // Page 100 and overlap 10 put strips at 90 and 180: a box from 85 to 95 is shifted by 90 +
        // 10 - 85 = 15 and begins at 100.
        if (at + longest >= strip) shift += strip + overlap - at;
        for (; first != end; ++first) (*first)->*start += shift;
    }
}

}  // namespace

bool Tree_AvoidPageBreaks(TreeNode& root, const TreePaper& paper) {
    std::vector<Place*> places;
    Lineage_Walk(root, [&](TreeNode& node) {
        if (node.kind != BoxKind::Unseen) places.push_back(&node.place);
    });
    // An exact fit is refused too, as KeepOutOfStrips counts touching a strip as reaching into it.
    // With less than that, one push is enough for a box.
    if (std::ranges::any_of(places, [&](const Place* place) {
            return place->width >= paper.page.width - 2 * paper.overlap.width ||
                   place->height >= paper.page.height - 2 * paper.overlap.height;
        }))
        return false;
    KeepOutOfStrips(places, &Place::y, &Place::height, paper.page.height, paper.overlap.height);
    KeepOutOfStrips(places, &Place::x, &Place::width, paper.page.width, paper.overlap.width);
    return true;
}
