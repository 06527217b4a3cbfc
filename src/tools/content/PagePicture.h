// Small pictures of a page from which some text is left out.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"
#include "render/pixel/PixelTarget.h"

namespace qox::PDF {

class RenderPage;

// The pixels of a whole page, still empty, and what it takes to draw into them
struct PageCanvas {
  PageCanvas(const Page& page, double resolution, double most_pixels, bool has_inks = false);
  PageCanvas(const PageCanvas&) = delete;

  Matrix2D to_pixels;
  Rect box;  // what shows of the page
  PixelTarget target;
  std::vector<uint8_t> pixels;
};

class PagePicture {
public:
  struct Choice {
    const std::set<std::string>& left_out;  // by their keys
    bool shows_invisible = false;           // text that is there to be found, not seen, is painted
    bool is_on_top = false;                 // what is left out is drawn at last, above all else
    bool is_clipped = true;                 // and then only where the page shows it
    double resolution = 100;
    double most_pixels = 1 << 24;  // then the resolution is lower
    bool overprints = false;       // inks that say so leave those below them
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
  size_t CountDifferences(const PagePicture& other, const Box& box) const;          // pixels that look different
  const uint8_t* GetRow(int y) const noexcept { return &m_pixels[static_cast<size_t>(y) * m_stride]; }  // RGB
  const Matrix2D& GetMatrix() const noexcept { return m_to_pixels; }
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
