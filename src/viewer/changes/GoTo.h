// Where links, bookmarks and actions lead: a place in the document becomes what a window shows.
#pragma once

#include "pdf/doc/Destination.h"
#include "viewer/layout/Viewport.h"

namespace qox::View {

// False when the place is on no page. The caller has the document's lock.
bool GoTo(Viewport& view, const PDF::Destination& place);

// A part of a page, in its own space, fills the window.
void FillWith(Viewport& view, uint32_t page, const Rect& part);
// It comes into the middle, and the zoom stays.
void ShowInMiddle(Viewport& view, uint32_t page, const Rect& part);
// The same, but for a part that is larger than the window: then the zoom becomes less.
void ShowWhole(Viewport& view, uint32_t page, const Rect& part);

}  // namespace qox::View
