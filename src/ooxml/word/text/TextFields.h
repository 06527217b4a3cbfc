// Fields in the text of a paragraph: their marks, their instructions, and what they show.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

class TextFields {
public:
  // `paper` is the colour below the text.
  TextFields(WordBuild& build, const Story& story, uint32_t paper, Layout::Paragraph& into)
      : m_build(build), m_story(story), m_paper(paper), m_into(into) {}

  // True for what isn't shown here: fields' marks, their instructions, and results that give way to something else. The
  // innermost field takes the text down, for those around it.
  bool Take(const XML::Node& child, const RunProperties& run, std::optional<OpenField>& ended);
  // Finds out what the innermost one shows.
  void EndInstruction(const RunProperties& run);
  // That of the innermost field with one comes first.
  const std::string& GetLink(const std::string& outer_link) const;

private:
  std::optional<OpenField> HandleField(const XML::Node& mark, const RunProperties& run);

  WordBuild& m_build;
  const Story& m_story;
  const uint32_t m_paper;
  Layout::Paragraph& m_into;
};

bool IsInstruction(const XML::Node& node);

}  // namespace qox::OOXML
