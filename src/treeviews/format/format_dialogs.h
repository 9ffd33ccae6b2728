#pragma once
// The dialogs behind the Contents, Format and Picture menus of charts, and those that reports share with
// them. Each works on the view's style and answers whether it stored something.

#include "viewkit/view/view_state.h"

void ViewFmt_EnterDialogs();  // which view gets which: format_dialogs.cpp

bool ViewFmt_RunTitleFootnote(ViewState& view);
bool ViewFmt_RunGenerations(ViewState& view);
bool ViewFmt_RunTwoWayGenerations(ViewState& view);  // hourglass, vertical and all-in-one tree

// ---- Format ----
bool AncFmtDlg_Run(ViewState& view);
bool DscFmtDlg_Run(ViewState& view);
bool HrgFmtDlg_Run(ViewState& view);  // and the vertical ancestor tree
bool FanFmtDlg_Run(ViewState& view);
bool FanHrgFmtDlg_Run(ViewState& view);
bool OdtFmtDlg_Run(ViewState& view);
bool TlFmtDlg_Run(ViewState& view);
bool FgsFmtDlg_Run(ViewState& view);
bool RptFmtDlg_Run(ViewState& view);  // chooses another kind of report, which the main window then shows

// ---- Options ----
bool AncOptDlg_Run(ViewState& view);
bool DscOptDlg_Run(ViewState& view);
bool HrgOptDlg_Run(ViewState& view);
bool OdtOptDlg_Run(ViewState& view);
bool AioOptDlg_Run(ViewState& view);

// ---- Box, Line & Border Styles ----
bool TreeStylesDlg_Run(ViewState& view);  // boxes by sex, the highlighted relationship
bool BoxStyleDlg_Run(ViewState& view);    // reports, calendar, labels, scrapbook, outline

// ---- pictures ----
bool BkgPicDlg_Run(ViewState& view);
bool PicPropDlg_Run(ViewState& view);  // of the selected picture or caption
