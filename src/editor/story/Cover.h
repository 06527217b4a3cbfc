// What lies over letters and goes where they go: links, marks of annotations, and lines that underline text or strike
// it out. Who covers all letters that an edit replaces covers the new ones, too; without letters, it goes.
#pragma once

#include <vector>

#include "editor/page/edit/ItemEdits.h"

namespace qox::PDF::Editor {

struct Cover {
  // Over letters of one line, before all edits
  struct Area {
    Quad quad;                            // on the page; the first two corners are where the text stands
    int32_t first, last;                  // positions
    double size;                          // of the text
    double before, behind, below, above;  // how far it reaches from its letters, and from their baseline
  };

  // One annotation with an area for each line, or several with one area each. None: it is a line
  std::vector<SDF::Obj*> annots{};
  bool has_many_areas = false;     // the annotation
  std::vector<PageItem*> paths{};  // that draw the line, one for each line of text
  std::vector<Area> areas{};
  std::vector<Quad> fixed{};  // further areas of the annotation, which lie over no words and stay
};

}  // namespace qox::PDF::Editor
