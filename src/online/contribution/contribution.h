#pragma once
// Contributing the family file to Commonvine, the shared collection of trees.

#include <cstdint>
#include <optional>
#include <string>

#include "online/contribution/contributor_dialog.h"
#include "viewkit/app_state.h"

enum class ContribWay {
    Ask,  // online or on a disk; without a host always on a disk
    Online,
    ForPartner,  // online, and the online partner window does the sending
};

// With all its questions. `path` is the user's own file: while its private copy is shown, that one is
// contributed, after a question. True when it has gone online.
bool Contrib_Submit(AppState& app, const std::string& path, ContribWay way);
// The same online, after something was published, if the user likes.
void Contrib_Offer(AppState& app, const std::string& path);

// The terms, then the contributor's dialog. Nothing when the user refuses either.
std::optional<Contributor> Contrib_AskContributor(Window owner, FamilyFile& file, const std::string& path,
                                                  bool online);

// The reminder, when the file has grown to so many people, unless it is switched off. True: he wants to
// contribute now.
bool ContribHintDlg_Run(Window owner, std::uint32_t people);
