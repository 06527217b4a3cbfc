// The text of a paragraph as translators see it: in the order in which it is read, with the runs that look different.
//
//   Please read the <1>terms of use</1> first.
#pragma once

#include "editor/reflow/WordDivider.h"

namespace qox::PDF::Editor {

struct TextRun {
  uint32_t style;  // 0: as most of the paragraph
  std::u32string text;
};

class StyledParagraph {
public:
  // Tells apart what the codes of a page look like.
  class Looks {
  public:
    explicit Looks(const Page& page);
    const std::string& Get(int32_t position) const;

  private:
    std::vector<std::pair<int32_t, std::string>> m_looks;
  };

  StyledParagraph(Story& story, size_t paragraph, const Looks& looks, WordDivider& divider);

  const std::vector<TextRun>& GetRuns() const noexcept { return m_runs; }
  std::u32string GetText() const;
  // Each run looks as the one with its number did, and has its links. The lines are still to be set. False: a letter is
  // in no font, and nothing has changed.
  bool Set(const std::vector<TextRun>& runs, FontChoice& fonts);

private:
  void Add(const Letter& letter, const std::string& look);

  Story& m_story;
  const size_t m_number;
  std::vector<TextRun> m_runs;
  std::vector<Letter> m_models;  // by styles
  std::vector<std::string> m_known;
  std::vector<Letter> m_tabs;  // in the order of the text
};

}  // namespace qox::PDF::Editor
