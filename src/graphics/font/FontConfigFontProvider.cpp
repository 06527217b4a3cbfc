#include "graphics/font/FontConfigFontProvider.h"

#include <fontconfig/fontconfig.h>

#include "graphics/font/SymbolFonts.h"

namespace qox::FontSupport {
namespace {

template <class T, void (*Destroy)(T*)>
struct Deleter {
  void operator()(T* object) const noexcept { Destroy(object); }
};
using Pattern = std::unique_ptr<FcPattern, Deleter<FcPattern, FcPatternDestroy>>;
using FontSet = std::unique_ptr<FcFontSet, Deleter<FcFontSet, FcFontSetDestroy>>;
using CharSet = std::unique_ptr<FcCharSet, Deleter<FcCharSet, FcCharSetDestroy>>;

const FcChar8* Text(const std::string& text) { return reinterpret_cast<const FcChar8*>(text.c_str()); }

CharSet MakeCharSet(const CoverageRanges& coverage) {
  CharSet set(FcCharSetCreate());
  for (const CodeRange& range : coverage.Ranges())
    for (uint32_t c = range.first; c != range.End(); ++c) FcCharSetAddChar(set.get(), c);
  return set;
}

Pattern MakePattern(const FontFaceInfo& wanted, const FcCharSet* characters) {
  Pattern pattern(FcPatternCreate());
  FcPattern* p = pattern.get();
  if (!wanted.family.empty()) FcPatternAddString(p, FC_FAMILY, Text(wanted.family));
  if (wanted.IsMonospace()) FcPatternAddString(p, FC_FAMILY, Text("monospace"));
  FcPatternAddString(p, FC_FAMILY, Text(wanted.style_flags & e_serif ? "serif" : "sans-serif"));
  const int weight = wanted.WeightCode() == 0 ? 400 : WeightOfCode(wanted.WeightCode());
  FcPatternAddInteger(p, FC_WEIGHT, FcWeightFromOpenType(weight));
  const int slant = wanted.slant_flags & e_oblique ? FC_SLANT_OBLIQUE : FC_SLANT_ITALIC;
  FcPatternAddInteger(p, FC_SLANT, wanted.IsItalic() ? slant : FC_SLANT_ROMAN);
  if (const std::string language = wanted.GetLanguageTag(); !language.empty())
    FcPatternAddString(p, FC_LANG, Text(language));
  if (!wanted.coverage.empty()) FcPatternAddCharSet(p, FC_CHARSET, characters);
  FcPatternAddBool(p, FC_SCALABLE, FcTrue);
  FcPatternAddBool(p, FC_VARIABLE, FcFalse);  // but for their named instances
  FcConfigSubstitute(nullptr, p, FcMatchPattern);
  FcDefaultSubstitute(p);
  return pattern;
}

// "TimesNewRoman" is "Times New Roman".
bool IsCalled(FcPattern* font, StringRef name) {
  for (const char* key : {FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME}) {
    FcChar8* text;
    for (int i = 0; FcPatternGetString(font, key, i, &text) == FcResultMatch; ++i)
      if (StringRef(reinterpret_cast<char*>(text)).EqualsIgnoring(name, " _-.")) return true;
  }
  return false;
}

bool Covers(FcPattern* font, const FcCharSet* characters) {
  FcCharSet* covered;
  return FcPatternGetCharSet(font, FC_CHARSET, 0, &covered) == FcResultMatch && FcCharSetIsSubset(characters, covered);
}

}  // namespace

std::shared_ptr<FT::FreeTypeFace> FontConfigFontProvider::FindFace(const FontFaceInfo& wanted, FT::FaceSize size) {
  if (auto face = m_library.GetFaceForDescription(wanted, size)) return face;
  const CharSet characters = MakeCharSet(wanted.coverage);
  const Pattern pattern = MakePattern(wanted, characters.get());
  FcResult result;
  const FontSet fonts(FcFontSort(nullptr, pattern.get(), FcFalse, nullptr, &result));
  if (!fonts) return nullptr;

  const bool any_name = (wanted.request_flags & e_any_name) && GetSymbolFontNumber(wanted.family) == 0;
  for (const bool by_name : {true, false}) {
    if (!by_name && !any_name) break;
    for (FcPattern* font : std::span(fonts->fonts, fonts->nfont)) {
      FcChar8* file;
      int index = 0;
      if ((by_name && !IsCalled(font, wanted.family)) || !Covers(font, characters.get()) ||
          FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch)
        continue;
      FcPatternGetInteger(font, FC_INDEX, 0, &index);
      FT::FaceRequest request;
      request.data_name = reinterpret_cast<char*>(file);
      request.font_name = std::to_string(index);
      try {
        if (auto face = m_library.GetFace(request, wanted, size)) return face;
      } catch (const FT::FreeTypeException&) {  // a damaged file: the next one, please
      }
    }
  }
  return nullptr;
}

}  // namespace qox::FontSupport
