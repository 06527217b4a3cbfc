// Paragraphs of flow documents and the text in them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

struct ResolvedParagraph {
  double line_height = 1;  // times that of the font
  Unit tab_width = 1440;
  uint32_t spaces_per_tab = 0;  // 0: the tab width holds
  ResolvedFormat text;          // of runs without a format of their own
};

struct TextRun {
  std::string text;  // UTF-8
  std::shared_ptr<const ResolvedFormat> format;
};

struct Paragraph {
  std::shared_ptr<const ResolvedParagraph> format;
  std::vector<TextRun> runs;
};

}  // namespace qox::Layout
