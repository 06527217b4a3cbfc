// The names of the files that a document's pages become.
#pragma once

#include <cstdint>
#include <string>

namespace qox::HTML {

class PageNames {
public:
  explicit PageNames(uint32_t page_count);

  std::string GetName(uint32_t number) const;  // "cover", then "page002": longer when there are over 1000 pages
  std::string GetFile(uint32_t number) const { return GetName(number) + ".xhtml"; }
  std::string GetPicture(uint32_t number, size_t index) const;  // of its ground, as "007_03"
  uint32_t GetPageCount() const noexcept { return m_page_count; }

private:
  uint32_t m_page_count;
  size_t m_digits;
};

}  // namespace qox::HTML
