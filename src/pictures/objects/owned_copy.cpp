/*
 * Duplicates an attachment and records the source's owner as the origin of the duplicate; without
 * an owner none is set.
 */
#include "pictures/objects/owned_copy.h"

#include "model/kin/family_links.h"
#include "storage/objects/attachment.h"
#include "storage/objects/attachment_origin.h"

RecordNo Pic_DuplicateWithOrigin(FamilyFile& file, RecordNo attachment) {
    const RecordNo copy = Attch_Duplicate(file, attachment, 0);
    if (const RecordNo individual = Attch_GetIndOwner(file, attachment))
        Attch_SetOrigin(file, copy, {individual});
    // For a marriage both spouses are recorded.
    if (const RecordNo marriage = Attch_GetMrgOwner(file, attachment))
        Attch_SetOrigin(file, copy, {Rec_GetHusband(file, marriage), Rec_GetWife(file, marriage)});
    return copy;
}
