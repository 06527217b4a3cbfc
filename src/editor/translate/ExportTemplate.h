// What stands around the text of a document that is given to translators: a preference file says it. Its texts have
// macros, which TemplateMacros.h lists.
//
//   [PARA MARKUP]
//   Start =<p id='[FID]'>;
//   End =</p>;
//   [-- END --]
#pragma once

#include <array>
#include <string>

#include "editor/formats/CharacterMap.h"

namespace qox::PDF::Editor {

enum class Markup : uint8_t {
  document,
  story,
  paragraph,
  list,
  list_item,
  // Around text, in the order in which they begin
  font,
  bold,
  italic,
  size,
  link,
  colour,
  colour_number,
  rise,
  width,
  style,
  underline,
  strike,
  // By the macros that list them
  style_definition,
  frame_definition,
  segment,
  count
};

class ExportTemplate {
public:
  explicit ExportTemplate(const Preferences& preferences);
  static ExportTemplate ForXliff(bool is_version2);

  struct Texts {
    std::string begin{}, end{};
    bool is_there = false;
  };
  const Texts& Get(Markup markup) const noexcept { return m_texts[static_cast<size_t>(markup)]; }
  bool HasFontTable() const noexcept { return m_has_font_table; }  // behind the document
  std::string Escape(StringRef text) { return m_characters.Map(text); }

private:
  std::array<Texts, static_cast<size_t>(Markup::count)> m_texts;
  bool m_has_font_table = false;
  CharacterMap m_characters;
};

}  // namespace qox::PDF::Editor
