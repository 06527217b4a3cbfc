/*
 * Turns a fault in a template into a thrown TemplateException. With a span, the message first gets
 * an excerpt of the text around it and, on the next line, a caret with tildes below the marked
 * part. Both ways end in the plain FailTemplate, which adds the prefix and throws.
 */
#include "layout/template/TemplateErrors.h"

#include <algorithm>

namespace qox::Layout {
namespace {

constexpr size_t kAround = 27, kMost = 500;  // bytes

bool IsInsideCharacter(char c) { return (static_cast<unsigned char>(c) & 0xC0) == 0x80; }

// A line of the text, and one with a mark below the span.
std::string Show(const TextSpan& span) {
  const std::string_view text = span.text;
  const std::string_view marked = text.substr(span.begin, span.end - span.begin);
  const auto width = static_cast<size_t>(std::ranges::count_if(marked, [](char c) { return !IsInsideCharacter(c); }));
  // In plain ASCII, a span from 100 to 110 shows bytes 73 to 137: 27 on either side. The loops
  // below then move both cuts off the middle of a UTF-8 character.
  size_t begin = span.begin > kAround ? span.begin - kAround : 0;
  size_t end = std::min(begin + std::min(width + 2 * kAround, kMost), text.size());
  while (begin < span.begin && IsInsideCharacter(text[begin])) ++begin;
  while (end > begin && end < text.size() && IsInsideCharacter(text[end])) --end;

  std::string line = begin > 0 ? "..." : "";
  line += text.substr(begin, end - begin);
  // One space for one byte keeps the excerpt on a single line and its columns unchanged.
  std::ranges::replace_if(
      line, [](char c) { return c == '\t' || c == '\n'; }, ' ');
  // The column counts characters, not bytes, and includes the three dots if the start was cut.
  const std::string_view before = std::string_view(line).substr(0, (begin > 0 ? 3 : 0) + span.begin - begin);
  const auto column = static_cast<size_t>(std::ranges::count_if(before, [](char c) { return !IsInsideCharacter(c); }));
  if (text.size() > span.end + kAround) line += "...";
  // The caret marks the first character, so a width of 5 gives 4 tildes. An empty span counts as
  // 1, or the subtraction would wrap around.
  const size_t waves = std::min(std::max(width, size_t{1}) - 1, kMost);
  return "\n\t" + line + "\n\t" + std::string(column, ' ') + '^' + std::string(waves, '~');
}

}  // namespace

void FailTemplate(const std::string& message) {
  throw TemplateException("false", 0, "Template", "qox::Layout::FillTemplate", ("Template error: " + message).c_str(),
                          0);
}

void FailTemplate(const std::string& message, const TextSpan& span) { FailTemplate(message + Show(span)); }

}  // namespace qox::Layout
