/*
 * Links people to families within the limits that a family file sets, shortens names to a given
 * length and writes the import's log. The link functions test everything before they change the
 * file, so any result but Linked leaves it as it was.
 */
#include "exchange/import_common.h"

#include "model/kin/family_ops.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/text/locale.h"
#include "storage/records/ind_record.h"

namespace {

constexpr int kMostLinks = 99;

}  // namespace

LinkResult Import_LinkChild(FamilyFile& file, RecordNo child, const ParentLink& link) {
    const int families = Rec_GetParentsCount(file, child);
    // Asked before the limits: a link that is repeated in the foreign file is no link too many.
    if (families && Rec_FindParents(file, link.marriage, child)) return LinkResult::WasThere;
    if (families >= kMostLinks) return LinkResult::TooManyParents;
    if (Rec_GetChildCount(file, link.marriage) >= kMostLinks) return LinkResult::TooManyChildren;
    Rec_AddChild(file, child, link);
    return LinkResult::Linked;
}

LinkResult Import_LinkSpouse(FamilyFile& file, RecordNo individual, RecordNo family, bool as_husband) {
    const RecordNo husband = Rec_GetHusband(file, family), wife = Rec_GetWife(file, family);
    if (individual == husband || individual == wife) return LinkResult::WasThere;
    if (husband && wife) return LinkResult::FamilyFull;
    if (Rec_GetMarriageCount(file, individual) >= kMostLinks) return LinkResult::TooManyMarriages;
    // One place at least is free here. If the wanted one is taken, the person goes to the other: a
    // second husband is added as the wife.
    Rec_AddMarriage(file, individual, family, (as_husband ? husband : wife) ? !as_husband : as_husband);
    return LinkResult::Linked;
}

bool Ged_ShortenName(std::u16string& name, std::size_t limit) {
    constexpr std::u16string_view no_surname = u" \\\\";
    const bool shortened = name.size() > limit;
    // Each round drops one word, the last given name first. With a limit of 10, "John William
    // \Smith\" becomes "John \Smith\", then "\Smith\". Without a surname at the end, the last word
    // goes.
    while (name.size() > limit) {
        const std::size_t surname = name.find(u'\\');
        const std::size_t end =
            name.ends_with(u'\\') && surname ? name.find_last_not_of(u' ', surname - 1) : name.size() - 1;
        const std::size_t blank = end == name.npos || end == 0 ? name.npos : name.rfind(u' ', end);
        // A single given name with an empty surname is cut, but keeps its ending: with a limit of
        // 10, "Bartholomew \\" becomes "Barthol \\". The limit must be at least 3, the length of
        // that ending.
        if (blank == name.npos && name.ends_with(no_surname))
            name = name.substr(0, limit - no_surname.size()).append(no_surname);
        else if (name.ends_with(u'\\') && surname && end != name.npos)
            name.erase(blank == name.npos ? 0 : blank, end + 1 - (blank == name.npos ? 0 : blank));
        else if (!name.ends_with(u'\\') && blank != name.npos)
            name.erase(blank);
        else
            name = name.ends_with(u'\\') ? name.substr(0, limit - 1) + u'\\' : name.substr(0, limit);
        name = String_Trim(name);
    }
    return shortened;
}

std::string Import_WriteLog(const std::string& wanted, std::string_view text, const std::string& original) {
    const FileName name = File_Split(wanted);
    for (const std::string& folder : {name.folder, File_TempDirPath()}) {
        const std::string path = File_FreeName(File_Build({folder, name.name, name.extension}));
        const bool written = Error_Try([&] {
            SafeFile out(path, original);
            out.Write(text);
            out.Commit();
        });
        // Commit is part of the attempt, so a log that fails at the very end also moves on to the
        // temporary folder.
        if (written) return path;
    }
    return {};
}
