// Writes the text of pages for translators, as a template says it.
//
//   TranslationWriter writer({.doc = doc}, ExportTemplate::ForXliff(false));
//   writer.Begin();
//   writer.AddPage(1, story, divider);
//   writer.End();
//   writer.GetText()
#pragma once

#include <functional>

#include "editor/formats/Macros.h"
#include "editor/translate/ExportTemplate.h"
#include "editor/translate/ParagraphId.h"
#include "editor/translate/StyledParagraph.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor {

struct ExportSettings {
  PDFDoc doc;
  std::string language{"en-us"};
  std::string version{"1.2"};                              // of XLIFF
  bool only_marked = false;                                // frames that the document has marked for export
  uint32_t only_frame = 0;                                 // the one with this number; 0: all
  bool keeps_ligatures = false;                            // else they are letters
  std::function<int(const Paint& paint)> get_swatch = {};  // the number of a colour that the document has
  std::function<int()> get_next_swatch = {};               // that no colour of the document has
  // Hears of all that is written.
  std::function<void(uint32_t page, uint32_t paragraph, const std::u32string& text)> note_text = {};
  uint32_t last_frame = 0;  // frames without a number get the ones behind it
};

class TranslationWriter {
public:
  TranslationWriter(const ExportSettings& settings, ExportTemplate markups);
  TranslationWriter(const TranslationWriter&) = delete;

  void Begin() { m_text += Expand(m_template.Get(Markup::document).begin); }
  void AddPage(uint32_t page, Story& story, WordDivider& divider);
  void End() { m_text += Expand(m_template.Get(Markup::document).end); }
  void AddFontTable();  // if the template wants it: see PlainTranslation.h
  std::string& GetText() noexcept { return m_text; }

private:
  // What macros tell of
  struct Place {
    uint32_t page = 0;
    const Story* story = nullptr;
    const TextLooks* looks = nullptr;
    size_t frame = 0, paragraph = 0;
    const StyledParagraph* text = nullptr;
    uint32_t style = 0;
    std::u32string segment{};
    bool has_letters = false;  // the segment

    const Letter& GetLetter() const { return text->GetModel(style); }
    TextLook GetLook() const { return looks->Get(*story, GetLetter()); }
  };
  using OpenMarkup = std::pair<Markup, std::string>;  // with its value

  void AddMacros();
  void AddPlaceMacros();
  void AddLookMacros();
  std::string Expand(const std::string& text) const { return text.empty() ? text : m_macros.Expand(text); }
  std::string Measure(const std::string& name, const Macros::Arguments& arguments) const;
  std::string DefineStyles();
  std::string DefineFrames();
  std::string WriteSegments();

  void SetList(bool is_open);
  void AddParagraph();
  void AddRun(const TextRun& run, std::vector<OpenMarkup>& open);
  std::vector<OpenMarkup> ListMarkups() const;
  void Close(std::vector<OpenMarkup>& open, size_t count);

  const ExportSettings m_settings;
  ExportTemplate m_template;
  Macros m_macros;
  Place m_at;
  bool m_is_in_list = false;
  std::string m_text;
};

}  // namespace qox::PDF::Editor
