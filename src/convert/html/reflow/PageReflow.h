// The text of a page as one HTML document for small screens, whose highlights can be read and changed.
//
//   PageReflow reflow(page, "");
//   reflow.options.shows_images = true;  // before the page is read, by any of the functions
//   show(reflow.GetHtml());
#pragma once

#include <optional>

#include "base/core/RefCounted.h"
#include "convert/html/reflow/ReflowMarks.h"
#include "convert/html/reflow/ReflowOptions.h"
#include "sdf/doc/Document.h"

namespace qox::HTML {

class PageReflow final : public RefCountedObject {
public:
  // The zones are those that a recognizer found, as JSON (see Zone.h); empty: none.
  PageReflow(const PDF::Page& page, std::string zones);
  const char* GetTypeName() const noexcept override { return "Reflow"; }

  ReflowOptions options;

  // A page without text has a message instead, and so has one that can't be read.
  const std::string& GetHtml();
  // See ReflowMarks.
  std::string GetMarks(StringRef number);
  std::string SetMark(StringRef json);

private:
  void Read();
  std::string Write();

  PDF::Page m_page;
  RefPtr<SDF::Document> m_doc;  // stays open
  std::string m_zones;
  bool m_is_read = false;
  std::string m_html;
  std::optional<ReflowMarks> m_marks;
  std::vector<Quad> m_letters;
};

}  // namespace qox::HTML
