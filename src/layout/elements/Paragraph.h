// Paragraphs of flow documents and the text in them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

struct TextRun {
  std::string text;  // UTF-8
  std::shared_ptr<const ResolvedFormat> format;
};

struct Paragraph {
  std::shared_ptr<const ResolvedParagraph> format;
  std::vector<TextRun> runs;
};

}  // namespace qox::Layout
