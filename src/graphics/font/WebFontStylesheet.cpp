/*
 * Reads a style sheet once, in the constructor, and then answers which of its files suits a
 * description. ReadRanges takes the coverage and the symbol remapping for the whole sheet;
 * ReadRule then consumes the text one @font-face rule at a time. FindFont turns the whole sheet
 * down for missing characters before it scores the rules and returns the URL of the best.
 */
#include "graphics/font/WebFontStylesheet.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace qox::FontSupport {
namespace {

constexpr StringRef kBlanks = "\n \t\r";
constexpr StringRef kQuotes = "\n \t\r\"'";

StringRef Value(StringRef text, StringRef key) { return text.ExtractBetween(key, ";", kQuotes); }

// What follows `mark`; empty when there is nothing.
StringRef Behind(StringRef text, StringRef mark) {
  const uint32_t found = text.Find(mark);
  return found == StringRef::kNotFound ? StringRef() : text.SubView(found + mark.size());
}

// The address of the first source in this format
StringRef FindSource(StringRef block, std::initializer_list<StringRef> formats) {
  // Each source reaches up to the next "url(", so one without a format can't borrow that of its
  // neighbour.
  for (StringRef rest = Behind(block, "url("); !rest.empty();) {
    const uint32_t next = rest.Find("url(");
    const StringRef source = rest.SubView(0, next);
    const StringRef format = source.ExtractBetween("format(", ")", kQuotes);
    if (std::ranges::find(formats, format) != formats.end())
      return StringRef(source.data(), std::min(source.FindChar(')'), source.size())).Trim(kQuotes);
    rest = next == StringRef::kNotFound ? StringRef() : rest.SubView(next + 4);
  }
  return {};
}

// "700" gives 700 and "5000" gives 1000, while "bold", "700px" or an empty text gives 500.
uint32_t ParseWeight(const std::string& text) {
  char* end;
  const unsigned long weight = std::strtoul(text.c_str(), &end, 0);
  return !text.empty() && !*end ? static_cast<uint32_t>(std::min(weight, 1000ul)) : 500;
}

}  // namespace

WebFontStylesheet::WebFontStylesheet(StringRef text) {
  ReadRanges(text);
  while (std::optional<Rule> rule = ReadRule(text)) m_rules.push_back(std::move(*rule));
}

// "symbol-range:" tells which codes of a symbol font the ranges of "unicode-range:" stand for.
void WebFontStylesheet::ReadRanges(StringRef text) {
  const StringRef unicode = Value(text, "unicode-range:"), symbol = Value(text, "symbol-range:");
  m_coverage = CoverageRanges::ParseRangeText(unicode);
  const std::vector<CodeRange> targets = CoverageRanges::ParseRangeItems(unicode);
  const std::vector<CodeRange> codes = CoverageRanges::ParseRangeItems(symbol);
  if (targets.size() != codes.size()) return;
  for (size_t i = 0; i < codes.size(); ++i) {
    // One pair of unequal lengths discards all pairs, those already added too.
    if (codes[i].count != targets[i].count) {
      m_remapped_ranges.clear();
      return;
    }
    // Only the low byte of a symbol code counts: 0xF041 becomes 0x41, and a range holds at most
    // 256 codes.
    m_remapped_ranges.push_back({codes[i].first & 0xFF, std::min(codes[i].count, 0x100u), targets[i].first});
  }
}

std::optional<WebFontStylesheet::Rule> WebFontStylesheet::ReadRule(StringRef& text) {
  text = text.TrimStart(kBlanks);
  if (text.StartsWith("/*")) text = Behind(text, "*/");
  const StringRef body = Behind(Behind(text, "@font-face"), "{");
  const uint32_t end = body.FindChar('}');
  if (end == StringRef::kNotFound) return {};
  const StringRef block = StringRef(body.data(), end).Trim(kBlanks);
  text = body.SubView(end + 1);

  Rule rule;
  // The outer order is the preference: a packed file wins even if a plain one stands before it in
  // the rule, and "woff" comes last.
  for (const auto& formats : std::initializer_list<std::initializer_list<StringRef>>{
           {"brotli truetype"}, {"lzma truetype"}, {"truetype", "opentype", "ttf", "otf"}, {"woff"}}) {
    rule.url = FindSource(block, formats).ToStdString();
    if (!rule.url.empty()) break;
  }
  if (rule.url.empty()) return {};
  rule.family = Value(block, "font-family:").ToStdString();
  rule.style = Value(block, "font-style:").ToStdString();
  rule.weight = ParseWeight(Value(block, "font-weight:").ToStdString());
  return rule;
}

// A matching slant is worth 2, the name up to 0.8 and the weight up to 2. If bold italic (700) is
// wanted and the names are equal, an italic of weight 400 gets 2 + 0.8 + 1.4 = 4.2 and beats an
// upright of weight 700 with 0 + 0.8 + 2 = 2.8.
double WebFontStylesheet::Score(const Rule& rule, const FontFaceInfo& wanted) {
  const StringRef family = rule.family, wanted_family = wanted.family;
  const double distance = family.EditDistance(wanted_family, true);
  int32_t weight = WeightOfCode(wanted.WeightCode());
  // The weights of Franklin Gothic run lighter than their names.
  if (distance != 0 && wanted_family.size() >= 8 && wanted_family.SubView(0, 8).EqualsIgnoreCase("franklin"))
    weight += 200;
  const bool is_italic = rule.style.find("talic") != std::string::npos;
  const double longest = std::max(family.size(), wanted_family.size());
  return 2.0 * (is_italic == wanted.IsItalic()) + 0.8 * (longest - distance) / longest +
         2.0 * (1000 - std::abs(static_cast<int32_t>(rule.weight) - weight)) / 1000;
}

std::string WebFontStylesheet::FindFont(const FontFaceInfo& wanted) const {
  if (IsEmpty() || (!m_coverage.empty() && !m_coverage.Contains(wanted.coverage))) return {};
  const Rule* best = &m_rules.front();
  double best_score = -1e6;
  for (const Rule& rule : m_rules) {
    const double score = Score(rule, wanted);
    // Two empty names make the score 0 / 0, which is not a number. This form of the test skips
    // such a rule, and of equal scores the earlier one stays.
    if (!(score > best_score)) continue;
    best = &rule;
    best_score = score;
  }
  // With e_no_last_resort even the best rule is refused unless its family is the wanted one, apart
  // from blanks, "-" and "_".
  const bool is_wanted = StringRef(best->family).EqualsIgnoring(wanted.family, " -_");
  return is_wanted || !(wanted.request_flags & e_no_last_resort) ? best->url : std::string();
}

}  // namespace qox::FontSupport
