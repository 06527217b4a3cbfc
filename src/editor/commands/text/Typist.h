// Writes new text into a story, from a place on. Its lines are still to be set.
#pragma once

#include <pugixml.hpp>
#include <span>

#include "editor/fonts/FontChoice.h"
#include "editor/story/edit/LetterEdits.h"

namespace qox::PDF::Editor {

// What new text looks like. What is missing is as in the text around it.
struct TypedStyle {
  FontWish font{};
  Font exact_font{};          // that the text has already
  double size = 0;            // in points
  double width = 0;           // of its letters, as a share
  std::optional<int> rise{};  // above the line (1), on it (0), or below it (-1)
  std::optional<Paint> fill{}, stroke{};
  std::optional<double> line_width{};  // of its outlines
  bool is_underlined = false, is_struck = false;
};

struct TypedRun {
  std::u32string text;  // a paragraph ends at U'\n'
  TypedStyle style{};
};

std::vector<TypedRun> ReadTypedText(pugi::xml_node node);  // with marks, such as "<b>"

class Typist {
public:
  // In front of a letter of the line. The text looks like the model.
  Typist(Story& story, FontChoice& fonts, uint32_t line, size_t letter, const Letter& model, bool is_in_front);

  // Makes room for the paragraphs of all the runs, which come next: many breaks are quicker so.
  void Prepare(std::span<const TypedRun> runs);
  void Type(const TypedRun& run);

  size_t CountTyped() const noexcept { return m_count; }
  bool HasMissing() const noexcept { return m_has_missing; }  // letters that no font has: they are left out

private:
  void TypeText(const std::u32string& text);
  bool TryText(const std::u32string& text);  // false: no font has all of it
  void TypeTab();
  void TypeBreak();
  void Put(const std::u32string& drawn, const LetterFont& font);
  void SetModel(const TypedStyle& style);
  TextLine& GetLine() { return m_story.lines[m_line]; }

  Story& m_story;
  FontChoice& m_fonts;
  uint32_t m_line;
  size_t m_letter;
  const Letter m_around;  // the model of all text
  const bool m_is_in_front;
  const uint32_t m_covers;
  Letter m_model;  // of the run
  Font m_font;
  FontWish m_wish;
  uint32_t m_prepared = 0;  // breaks that are there already
  size_t m_count = 0;
  bool m_has_missing = false;
};

// The smaller letters of raised and lowered text, and how far it is off, as shares of the size around it
constexpr double kRaisedSize = 0.625, kRise = 0.3125;
void SetRise(Dress& dress, int rise, double size);

}  // namespace qox::PDF::Editor
