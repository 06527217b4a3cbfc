/*
 * Describes one font of a catalogue and builds the URL of the file that suits a request. The
 * constructor reads either the files or, for a child, the remapped codes; a child has no files
 * until InheritFrom copies them from its parent. Select then picks a variant by weight and slant,
 * checks the coverage, picks an extension and joins these with the root URL. An empty string means
 * at each failed step that this font can't serve the request.
 */
#include "graphics/font/SubstituteFont.h"

#include <algorithm>
#include <cstdlib>

#include "base/core/Exception.h"
#include "graphics/font/SymbolFonts.h"

namespace qox::FontSupport {
namespace {

// "U+20-U+7E:U+F020": these codes go to characters from U+F020 on
bool ParseRemapping(StringRef item, FT::Remapping::Range& range) {
  // The example gives first 0x20, last 0x7E, a count of 0x5F and the target 0xF020. Since last is
  // neither below first nor above 0x10FFFF, the count can't overflow.
  const auto [codes, target] = item.SplitAtChar(':');
  const auto [start, end] = codes.SplitAtChar('-');
  uint32_t last;
  if (!start.Trim("Uu+ ").ParseHexUInt32(&range.first) || !end.Trim("Uu+ ").ParseHexUInt32(&last) ||
      !target.Trim("Uu+ ").ParseHexUInt32(&range.target) || last < range.first || last > 0x10FFFF)
    return false;
  range.count = last - range.first + 1;
  return true;
}

CoverageRanges AlwaysCovered() { return CoverageRanges::ParseRangeText("U+A0"); }

}  // namespace

std::string ResolveReference(const std::string& base, const std::string& reference) {
  if (reference.empty()) return base;
  // This test has to come before the one for a single slash, which would be true here as well. The
  // base only lends its scheme with the colon.
  if (reference.starts_with("//")) {
    const size_t scheme = base.find("://");
    return scheme == std::string::npos ? reference : base.substr(0, scheme + 1) + reference;
  }
  if (reference[0] != '/') return reference;
  const size_t colon = base.find_last_of(':');  // of the scheme or the port
  // Behind the colon of a scheme, the 3 steps over the two slashes, so that the search finds the
  // one after the host. If there is none, substr keeps the whole base.
  const size_t slash = base.find('/', colon == std::string::npos ? 3 : colon + 3);
  return base.substr(0, slash) + reference;
}

// atoi stops at the "I", so "700I" reads as 700. A number that isn't the weight of a code from 1
// to 9 counts as 500.
int32_t SubstituteFont::Variant::Weight() const {
  for (uint32_t code = 1; code <= 9; ++code)
    if (std::atoi(name.c_str()) == WeightOfCode(code)) return WeightOfCode(code);
  return 500;
}

SubstituteFont::SubstituteFont(const JSONValue& json) {
  QOX_REQUIRE_AS("input.is_dictionary()", json.GetType() == JSONValue::eDict,
                 "SubstituteFont json source must be an object");
  m_id = json.Get("id").GetString();
  m_description.AddCoverage(CoverageRanges::ParseRangeText(json.Get("coverage").GetStringRef()));
  m_description.AddCoverage(AlwaysCovered());
  // The family must be set before the ranges are read, since it decides the symbol page that they
  // cover.
  m_description.family = json.Get("family").GetString();
  if (json.Get("mono").GetBool()) m_description.style_flags |= e_monospace;
  if (json.Contains("parent")) {
    m_parent_id = json.Get("parent").GetString();
    ReadRemappedRanges(json.Get("remappedRanges").GetStringRef());
  } else {
    ReadFiles(json);
  }
}

void SubstituteFont::ReadFiles(const JSONValue& json) {
  const JSONValue extensions = json.Get("ext"), variants = json.Get("variants");
  QOX_REQUIRE_AS("ext_array.is_array()", extensions.GetArray(), "SubstituteFont extension array missing or malformed");
  for (const JSONValue& extension : *extensions.GetArray()) m_extensions.push_back(extension.GetString());
  QOX_REQUIRE_AS("variant_dict.is_dictionary()", variants.GetDict(), "Variant dictionary missing or malformed");
  for (const auto& [name, file] : *variants.GetDict()) m_variants.push_back({name.GetString(), file.GetString()});
  m_root_url = json.Get("rootURL").GetString();
}

void SubstituteFont::ReadRemappedRanges(StringRef text) {
  for (StringRef rest = text.TrimStart(" ,"); !rest.empty();) {
    const auto [item, next] = rest.NextToken(" ,");
    if (!ParseRemapping(item, m_remapped_ranges.emplace_back())) {
      // One malformed item voids the whole list. The coverage is still untouched then, as it grows
      // only after this loop.
      m_remapped_ranges.clear();
      return;
    }
    rest = next;
  }
  std::ranges::sort(m_remapped_ranges, {}, &FT::Remapping::Range::first);
  const uint32_t page = GetSymbolPageOfFont(m_description.family);
  std::vector<uint32_t> codes;
  for (const FT::Remapping::Range& range : m_remapped_ranges) {
    CoverageRanges plain;
    plain.AppendMerged({range.first, range.count});
    m_description.AddCoverage(plain);
    // The coverage is that of the codes in the text, not of their targets. Codes below 0x100 may
    // also come in their private use form, so 0x41 adds kSymbolPage | 0x41 and, for a known symbol
    // font, the same code on its own page.
    for (uint32_t c = range.first; c < std::min(range.first + range.count, 0x100u); ++c) {
      codes.push_back(kSymbolPage | c);
      if (page != 0) codes.push_back(page | c);
    }
  }
  m_description.coverage.AddCodePoints(codes);
}

// Starts from a copy of the parent and puts back what the child has of its own; files, extensions,
// root URL and style flags are the parent's. A parent that is a child itself must have inherited
// before, as its present state is what gets copied.
void SubstituteFont::InheritFrom(const SubstituteFont& parent) {
  SubstituteFont child = parent;
  child.m_id = m_id;
  child.m_parent_id = m_parent_id;
  if (!m_description.family.empty()) child.m_description.family = m_description.family;
  // Coverage of no more than the constructor adds by itself means that the child named none.
  if (m_description.coverage != AlwaysCovered()) child.m_description.coverage = m_description.coverage;
  child.m_remapped_ranges = m_remapped_ranges;
  *this = std::move(child);
}

std::vector<std::string> SubstituteFont::GetFileNames() const {
  std::vector<std::string> names;
  for (const Variant& variant : m_variants)
    for (const std::string& extension : m_extensions) names.push_back(variant.file + '.' + extension);
  return names;
}

const SubstituteFont::Variant* SubstituteFont::FindVariant(const FontFaceInfo& request) const {
  if (request.WeightCode() > 9) return nullptr;
  const std::string name = std::to_string(WeightOfCode(request.WeightCode())) + (request.IsItalic() ? "I" : "");
  const auto found = std::ranges::find(m_variants, name, &Variant::name);
  return found == m_variants.end() ? nullptr : &*found;
}

const SubstituteFont::Variant* SubstituteFont::FindNearestVariant(const FontFaceInfo& request) const {
  const int32_t wanted = WeightOfCode(request.WeightCode());
  const auto distance = [wanted](const Variant& v) {
    // The second value settles ties: for 600, the weights 500 and 700 are both 100 away, and 500
    // wins with 0 against 200.
    return std::pair(std::abs(v.Weight() - wanted), std::abs(v.Weight() - 500));
  };
  const Variant* best = nullptr;
  for (const Variant& variant : m_variants)
    if (variant.IsItalic() == request.IsItalic() && (!best || distance(variant) < distance(*best))) best = &variant;
  return best;
}

const std::string* SubstituteFont::ChooseExtension(const std::vector<StringRef>& formats) const {
  // The formats form the outer loop, so the caller's order decides: "woff" before "ttf" picks
  // "woff" even if the font lists "ttf" first.
  for (StringRef format : formats)
    for (const std::string& extension : m_extensions)
      if (extension.find(format.View()) != std::string::npos) return &extension;
  return nullptr;
}

std::string SubstituteFont::Select(const FontFaceInfo& request, const std::string& root_url,
                                   const std::vector<StringRef>& formats, bool is_exact) const {
  // The nearest weight is only good enough when the font was asked for by name; otherwise weight
  // and slant must match a variant exactly.
  const bool any_weight = is_exact && (request.request_flags & e_nearest_weight);
  const Variant* variant = any_weight ? FindNearestVariant(request) : FindVariant(request);
  if (!variant || variant->file.empty() || !m_description.coverage.Contains(request.coverage)) return {};
  if (!is_exact && m_description.IsMonospace() && !request.IsMonospace() &&
      request.family.find(" Mono") == std::string::npos && request.family.find(" mono") == std::string::npos)
    return {};
  const std::string* extension = ChooseExtension(formats);
  if (!extension) return {};

  const std::string base = ResolveReference(root_url, m_root_url);
  // Without a "#", find gives npos, for which the last substr would throw; the size gives an empty
  // rest instead.
  const size_t hash = std::min(variant->file.find('#'), variant->file.size());  // a font in a collection
  const std::string file = variant->file.substr(0, hash);
  // The extension goes before the "#": the file "A#B" with "ttc" under "fonts/" becomes
  // "fonts/A.ttc#B". Nothing puts a slash between base and file, so the root URL must end with
  // one.
  return (file.starts_with('/') ? ResolveReference(base, file) : base + file) + '.' + *extension +
         variant->file.substr(hash);
}

}  // namespace qox::FontSupport
