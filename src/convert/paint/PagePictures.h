// The pictures of converted pages. Each is written once, behind the first page that shows it, so that only their names
// stay in memory.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "convert/pages/PartWriter.h"
#include "pdf/content/Element.h"

namespace qox::PDF {

class PagePictures {
public:
  explicit PagePictures(std::string prefix) : m_prefix(std::move(prefix)) {}  // of the parts: a number follows

  struct Picture {
    std::string part;      // empty: there is nothing to see
    double width, height;  // in units of its own
  };
  // `original` is the image's object in the document that is converted.
  const Picture& Use(const Element& image, const SDF::Obj* original);
  const Picture& Use(const std::string& png, double width, double height);

  // What was used since the last time
  void WriteNew(PartWriter& parts);
  void ForgetNew();

private:
  struct New {
    std::string key;
    SDF::Obj* image;  // null when the file is there
    std::string file, color;
  };
  const Picture& Add(New picture, const char* ending, double width, double height);
  const Picture& UseInline(const Element& image, const std::string& color);
  static void Export(const New& picture, Filters::FilterWriter& out, bool as_jpeg);

  std::string m_prefix;
  std::map<std::string, Picture> m_pictures;
  std::vector<New> m_new;
  int m_count = 0;
};

}  // namespace qox::PDF
