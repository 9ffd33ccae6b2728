/*
 * Puts together the wording that the People commands' questions share: loaded texts with their
 * arguments filled in, and full names.
 */
#include "editors/relations/relation_questions.h"

#include "model/names/record_names.h"
#include "platform/base/text/direction.h"

std::u16string Rel_Text(int text, const std::vector<TextArg>& arguments) {
    return Text_Sentence(String_Load(static_cast<std::uint32_t>(text)), arguments);
}

std::u16string Rel_Name(const FamilyFile& file, RecordNo individual) {
    return Rec_IndName(file, individual, NameFull);
}
