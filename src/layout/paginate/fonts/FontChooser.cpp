#include "layout/paginate/fonts/FontChooser.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "graphics/font/FontConfigFontProvider.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/font/WebFontProvider.h"
#include "layout/document/FlowDocument.h"
#include "layout/paginate/fonts/Clusters.h"

namespace qox::Layout {
namespace {

using FontSupport::FontFaceInfo;

constexpr int32_t kLargestSize = 4000 * 64;  // in 1/64 point; files may claim more than a font can be drawn in
constexpr uint32_t kBoldCode = 6;
constexpr const char* kLastFont = "Arial";
constexpr const char* kNobodysFont = "-";
constexpr const char* kWordsMathFont = "Cambria Math";  // nobody but Word has it

bool IsAscii(StringRef text) {
  return std::none_of(text.begin(), text.end(), [](char c) { return c & 0x80; });
}

FontFaceInfo MakeRequest(const ResolvedFormat& format) {
  FontFaceInfo request;
  request.family = format.font;
  if (format.flags & e_bold) request.SetWeightCode(kBoldCode);
  if (format.flags & e_italic) request.style_flags |= FontSupport::e_italic;
  request.language = FindFontLanguage(format.language);
  request.request_flags = FontSupport::e_nearest_weight;
  return request;
}

// A letter that every font for the language has, where its script isn't one that nearly all fonts have; empty: it is.
StringRef FindTypicalLetter(StringRef language) {
  constexpr std::pair<StringRef, StringRef> kLetters[] = {{"he", "\u05D0"}, {"yi", "\u05D0"}, {"ar", "\u0627"},
                                                          {"fa", "\u0627"}, {"ur", "\u06D2"}, {"th", "\u0E01"},
                                                          {"hi", "\u0905"}};
  const StringRef name = language.Split('-').front();
  for (const auto& [known, letter] : kLetters)
    if (name.EqualsIgnoreCase(known)) return letter;
  return {};
}

// "Arial Bold" may be the name of a font, or of a family with a style behind it.
bool SplitStyleOffName(FontFaceInfo& request) {
  const FontFaceInfo parsed = FontFaceInfo::FromName(request.family);
  if (parsed.family.empty() || parsed.family == request.family) return false;
  request.family = parsed.family;
  request.SetWeightCode(std::max(request.WeightCode(), parsed.WeightCode()));  // bold text stays bold
  request.style_flags |= parsed.style_flags & FontSupport::e_italic;
  return true;
}

// Many fonts have letters with accents, but not the accents alone. The shaper joins both.
bool Covers(const FT::FreeTypeFace& face, StringRef cluster) {
  const FontSupport::CoverageRanges& coverage = face.GetCoverage();
  if (coverage.CoversText(cluster)) return true;
  const std::string composed = Compose(cluster);
  return composed.size() < cluster.size() && coverage.CoversText(composed);
}

// The characters from here on that are written in one script and that none of these faces has.
template <class Has>
StringRef TakeStretch(StringRef text, Has has) {
  const StringRef whole = text;
  const int script = GetScript(text);
  while (!text.empty()) {
    StringRef rest = text;
    const StringRef cluster = TakeCluster(rest);
    if (GetScript(cluster) != script || has(cluster)) break;
    text = rest;
  }
  return StringRef(whole.data(), whole.size() - text.size());
}

}  // namespace

uint32_t FindFontLanguage(StringRef tag) {
  const std::vector<StringRef> parts = tag.Split('-');
  const auto has = [&](StringRef name) {
    return std::any_of(parts.begin(), parts.end(), [&](StringRef part) { return part.EqualsIgnoreCase(name); });
  };
  if (parts.empty()) return FontSupport::e_no_language;
  if (parts[0].EqualsIgnoreCase("ja")) return FontSupport::e_japanese;
  if (parts[0].EqualsIgnoreCase("ko")) return FontSupport::e_korean;
  if (!parts[0].EqualsIgnoreCase("zh")) return FontSupport::e_no_language;
  const bool traditional = has("Hant") || (!has("Hans") && (has("TW") || has("HK") || has("MO")));
  return traditional ? FontSupport::e_traditional_chinese : FontSupport::e_simplified_chinese;
}

FontChooser::FontChooser(RunInfo& info, DocumentKind made_for) : m_info(info), m_made_for(made_for) {
  m_providers.push_back(std::make_shared<FontSupport::FontConfigFontProvider>(m_library));
  if (auto web = FT::GetFontLibrary()->FindWebFontProvider()) m_providers.push_back(std::move(web));
}

FontChooser::FontChooser(RunInfo& info, const FlowDocument& document) : FontChooser(info, document.made_for) {
  if (document.fonts) AddFonts(*document.fonts);
}

void FontChooser::AddProvider(std::shared_ptr<FontSupport::iFontProvider> provider) {
  m_providers.insert(m_providers.begin(), std::move(provider));
  m_fonts.clear();  // what wasn't found so far may be there now
}

void FontChooser::AddFonts(const EmbeddedFonts& fonts) {
  m_embedded = &fonts;
  AddProvider(std::make_shared<EmbeddedFontProvider>(fonts, m_library));
}

const ResolvedFormat* FontChooser::Keep(const ResolvedFormat& format) { return &*m_formats.insert(format).first; }

FontChooser::Face FontChooser::FindFace(const FontFaceInfo& wanted, FT::FaceSize size) {
  for (const auto& provider : m_providers) {
    try {
      if (Face face = provider->FindFace(wanted, size)) return face;
    } catch (const Common::Exception&) {
      // A font that can't be read is none.
    }
  }
  return nullptr;
}

// Style sheets list several fonts, the best one first; some programs do so in Word documents, with semicolons. The
// request is left with the name of the first.
FontChooser::Face FontChooser::FindListedFace(FontFaceInfo& request, std::string names, FT::FaceSize size) {
  std::ranges::replace(names, ';', ',');
  const auto find = [&](StringRef name) {
    request.family = name.Trim(" ").ToStdString();
    return FindFace(request, size);
  };
  const std::vector<StringRef> list = StringRef(names).Split(',');
  for (const StringRef name : list)
    if (Face face = find(name)) return face;
  return find(list[0]);
}

// A font that goes for the wanted one by its name or the machine's settings has the same widths, and keeps them for
// digits and marks whatever letters it lacks. Any other font may as well be one that has the letters of the language.
FontChooser::Face FontChooser::FindStandIn(FontFaceInfo request, StringRef letter, FT::FaceSize size) {
  Face face = FindFace(request, size);
  if (!face || face->GetCoverage().CoversText(letter)) return face;
  request.family = kNobodysFont;
  if (FindFace(request, size) != face) return face;
  request.coverage = FontSupport::CoverageRanges::FromText(letter);
  const Face better = FindFace(request, size);
  return better ? better : face;
}

FontChooser::Face FontChooser::FindNamedFace(FontFaceInfo& request, const ResolvedFormat& format, FT::FaceSize size) {
  Face face = FindFace(request, size);
  if (!face && format.font == kWordsMathFont) {
    request.family = format.flags & (e_bold | e_italic) ? "STIX" : "STIX Math";
    face = FindFace(request, size);
  }
  if (!face && SplitStyleOffName(request)) face = FindFace(request, size);
  if (!face && format.font.find_first_of(",;") != std::string::npos) face = FindListedFace(request, format.font, size);
  return face;
}

FontChooser::Face FontChooser::FindOwnFace(const ResolvedFormat& format, Fonts& fonts) {
  const FT::FaceSize size = fonts.size;
  FontFaceInfo request = MakeRequest(format);
  Face face = FindNamedFace(request, format, size);
  fonts.is_named = face != nullptr;
  if (!face) {
    const std::string* other = m_embedded ? m_embedded->FindOtherName(format.font) : nullptr;
    if (other) request.family = *other;
    request.request_flags |= FontSupport::e_any_name;
    request.style_flags |= FontFaceInfo::FromName(format.font).style_flags & FontSupport::e_serif;
    face = FindStandIn(request, FindTypicalLetter(format.language), size);
  }
  if (!face) {  // symbol fonts are never replaced by fonts of other names
    request.family = kLastFont;
    face = FindFace(request, size);
  }
  QOX_REQUIRE(face, "Cannot load font, and cannot find any fallback fonts.");
  return face;
}

FontChooser::Fonts& FontChooser::FindFonts(const ResolvedFormat* format) {
  const auto [place, is_new] = m_fonts.try_emplace(format);
  Fonts& fonts = place->second;
  if (!is_new && fonts.own) return fonts;
  const auto size_of = [&](double scale) {
    const int32_t size = RoundEven(ToPoints(format->size) * scale * 64);
    return FT::FaceSize{static_cast<uint32_t>(std::clamp(size, 1, kLargestSize)), kFaceResolution};
  };
  fonts.size = size_of(1);
  fonts.own = FindOwnFace(*format, fonts);
  if (const double scale = GetScriptScale(*format, *fonts.own); scale != 1) {
    fonts.size = size_of(scale);
    fonts.own = FindOwnFace(*format, fonts);
  }
  fonts.has_ascii = fonts.own->GetCoverage().CoversText("!~") && fonts.own->GetCoverage().CountCodePoints() >= 95 &&
                    fonts.own->GetSymbolPage() == 0;
  return fonts;
}

std::vector<FontPiece> FontChooser::Choose(const ResolvedFormat* format, StringRef text) {
  Fonts& fonts = FindFonts(format);
  const FontSupport::CoverageRanges& coverage = fonts.own->GetCoverage();
  if ((fonts.has_ascii && IsAscii(text)) || fonts.own->GetSymbolPage() || coverage.CoversText(text))
    return {{text.size(), fonts.own}};

  std::vector<FontPiece> pieces;
  StringRef rest = text;
  while (!rest.empty()) {
    const StringRef from_here = rest;
    const StringRef cluster = TakeCluster(rest);
    const bool keeps = !pieces.empty() && cluster == " " && Covers(*pieces.back().face, cluster);
    Face face = keeps                         ? pieces.back().face
                : Covers(*fonts.own, cluster) ? fonts.own
                                              : FindFaceFor(*format, fonts, cluster, from_here);
    if (pieces.empty() || pieces.back().face != face) pieces.push_back({0, std::move(face)});
    pieces.back().end = text.size() - rest.size();
  }
  return pieces;
}

FontChooser::Face FontChooser::FindFaceFor(const ResolvedFormat& format, Fonts& fonts, StringRef cluster,
                                           StringRef rest) {
  for (const Face& face : fonts.others)
    if (Covers(*face, cluster)) return face;
  const uint32_t first = StringRef(cluster).PopFrontCodePoint();
  if (fonts.missing.contains(first)) return fonts.own;

  const StringRef stretch = TakeStretch(rest, [&](StringRef next) {
    return Covers(*fonts.own, next) ||
           std::any_of(fonts.others.begin(), fonts.others.end(), [&](const Face& face) { return Covers(*face, next); });
  });
  FontFaceInfo request = MakeRequest(format);
  request.request_flags |= FontSupport::e_any_name;
  request.remember = false;
  // No other font has the pages of a symbol font, but the text has the characters that they stand for.
  if (FontSupport::GetSymbolFontNumber(format.font)) request.family = kLastFont;
  // A font for the whole language serves the next words, too, and no word changes its face in the middle.
  const StringRef letter = FindTypicalLetter(format.language);
  const bool is_native = !letter.empty() && GetScript(letter) == GetScript(cluster);
  const std::string stretch_and_letter = stretch.ToStdString() + (is_native ? letter.ToStdString() : "");
  for (const StringRef wanted : {StringRef(stretch_and_letter), cluster}) {
    request.coverage = FontSupport::CoverageRanges::FromText(wanted);
    if (Face face = FindFace(request, fonts.size)) return fonts.others.emplace_back(std::move(face));
  }
  fonts.missing.insert(first);
  if (m_missing_scripts.insert(GetScript(cluster)).second)
    m_info.Warn("No font has \"" + cluster.ToStdString() + "\" and maybe other characters of its script");
  return fonts.own;
}

}  // namespace qox::Layout
