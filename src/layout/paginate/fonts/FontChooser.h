// Finds the faces that a text is set in. The font that its format names comes first; what that font lacks is looked for
// in others, letter by letter where no font has a whole word, and only what no font has shows as a box.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

#include "base/sys/RunInfo.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"
#include "layout/styles/ResolvedFormat.h"
#include "layout/values/DocumentKind.h"

namespace qox::Layout {

class FlowDocument;

// Faces are opened at this resolution, so that 1/64 pixel of theirs is 1/16 of a unit.
constexpr uint32_t kFaceResolution = 720;
constexpr double kUnitsPerFacePixel = 1 / 16.0;

// Of a tag such as "zh-TW", as fonts know it: Chinese, Japanese and Korean share characters that each writes in its own
// way.
uint32_t FindFontLanguage(StringRef tag);

struct FontPiece {
  uint32_t end;  // in the text
  std::shared_ptr<FT::FreeTypeFace> face;
};

struct FontHeight {
  Unit ascent = 0, descent = 0;            // of the font
  Unit line_ascent = 0, line_descent = 0;  // what a line keeps free above and below its baseline, never negative
  Unit raise = 0;                          // by which superscripts stand above the baseline
};

class FontChooser {
public:
  // The kind of document decides how high lines are, and how small raised text.
  explicit FontChooser(RunInfo& info, DocumentKind made_for = DocumentKind::plain);
  FontChooser(RunInfo& info, const FlowDocument& document);  // whose embedded fonts must outlive the chooser

  // Fonts that a document brings along go before the installed ones.
  void AddProvider(std::shared_ptr<FontSupport::iFontProvider> provider);
  void AddFonts(const EmbeddedFonts& fonts);  // which must outlive the chooser

  FT::FreeTypeLibrary& GetLibrary() noexcept { return m_library; }

  // Equal formats get one address, by which all other functions know them.
  const ResolvedFormat* Keep(const ResolvedFormat& format);

  std::vector<FontPiece> Choose(const ResolvedFormat* format, StringRef text);
  // Of the format's own font, or of another one that was chosen for some of its text.
  const FontHeight& GetHeight(const ResolvedFormat* format, const std::shared_ptr<FT::FreeTypeFace>& face = nullptr);

private:
  using Face = std::shared_ptr<FT::FreeTypeFace>;
  struct Fonts {
    Face own;
    bool is_named = false;  // the format names it; else it stands in for that one
    bool has_ascii = false;
    std::vector<Face> others;
    std::set<uint32_t> missing;  // characters that no font has
    FT::FaceSize size;
    std::map<Face, FontHeight> heights;
  };

  Fonts& FindFonts(const ResolvedFormat* format);
  Face FindFace(const FontSupport::FontFaceInfo& wanted, FT::FaceSize size);
  Face FindListedFace(FontSupport::FontFaceInfo& request, std::string names, FT::FaceSize size);
  Face FindStandIn(FontSupport::FontFaceInfo request, StringRef letter, FT::FaceSize size);
  Face FindNamedFace(FontSupport::FontFaceInfo& request, const ResolvedFormat& format, FT::FaceSize size);
  Face FindOwnFace(const ResolvedFormat& format, Fonts& fonts);
  Face FindFaceFor(const ResolvedFormat& format, Fonts& fonts, StringRef cluster, StringRef rest);
  double GetScriptScale(const ResolvedFormat& format, const FT::FreeTypeFace& face) const;
  FontHeight Measure(const ResolvedFormat& format, const FT::FreeTypeFace& face, bool is_named) const;

  RunInfo& m_info;
  const DocumentKind m_made_for;
  FT::FreeTypeLibrary m_library;  // its own, or fonts of one document would show up in others
  const EmbeddedFonts* m_embedded = nullptr;
  std::vector<std::shared_ptr<FontSupport::iFontProvider>> m_providers;  // the first one that has a font gives it
  std::set<ResolvedFormat> m_formats;
  std::unordered_map<const ResolvedFormat*, Fonts> m_fonts;
  std::set<int> m_missing_scripts;  // of which the caller was told
};

}  // namespace qox::Layout
