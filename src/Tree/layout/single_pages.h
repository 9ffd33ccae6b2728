#pragma once
// What all trees on single pages have in common, whichever way they are cut: the room of the pages, and the
// boxes that lead from one to another. A continuation box stands for relatives who are on a later page. That
// page begins with the same person again, and with a continuation box that leads back.

#include "Tree/family/lineage.h"

inline constexpr std::size_t TreeMostPages = 15000;

struct SinglePages {
    Place room;           // for the boxes of each
    Length footnote = 0;  // less at the bottom of the first
    bool centred = true;
    Extent continuation;  // size of such a box

    Place RoomOn(int page) const {
        return {room.x, room.y, room.width, room.height - (page == 0 ? footnote : 0)};
    }
};

// `beside`: it stands for spouses.
TreeNode& Tree_AddWayOn(Lineage& lineage, const SinglePages& pages, int generation, bool beside = false);
// The same person without his relatives.
TreeNode& Tree_AddClone(Lineage& lineage, const TreeNode& node);
// Joins the continuation box, which stands on `page`, with a new one on the page `next`.
TreeNode& Tree_AddWayBack(Lineage& lineage, TreeNode& way_on, int generation, int page, std::size_t next);
