// Describes objects to callers, who name them by the identifiers that they get here.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

void EditPage(CommandRun& run);

void AddObjects(CommandRun& run, const Selection& objects);  // with what they hold, as a "Page"
// Whether callers hear of it. Text isn't told letter by letter.
bool IsTold(const PageItem& item);
// Whether callers see a page as it is viewed: the command says it, or the last "Edit Page" did.
bool IsSeenTurned(CommandRun& run);
// From the page to how callers see it
Matrix2D GetView(CommandRun& run, uint32_t page);
Rect Map(const Matrix2D& matrix, const Rect& box);

}  // namespace qox::PDF::Editor
