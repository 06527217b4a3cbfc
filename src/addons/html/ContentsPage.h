// A table of contents, which only the older program makes: it lays out the headings of the other pages with a style
// sheet.
#pragma once

#include <string>
#include <vector>

namespace qox::PDF {

class WorkFolder;

struct ContentsPage {
  std::vector<std::string> ListArguments(WorkFolder& folder) const;

  bool has_lines = true, has_links = true;
  double shrink = 0.8;  // from a level to the next
  std::string indent = "1em", caption = "Table of Content";
  std::string style_sheet{};  // the path of one that takes the place of ours
};

}  // namespace qox::PDF
