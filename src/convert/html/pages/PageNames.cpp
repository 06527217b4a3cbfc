/*
 * Builds file names from page numbers, padded with zeros to a width that the page count sets once.
 */
#include "convert/html/pages/PageNames.h"

namespace qox::HTML {
namespace {

std::string Pad(size_t number, size_t digits) {
  std::string text = std::to_string(number);
  if (text.size() < digits) text.insert(0, digits - text.size(), '0');
  return text;
}

}  // namespace

// 1001 pages need 3 + 1 = 4 digits, 10000 pages 3 + 2 = 5.
PageNames::PageNames(uint32_t page_count)
    : m_page_count(page_count), m_digits(page_count > 1000 ? 3 + std::to_string(page_count / 1000).size() : 3) {}

std::string PageNames::GetName(uint32_t number) const { return number == 1 ? "cover" : "page" + Pad(number, m_digits); }

std::string PageNames::GetPicture(uint32_t number, size_t index) const {
  return Pad(number, m_digits) + '_' + Pad(index, 2);
}

}  // namespace qox::HTML
