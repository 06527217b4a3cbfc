// What the program for page objects wants to see of each page: see ObjectSearch.h.
#pragma once

#include <string>
#include <vector>

#include "pdf/doc/Page.h"

namespace qox {
class JSONValue;
}

namespace qox::PDF {

struct PictureSize {
  uint32_t width, height;  // in pixels
};

struct PageNeed {
  std::vector<PictureSize> pictures{};
  bool boxes = false, words = false, quads = false;
};

class PageNeeds {
public:
  PageNeeds(uint32_t first, uint32_t last, bool needs_boxes);

  void Read(const std::string& answer);  // an error for one that lacks something
  void UseSquares(uint32_t side);        // for all pages, as old programs want them

  bool IsOld() const noexcept { return m_is_old; }
  bool KeepsRatio() const noexcept { return m_keeps_ratio; }
  PageNeed Get(const Page& page, uint32_t number) const;

private:
  void ReadPages(const JSONValue& pages);
  PageNeed ReadNeed(const JSONValue& requirements) const;

  uint32_t m_first;
  std::vector<PageNeed> m_pages;
  bool m_needs_boxes, m_is_old = false, m_keeps_ratio = false;
  uint32_t m_side = 0;  // of pages that have no need of their own
};

}  // namespace qox::PDF
