// Frames as callers see them: items of the page, which hold others that show their text.
#pragma once

#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

// The frames of the page have identifiers from then on.
Story& GetStoryWithIds(EditSession& session, uint32_t page);
const Frame* FindFrame(const Story& story, uint32_t item);  // null when no frame has the identifier
// Those that show text of the frame, and lines under it. One may show text of another frame, too.
std::vector<uint32_t> GetTextItems(const Story& story, const Frame& frame, const PageItems& items);
// Where each frame is, now that items have changed; none for one of which callers see nothing
std::vector<std::optional<Quad>> ListFrameQuads(const Story& story, const PageItems& items);

}  // namespace qox::PDF::Editor
