// Addresses of web pages, files and mail that are written in the text of a page.
#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "base/values/Rect.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Text {

struct WebLink {
  Rect area;            // on the page
  std::string address;  // as it is written: "www.example.com", "ann@example.com"
};

// In the order of the text, one a line of each address. Without the rest, once it is cancelled.
std::vector<WebLink> FindWebLinks(const PDFDoc& doc, uint32_t page, const std::atomic<bool>& is_cancelled);

}  // namespace qox::PDF::Text
