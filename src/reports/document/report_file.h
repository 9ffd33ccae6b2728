#pragma once
// A report leaves the program as a file. A failure is shown, and leaves nothing half written behind.

#include "richtext/rtf/rtf_writer.h"
#include "viewkit/view/view_state.h"

// Asks for a name and a type, RTF or plain text. `title` is a text.
void RptView_SaveDialog(Window owner, const RichTextDoc& doc, const RtfPaper& paper, int title);
// As RTF, to the user's home page.
bool RptView_Upload(ViewState& view, const RichTextDoc& doc, const RtfPaper& paper, int kind);
