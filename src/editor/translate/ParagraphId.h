// What paragraphs are called outside: no number appears twice in a document. "300012" is the 12th one of page 3, and so
// is "p3-300012".
#pragma once

#include <optional>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

constexpr uint32_t kMostParagraphs = 100'000;  // on a page
constexpr uint32_t GetParagraphId(uint32_t page, size_t paragraph) {
  return page * kMostParagraphs + static_cast<uint32_t>(paragraph) + 1;
}

struct ParagraphPlace {
  uint32_t page;       // 0: any
  uint32_t paragraph;  // on the page, from 1
};
std::optional<ParagraphPlace> ReadParagraphId(StringRef id);

}  // namespace qox::PDF::Editor
