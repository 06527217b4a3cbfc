// HTML through a MarkupWriter: the elements of simple texts, with lists and tables.
#pragma once

#include "layout/template/markup/CSSToLayout.h"
#include "layout/template/markup/HTMLTokenizer.h"
#include "layout/template/markup/MarkupWriter.h"

namespace qox::Layout {

class HTMLToLayout {
public:
  // `web_paragraph` is the style of "p"; null: that of all paragraphs. Without `info` there are no warnings.
  HTMLToLayout(MarkupWriter& writer, const FlowDocument& document, std::shared_ptr<Style> web_paragraph, RunInfo* info)
      : m_writer(writer), m_document(document), m_web_paragraph(std::move(web_paragraph)), m_info(info) {}

  void Read(StringRef html);  // may be a piece, whose elements end in a later one
  void CheckEnd() const;      // raises an error when an element is open

private:
  struct OpenElement {
    HTMLTag tag;
    std::shared_ptr<Style> outer_format;
    bool is_own_list = false;  // an item that stands in no list
  };

  void StartElement(const HTMLElement& element);
  void EndElement(HTMLTag tag);
  void StartBlock(const HTMLElement& element, CSSTargets& targets);
  void StartList(const HTMLElement& element, CSSTargets& targets);
  void StartCell(const HTMLElement& element, CSSTargets& targets);
  void ChangeFormat(const HTMLElement& element);

  MarkupWriter& m_writer;
  const FlowDocument& m_document;
  const std::shared_ptr<Style> m_web_paragraph;
  RunInfo* const m_info;
  std::vector<OpenElement> m_open;
};

}  // namespace qox::Layout
