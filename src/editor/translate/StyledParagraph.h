// The text of a paragraph as translators see it: in the order in which it is read, with the runs that look different.
//
//   Please read the <1>terms of use</1> first.
#pragma once

#include "editor/formats/MarkedText.h"
#include "editor/reflow/WordDivider.h"
#include "editor/translate/TextLooks.h"

namespace qox::PDF::Editor {

std::u32string TakeLigaturesApart(const std::u32string& text);

struct TextRun {
  uint32_t style;  // 0: as most of the paragraph
  std::u32string text;
};

class StyledParagraph {
public:
  StyledParagraph(Story& story, size_t paragraph, const TextLooks& looks, WordDivider& divider);

  const std::vector<TextRun>& GetRuns() const noexcept { return m_runs; }
  std::u32string GetText() const;
  size_t CountStyles() const noexcept { return m_models.size(); }
  const Letter& GetModel(uint32_t style) const { return m_models[style]; }  // the first letter that has it

  // Each run looks as the style with its number, and as its marks say, and has the links of that style. The lines are
  // still to be set. False: nothing has changed, as a letter is in no font, or the old text can't be edited.
  bool Set(const std::vector<MarkedRun>& runs, FontChoice& fonts);
  std::string missing_font{};                                                     // for letters that no other one has
  const std::vector<SDF::Obj*>& GetNewLinks() const noexcept { return m_links; }  // that the page is still to get

private:
  using Words = std::vector<std::vector<Letter>>;

  void Add(const Letter& letter, uint32_t style);
  std::vector<uint32_t> FindLostCovers(const std::vector<MarkedRun>& runs) const;
  void AddLink(size_t first_added, size_t end_added, const std::string& address);
  std::vector<Letter> MakeText(const std::u32string& text, const MarkedStyle& style,
                               const std::vector<uint32_t>& covers, FontChoice& fonts, size_t& count_nameless);
  std::vector<Letter> MakeWord(const std::u32string& drawn, const MarkedStyle& style,
                               const std::vector<uint32_t>& covers, FontChoice& fonts);
  void WriteBesideOthers(std::vector<Letter>& word);
  void Put(Words words, std::map<size_t, Letter> tabs);

  Story& m_story;
  const TextLooks& m_looks;
  const size_t m_number;
  std::vector<TextRun> m_runs;
  std::vector<Letter> m_models;    // by styles
  std::vector<Letter> m_tabs;      // in the order of the text
  std::vector<Letter> m_nameless;  // the same: see NamelessGlyphs.h
  std::vector<SDF::Obj*> m_links;
};

}  // namespace qox::PDF::Editor
