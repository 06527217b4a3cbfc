// Adds text to a paragraph, in the formats of Word's runs.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

class TextWriter {
public:
  // `paper` is the colour below the text.
  TextWriter(WordBuild& build, uint32_t paper, Layout::Paragraph& into)
      : m_build(build), m_paper(paper), m_into(into) {}

  // A link may be empty: see Layout::LinkTarget.
  void AddText(StringRef text, const RunProperties& run, const std::string& link);
  void AddContent(FieldContent content, RunProperties run, const std::string& link);
  void AddMarginTab(const XML::Node& tab, const RunProperties& run, const std::string& link);  // w:ptab
  void SeparateText() { m_ends_line = true; }  // what follows, if anything, begins a line

  bool IsSeen(const RunProperties& run) const;
  std::shared_ptr<Layout::Style> GetStyle(const RunProperties& run) const;  // of numbers

private:
  Layout::ResolvedFormat GetFormat(const RunProperties& run, FontSlot slot, const std::string& link) const;
  void AddPiece(StringRef text, const RunProperties& run, FontSlot slot, const std::string& link);
  void HideRest();

  WordBuild& m_build;
  const uint32_t m_paper;
  Layout::Paragraph& m_into;
  bool m_has_margin_tabs = false;
  bool m_ends_line = false;
};

}  // namespace qox::OOXML
