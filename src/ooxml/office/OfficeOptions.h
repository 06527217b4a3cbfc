// What callers may ask for when an office file becomes PDF. All of it is checked before the file is touched.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/values/Options.h"

namespace qox::OOXML {

struct OfficeOptions {
  OfficeOptions() = default;
  explicit OfficeOptions(OptionsBase& options);  // a value of the wrong type raises an error

  std::string password;
  std::string fonts;   // a Word document whose embedded fonts count for all others
  std::string locale;  // that the reader knows: "de-DE"
  bool shows_hidden_text = false;
  bool shows_changes = true;  // else the text as if all were accepted
  bool shows_comments = false;
  bool shows_hidden_cells = false;
  bool shows_notes = false;       // of speakers, as comments
  bool shows_animations = false;  // a page for each click
  uint32_t most_cells = 0;        // that are converted; 0: any number
  bool cuts_sheets = false;       // to the size of their paper; else a page is as large as its sheet
  bool cuts_high_sheets = true;   // those of more than 144 inches, in any case
  bool has_sheet_margins = true;
  bool has_sheet_headers = true;  // and footers
  bool shows_gridlines = false;   // also where they aren't printed
  double cell_border = 0;         // of all cells, in points; 0: none
  bool updates_contents = false;  // tables of contents
  bool updates_fields = false;    // that show properties of the document
  bool hides_page_count = false;
  int depth = 0;                     // of documents that stand in others
  std::shared_ptr<size_t> repeated;  // bytes of those that stand there again or in inner ones; null: the outermost
  // In inches. What is absent gives way to US Letter with margins of an inch.
  std::optional<double> page_width, page_height, margin_left, margin_top, margin_right, margin_bottom;
};

}  // namespace qox::OOXML
