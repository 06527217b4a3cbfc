// Small pictures of a page from which some text is left out.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"

namespace qox::PDF {

class RenderPage;

class PagePicture {
public:
  struct Choice {
    const std::set<std::string>& left_out;  // by their keys
    bool shows_invisible = false;           // text that is there to be found, not seen, is painted
  };
  // The layers may be null.
  PagePicture(const Page& page, OCG::Context* layers, RenderPage& renderer, const Choice& choice);

  // Whole pixels; what lies beyond the picture has none.
  struct Box {
    int x1, y1, x2, y2;
  };
  Box ToPixels(const Rect& on_page) const;
  bool IsSame(const PagePicture& other, const Box& box) const;
  bool LacksText(const std::string& key) const { return m_missing.contains(key); }  // it would have been drawn
  int GetWidth() const noexcept { return m_width; }
  int GetHeight() const noexcept { return m_height; }

private:
  Matrix2D m_to_pixels;
  int m_width, m_height;
  size_t m_stride;  // bytes from one row to the next
  std::vector<uint8_t> m_pixels;
  std::set<std::string> m_missing;
};

}  // namespace qox::PDF
