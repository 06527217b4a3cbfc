/*
 * Answers font requests from a JSON catalogue. The constructor reads the fonts, lets children
 * inherit from their parents, and then reads the patterns, whose order is their rank. Match tries
 * the family as asked, then the family with style words taken out of the name, and last, if the
 * request allows it, any pattern. Each attempt ends in TryPatterns, which asks the fonts for a URL
 * in the order of m_formats.
 */
#include "graphics/font/FontMatcher.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::FontSupport {
namespace {

constexpr StringRef kUncompressed[] = {"ttf", "otf", "ttc", "pfb", "pfa"};

void RequireArray(const JSONValue& json, const char* key, const char* condition, const char* name) {
  if (!json.Get(key).GetArray())
    Common::Throw(condition, __LINE__, __FILE__, "qox::FontSupport::FontMatcher::FontMatcher",
                  "Input json missing required array \"%s\"", name);
}

}  // namespace

// The compressed formats stand in front, so a font that has both kinds is served compressed unless
// PreferUncompressedFormats changes the order.
FontMatcher::FontMatcher(const JSONValue& json) : m_formats{"brotli", "lzma", "flate"} {
  m_formats.insert(m_formats.end(), std::begin(kUncompressed), std::end(kUncompressed));
  QOX_REQUIRE_AS("json_src.is_dictionary()", json.GetType() == JSONValue::eDict, "Expecting a json dictionary");
  RequireArray(json, "fontList", "input_dict.HasKey(\"fontList\") && input_dict.Get(\"fontList\").is_array()", "fonts");
  RequireArray(json, "matchPatterns",
               "input_dict.HasKey(\"matchPatterns\") && input_dict.Get(\"matchPatterns\").is_array()", "matchPatterns");

  std::vector<std::string> children;
  const JSONValue fonts = json.Get("fontList");
  for (const JSONValue& item : *fonts.GetArray()) {
    SubstituteFont font(item);
    if (!font.GetParentId().empty()) children.push_back(font.GetId());
    // A later font with the same id replaces the earlier one.
    m_fonts.insert_or_assign(font.GetId(), std::move(font));
  }
  // Inheritance waits until all fonts are in the map, so a child may stand before its parent in
  // the list. An unknown parent makes the catalogue invalid.
  for (const std::string& id : children) {
    SubstituteFont& child = m_fonts.at(id);
    const auto parent = m_fonts.find(child.GetParentId());
    QOX_REQUIRE_AS("parent", parent != m_fonts.end(), "Cannot find parent %s for for font id %s",
                   child.GetParentId().c_str(), id.c_str());
    child.InheritFrom(parent->second);
  }
  const JSONValue patterns = json.Get("matchPatterns");
  for (const JSONValue& item : *patterns.GetArray())
    m_patterns.push_back({PatternMatcher::CreateFromJson(item), item.Get("target").GetString()});
}

std::vector<const SubstituteFont*> FontMatcher::GetFonts() const {
  std::vector<const SubstituteFont*> fonts;
  for (const auto& [id, font] : m_fonts) fonts.push_back(&font);
  return fonts;
}

// The dot is optional: ".ttf" and "ttf" remove the same format. An unknown one changes nothing.
void FontMatcher::RemoveFormat(StringRef format) {
  const auto found = std::ranges::find(m_formats, format.Trim("."));
  if (found != m_formats.end()) m_formats.erase(found);
}

void FontMatcher::PreferUncompressedFormats() {
  // Removing them first keeps each format in the list once, also after repeated calls, and brings
  // back those that RemoveFormat took out.
  std::erase_if(m_formats, [](StringRef f) { return std::ranges::find(kUncompressed, f) != std::end(kUncompressed); });
  m_formats.insert(m_formats.begin(), std::begin(kUncompressed), std::end(kUncompressed));
}

FontMatcher::Result FontMatcher::Match(const FontFaceInfo& request, const std::string& base_url) const {
  Hit best = TryPatterns(request, base_url, false);
  // On equal rank the styled hit wins, because it came from the same pattern but knows the style.
  // Without a first hit, best.index is the number of patterns, so a styled hit at whatever index
  // wins.
  if (Hit styled = TryStyleInName(request, base_url); !styled.url.empty() && styled.index <= best.index) best = styled;
  if (best.url.empty() && (request.request_flags & e_any_name)) best = TryPatterns(request, base_url, true);
  return best;
}

// `forced`: whatever the name is
FontMatcher::Hit FontMatcher::TryPatterns(const FontFaceInfo& request, const std::string& base_url, bool forced) const {
  for (size_t i = 0; i < m_patterns.size(); ++i) {
    const auto& [matcher, target] = m_patterns[i];
    if (!forced && !matcher.Matches(request.family)) continue;
    if (matcher.FitsAll() && (request.request_flags & e_no_last_resort)) continue;
    const auto font = m_fonts.find(target);
    // The constructor doesn't check targets; a pattern that names an unknown font is passed over
    // here.
    if (font == m_fonts.end()) continue;
    std::string url = font->second.Select(request, base_url, m_formats, matcher.MatchesExactly(request.family));
    if (!url.empty()) return {{std::move(url), &font->second}, i};
  }
  return {{}, m_patterns.size()};
}

// "Arial Bold" is the bold Arial.
FontMatcher::Hit FontMatcher::TryStyleInName(const FontFaceInfo& request, const std::string& base_url) const {
  const FontFaceInfo named = FontFaceInfo::FromName(request.family);
  // The name tells nothing beyond the request, so a second search would only repeat the first.
  if (named.WeightCode() == request.WeightCode() && named.family == request.family) return {{}, m_patterns.size()};
  FontFaceInfo styled = request;
  styled.family = named.family;
  styled.style_flags = named.style_flags;
  const int32_t weight = WeightOfCode(named.WeightCode());
  const bool wants_bold = request.WeightCode() == 6;
  // Bold on top of the named weight: "Arial" asked for in bold gives 500 + 200 = 700, code 6.
  // "Arial Bold" in bold gives 900, code 8; when no font serves that, the search below falls back
  // to 700.
  styled.SetWeightCode(WeightCodeOfWeight(wants_bold ? weight + 200 : weight));
  Hit hit = TryPatterns(styled, base_url, false);
  if (hit.url.empty() && wants_bold) {
    styled.SetWeightCode(WeightCodeOfWeight(weight));
    hit = TryPatterns(styled, base_url, false);
  }
  return hit;
}

}  // namespace qox::FontSupport
