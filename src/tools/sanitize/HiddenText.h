// Text that a page has, but doesn't show: in the colour of what lies behind it, transparent, beyond the edges, or under
// something that was painted over it.
//
// Boxes and colours only tell which text may be hidden: frames and cells of tables lie around text, not over it. So the
// page is drawn with this text and without it. A glyph is hidden when its pixels are the same.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "pdf/doc/Page.h"
#include "tools/content/Originals.h"

namespace qox::PDF {

class RenderPage;

enum HiddenKind : uint8_t {
  e_visible = 0,
  e_hidden = 1,   // by its own colour
  e_covered = 2,  // or beyond the edges
};

// What is hidden of each text, by a key that tells its place, its font and its codes
using HiddenGlyphs = std::map<std::string, std::vector<uint8_t>>;

// For the pages of one document, one after the other
class HiddenText {
public:
  HiddenText();
  HiddenText(const HiddenText&) = delete;
  ~HiddenText();

  HiddenGlyphs Find(const Page& page);
  void Remove(Page page, uint8_t kinds, Originals& originals);

private:
  std::unique_ptr<RenderPage> m_renderer;  // which remembers outlines
};

}  // namespace qox::PDF
