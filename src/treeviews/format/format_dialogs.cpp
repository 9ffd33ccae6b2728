/*
 * Ties each pair of a menu command and a kind of view to the function that runs the dialog for it.
 * ViewFmt_EnterDialogs does this with a View_SetDialog call for each group of views that share a
 * dialog. Within one command no view stands in two groups, and a new view should keep to that.
 * Several of the functions then look at the view's style index again to choose a template or a
 * limit, so they depend on the groups made here.
 */
#include "treeviews/format/format_dialogs.h"

#include "storage/styles/style.h"
#include "viewkit/view/view_services.h"

namespace {

// The reports of rows and columns, of which Report Format chooses one.
const std::initializer_list<int> kColumnReports = {
    PermKinship,       PermList,        PermArchiveIndex,     PermKinshipOnly,  PermDataErrors,
    PermMedical,       PermAddress,     PermBirthday,         PermMarriage,     PermParent,
    PermLdsIndividual, PermLdsMarriage, PermDocumentedEvents, PermBibliography, PermAlternateFacts};

}  // namespace

// Reports, labels, the scrapbook, maps and books enter the dialogs that only they have.
void ViewFmt_EnterDialogs() {
    View_SetDialog(CommandTitle, {}, ViewFmt_RunTitleFootnote);

    View_SetDialog(CommandGenerations,
                   {PermAncestorTree, PermDescendantTree, PermOutline, PermRegister, PermNgs, PermAhnentafel,
                    PermFanAncestor, PermFanDescendant},
                   ViewFmt_RunGenerations);
    // These four share a form with one field for each direction, and it collapses the parts that a
    // view has no use for.
    View_SetDialog(CommandGenerations, {PermAllInOneTree, PermVerticalTree, PermFanBoth, PermHourglass},
                   ViewFmt_RunTwoWayGenerations);

    View_SetDialog(CommandFormat, {PermAncestorTree}, AncFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermDescendantTree}, DscFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermVerticalTree, PermHourglass}, HrgFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermFanAncestor, PermFanDescendant}, FanFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermFanBoth}, FanHrgFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermOutline}, OdtFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermTimeline}, TlFmtDlg_Run);
    View_SetDialog(CommandFormat, {PermFamilyGroupSheet}, FgsFmtDlg_Run);
    // The same list serves Box Styles below, so a report added to it gets both dialogs.
    View_SetDialog(CommandFormat, kColumnReports, RptFmtDlg_Run);

    // AncOptDlg_Run gives the fan's template to whatever isn't the ancestor tree, and
    // DscOptDlg_Run does likewise. A third view in either group would need a case there.
    View_SetDialog(CommandOptions, {PermAncestorTree, PermFanAncestor}, AncOptDlg_Run);
    View_SetDialog(CommandOptions, {PermDescendantTree, PermFanDescendant}, DscOptDlg_Run);
    View_SetDialog(CommandOptions, {PermVerticalTree, PermFanBoth, PermHourglass}, HrgOptDlg_Run);
    View_SetDialog(CommandOptions, {PermOutline}, OdtOptDlg_Run);
    View_SetDialog(CommandOptions, {PermAllInOneTree}, AioOptDlg_Run);

    View_SetDialog(CommandBoxStyles,
                   {PermAncestorTree, PermDescendantTree, PermAllInOneTree, PermVerticalTree, PermFanAncestor,
                    PermFanDescendant, PermFanBoth, PermHourglass, PermTimeline},
                   TreeStylesDlg_Run);
    View_SetDialog(CommandBoxStyles, kColumnReports, BoxStyleDlg_Run);
    View_SetDialog(CommandBoxStyles,
                   {PermCalendar, PermOutline, PermLabels, PermScrapbook, PermResearchJournal},
                   BoxStyleDlg_Run);

    View_SetDialog(CommandBackgroundPicture, {}, BkgPicDlg_Run);
    View_SetDialog(CommandPictureProperties, {PermAncestorTree, PermDescendantTree}, PicPropDlg_Run);
}
