#pragma once
// The title of a chart or report inside its page border, and its footnote.

#include <string>

#include "boxes/box_border.h"
#include "viewkit/drawing/box_frame.h"

// ---- the words ----

// The user's own title while the view shows whom it was written for, else the automatic one. The pages of a
// tree add "(2 of 5)".
std::u16string Box_GetTitleText(const ViewState& view);
std::u16string Box_GetWholeTitle(const ViewState& view);  // without the number of a page
bool Box_IsAboutNobody(const ViewState& view);            // then its own title holds whoever is current
std::u16string Box_GetAutoTitle(const ViewState& view);
std::u16string Box_GetCoupleTitle(const ViewState& view);
std::u16string Box_GetWindowTitleText(const ViewState& view);  // for the status bar
int Box_AutoTitleStringId(const FamilyFile& file, RecordNo style, int view_type, int style_index);

// ---- title and border ----

inline constexpr int TitleMargin = 600;  // between border or title and the content

// What title and border leave of a rectangle: `content`.
PlacedFrame Box_MeasurePageTitle(const ViewState& view, const Rect& outer);
// Title and border round content of that size, from (0, 0): `content` is where it goes, `outer` the whole. In
// a paged view a long title doesn't widen them.
PlacedFrame Box_MeasurePageTitle(const ViewState& view, Size content);
// Background, border and title, round the view's content or the page being drawn. Call it first.
void Box_PaintPageTitle(const ViewState& view, const RenderContext& context, bool with_title = true);
// Border and title alone, in a rectangle of the caller's.
PlacedFrame Box_DrawPageTitle(const ViewState& view, const RenderContext& context, const Rect& outer,
                              bool with_title = true);
// The title as one centred line at the top of page 1, for a book's index and contents. Answers its size.
Size Box_DrawIndexTitle(const ViewState& view, const RenderContext& context, bool draw);

// ---- footnote ----

inline constexpr int FootnoteGap = 480;  // between it and the content

BoxShape Box_InitFootnoteShape(const ViewState& view);
// None without a footnote. Lines wrap only where they are wider than `width`, when that isn't 0.
std::optional<Size> Box_MeasureFootnote(const ViewState& view, const RenderContext& context, int width = 0);
void Box_DrawFootnote(const ViewState& view, const RenderContext& context, const Rect& place);
