// The document that tells reading systems what a book is and which files it has.
#pragma once

#include <string>
#include <vector>

#include "pdf/doc/PDFDoc.h"

namespace qox::HTML {

struct BookFile {
  std::string id, path;
  const char* properties = nullptr;  // "nav" and the like
  bool is_page = false;
};

// `title` stands for one that the document doesn't have.
std::string MakeBookPackage(const PDF::PDFDoc& doc, const std::string& title, const std::vector<BookFile>& files);

}  // namespace qox::HTML
