// The pictures of converted pages. Each is written once, behind the first page that shows it, so that only their names
// stay in memory.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "convert/pages/PartWriter.h"
#include "pdf/content/Element.h"
#include "sdf/doc/Document.h"
#include "tools/optimize/ImageOptimizer.h"

namespace qox::PDF {

class PagePictures {
public:
  // The prefix is that of the parts: a number follows. With rules, images that have more pixels than their places need
  // are written with fewer.
  explicit PagePictures(std::string prefix, std::optional<ImageRules> rules = {})
      : m_prefix(std::move(prefix)), m_rules(rules) {}

  struct Picture {
    std::string part;      // empty: there is nothing to see
    double width, height;  // in units of its own
  };
  // `original` is the image's object in the document that is converted, and `size` that of its place: the mean of both
  // sides, in points.
  const Picture& Use(const Element& image, const SDF::Obj* original, double size = 0);
  const Picture& Use(const std::string& png, double width, double height);

  // What was used since the last time
  void WriteNew(PartWriter& parts);
  void ForgetNew();

private:
  struct New {
    std::string key;
    SDF::Obj* image;  // null when the file is there
    std::string file, color;
    RefPtr<SDF::Document> home{};  // of a copy with fewer pixels
  };
  const Picture& Add(New picture, const char* ending, double width, double height);
  bool Shrink(New& picture, double size) const;  // false when it stays as it is
  const Picture& UseInline(const Element& image, const std::string& color);
  static void Export(const New& picture, Filters::FilterWriter& out, bool as_jpeg);

  std::string m_prefix;
  std::optional<ImageRules> m_rules;
  std::map<std::string, Picture> m_pictures;
  std::vector<New> m_new;
  int m_count = 0;
};

}  // namespace qox::PDF
