// Highlight files look like XML, but are none: their values have no quotes.
//
//   <XML>
//   <Body units=characters version=2>
//   <Highlight>
//   <loc pg=0 pos=12 len=5>
//   </Highlight>
//   </Body>
//   </XML>
//
// Pages count from 0 here. What stands behind the end of the list doesn't matter, nor do tags with other names.
#include <charconv>
#include <limits>

#include "base/core/Exception.h"
#include "text/search/Highlights.h"

namespace qox::PDF::Text {
namespace {

// What follows "name=" and perhaps blanks
std::string_view FindValue(std::string_view tag, std::string_view name) {
  const size_t at = tag.find(name);
  if (at == tag.npos) return {};
  const size_t equals = tag.find('=', at + name.size());
  const size_t value = equals == tag.npos ? tag.npos : tag.find_first_not_of(' ', equals + 1);
  return value == tag.npos ? std::string_view() : tag.substr(value);
}

// Digits only. What doesn't fit counts as missing.
std::optional<int32_t> FindNumber(std::string_view tag, std::string_view name) {
  const std::string_view value = FindValue(tag, name);
  int32_t number;
  if (value.empty() || value[0] == '-') return {};
  const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
  return error == std::errc() ? std::optional(number) : std::nullopt;
}

}  // namespace

std::string WriteHighlights(const std::set<Highlight>& entries) {
  std::string text = "<XML>\n<Body units=characters version=2>\n<Highlight>";
  for (const Highlight& entry : entries) {
    if (entry.page < 1) continue;
    text += "\n<loc pg=" + std::to_string(entry.page - 1) + " pos=" + std::to_string(entry.position) +
            " len=" + std::to_string(entry.length) + ">";
  }
  return text + "\n</Highlight>\n</Body>\n</XML>";
}

std::set<Highlight> ReadHighlights(std::string_view text) {
  std::set<Highlight> entries;
  bool is_known = false;
  for (size_t begin = text.find('<'); begin != text.npos; begin = text.find('<', begin + 1)) {
    const std::string_view tag = text.substr(begin + 1, text.find('>', begin) - begin - 1);
    if (tag.starts_with("/H")) break;
    if (tag.starts_with("Body")) {
      const std::string_view units = FindValue(tag, "units");
      QOX_REQUIRE(units.empty() || units[0] == 'c', "units must be 'characters'");
      is_known = true;
    } else if (tag.starts_with("loc")) {
      const std::optional<int32_t> page = FindNumber(tag, "pg");
      if (page && *page < std::numeric_limits<int32_t>::max())
        entries.insert({*page + 1, FindNumber(tag, "pos").value_or(0), FindNumber(tag, "len").value_or(0)});
      is_known = true;
    }
  }
  QOX_REQUIRE(is_known, "The text has no highlights");
  return entries;
}

}  // namespace qox::PDF::Text
