// Puts translations into the places of their sources.
//
//   Translator translator(session, file, {.fitting = fitting});
//   translator.SetPage(1);
//   translator.Finish();
#pragma once

#include <map>
#include <set>

#include "editor/reflow/Reflow.h"
#include "editor/session/EditSession.h"
#include "editor/translate/ExportedTexts.h"
#include "editor/translate/StyledParagraph.h"
#include "editor/translate/TranslationReader.h"

namespace qox::PDF::Editor {

struct TranslationSettings {
  Fitting fitting{};
  bool removes_others = false;  // paragraphs that the file doesn't have, of the pages that it speaks of
  bool resets_spacing = false, resets_width = false;  // of letters, to those of their fonts
  std::string missing_font{};                         // for letters that no other one has
  const Layout::Hyphenator* hyphenator = nullptr;     // of the new language
};

struct TranslationCounts {
  size_t placed = 0, lost = 0;  // translations. Lost: no page has their source
  size_t missing_letters = 0;   // those that stay untranslated, as no font has their letters
  size_t overset = 0;           // pages on which text doesn't fit
};

class Translator {
public:
  Translator(EditSession& session, StringRef file, const TranslationSettings& settings);

  void SetPage(uint32_t page);
  TranslationCounts Finish();  // an error when no page has any of the paragraphs

private:
  class PageText;
  bool Place(PageText& text, const TranslationUnit& unit);  // false: the page hasn't its paragraph

  EditSession& m_session;
  const TranslationSettings m_settings;
  ExportedTexts m_exported;
  FontChoice m_fonts;
  WordDivider m_divider;
  std::map<uint32_t, std::vector<TranslationUnit>> m_units;  // by pages; 0: those that may be on any
  std::set<uint32_t> m_changed;                              // pages
  TranslationCounts m_counts;
};

}  // namespace qox::PDF::Editor
