// Reads the text of one page after the other.
#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"
#include "text/page/LineWalk.h"
#include "text/page/PageText.h"

namespace qox::PDF::Text {

class TextExtractor {
public:
  bool right_to_left = false;  // how the page is read, from the next one on
  std::string zones;           // of the next page, as ReadZones takes them; empty: none were recognized

  // Which layers show, in place of what the document's own configuration says. Null: all of them. It must last.
  void SetLayers(OCG::Context* layers) noexcept;

  // What was read before is gone, but for those who share it. The clip, which may be null, is a part of the page.
  void Begin(const Page& page, const Rect* clip, uint32_t options, const std::atomic<bool>* cancel = nullptr);

  const Page& GetPage() const noexcept { return m_page; }
  const PageText& GetText() const noexcept { return *m_text; }
  std::shared_ptr<const PageText> ShareText() const noexcept { return m_text; }

  // In logical order. Words that a hyphen breaks at the end of a line are put together, if asked.
  UString GetAsText(bool dehyphenate) const;
  UString GetTextUnderAnnot(const SDF::Obj& annot) const;

private:
  UString ToLogicalOrder(std::u16string text) const;
  PageText TakeMemory();

  Page m_page;
  std::shared_ptr<PageText> m_text = std::make_shared<PageText>();
  OCG::Context* m_layers = nullptr;
  bool m_has_own_layers = false;
};

// As XML: the page, its flows, paragraphs and lines.
enum XMLOption : uint32_t { e_words = 1, e_boxes = 2, e_styles = 4, e_ascii = 8 };
UString WriteXML(const TextExtractor& text, uint32_t options);

}  // namespace qox::PDF::Text
