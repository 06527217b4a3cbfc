// Reads the text of a page so that it can be edited.
#pragma once

#include "editor/session/EditSession.h"
#include "text/page/PageText.h"

namespace qox::PDF::Editor {

// Text without ink isn't there: pages that were scanned have some, whose picture would still show the old words.
std::shared_ptr<const Text::PageText> ReadShownText(const Page& page);
std::shared_ptr<const Text::PageText> ReadAllText(const Page& page);  // that one, too

// The session keeps it from the first time on, with all that was edited. The text is that of the page.
Story& GetStory(EditSession& session, uint32_t page, const Text::PageText& text);
Story& GetStory(EditSession& session, uint32_t page);  // reads the text when it has to

}  // namespace qox::PDF::Editor
