// Brings what covers the letters of a story to where these stand now.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// Over letters from the first one to the last one, which stand on the line
Cover::Area MakeArea(const TextLine& line, const Letter& first, const Letter& last, const Quad& quad);

void LeaveAnnot(Story& story, const SDF::Obj& annot);  // where it is, wherever its letters go

PageItem& CopyPath(PageItems& items, const PageItem& path);  // right behind it
void PlaceCoverLines(Story& story, PageItems& items);        // maybe again, until the items are written
// Of the annotations that change, what they are now. They go with the items that show their letters, too. The second
// call changes them.
struct CoverChange {
  const Cover* cover;
  std::vector<Quad> areas;  // empty: all letters have gone
};
std::vector<CoverChange> FindAnnotChanges(const Story& story, const PageItems* items);
void ChangeAnnots(const Page& page, const std::vector<CoverChange>& changes);

}  // namespace qox::PDF::Editor
