// What a Word document says of all its content: settings, theme, styles, sections. It is read once and stays as it is.
#pragma once

#include <vector>

#include "base/sys/RunInfo.h"
#include "ooxml/office/OfficeFile.h"
#include "ooxml/office/OfficeOptions.h"
#include "ooxml/word/format/StyleSheet.h"

namespace qox::OOXML {

struct WordSettings {
  explicit WordSettings(const XML::Node* settings);

  XML::Emu tab_width = 457200;
  XML::Emu hyphen_zone = 228600;  // where words are divided, see ResolvedParagraph
  int32_t mode = 12;              // the edition of Word whose rules hold: 15 is that of 2013
  bool has_even_headers = false;
  bool mirrors_margins = false;
  bool divides_words = false;
  bool sums_spacing = false;  // between two paragraphs, and none is automatic; else the larger one counts
  bool gutter_at_top = false;
  bool stretches_ended_lines = true;
  bool ends_on_next_page = false;  // a paragraph whose last character is a page break
  char list_separator = ',';       // in instructions of fields, besides the comma
  bool has_decimal_comma = false;
  bool shows_background = false;
  bool has_grid_in_tables = false;  // for lines
  // Where paragraphs repeat what Word takes for granted; else the table's style counts.
  bool has_own_text_in_tables = false;
  bool has_font_features = false;                             // ligatures and the like, which older editions lack
  bool keeps_space_in_cells = false;                          // also between neighbours of one style that want none
  bool lifts_text_beside_floats = false;                      // to the top of its cell
  bool underlines_blanks = false;                             // at the ends of lines
  bool fits_blanks = false;                                   // to the East Asian letters beside them
  bool squeezes_signs = false;                                // of East Asian text
  bool has_standard_style = false;                            // Word's own one, whatever the document says of it
  const XML::Node *footnotes = nullptr, *endnotes = nullptr;  // how they are numbered

private:
  void ReadNamed(const XML::Node& setting);
};

class WordDocument {
public:
  // Raises an error when the main part can't be read. Any other part that can't be read counts as absent, with a
  // warning.
  WordDocument(OfficeFile office_file, const OfficeOptions& office_options, RunInfo& info);

  const XML::Node& GetBody() const { return *m_body; }
  // The root of a part that the main one points to; null when there is none, or none that can be read.
  const XML::Node* FindRoot(StringRef relationship_type, RunInfo& info) const;

  OfficeFile file;
  const OfficeOptions options;

private:
  const XML::Node* m_body;
  const XML::Node* m_settings_root;

public:
  const WordSettings settings;
  const FlowTheme theme;
  const FormatContext context;
  const StyleSheet styles;
  const XML::Node* const numbering;              // null: there are no lists
  const std::vector<const XML::Node*> sections;  // each w:sectPr, in order
};

}  // namespace qox::OOXML
