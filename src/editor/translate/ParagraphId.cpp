/*
 * Takes an outside number apart: 300012 / 100000 is page 3 and 300012 % 100000 is paragraph 12,
 * but a page given before a hyphen replaces that quotient.
 */
#include "editor/translate/ParagraphId.h"

namespace qox::PDF::Editor {

std::optional<ParagraphPlace> ReadParagraphId(StringRef id) {
  std::optional<uint32_t> page;
  id.ConsumePrefix("p");
  if (id.Contains('-')) {
    uint32_t number = 0;
    if (!id.TakeUntilChar('-').ParseUInt32(&number)) return {};
    page = number;
    id.ConsumePrefix("-");
  }
  uint32_t number = 0;
  if (!id.ParseUInt32(&number)) return {};
  return ParagraphPlace{page.value_or(number / kMostParagraphs), number % kMostParagraphs};
}

}  // namespace qox::PDF::Editor
