// An open font face at one character size. Any number of threads may use one face: it locks itself, and what it hands
// out are copies or stays as it is.
//
// Sizes are in 1/64 point, positions in 1/64 pixel.
#pragma once

#include <compare>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "graphics/font/FontData.h"
#include "graphics/font/FontFaceInfo.h"
#include "graphics/font/FreeTypeEngine.h"
#include "graphics/font/GlyphPath.h"
#include "graphics/font/ShapedGlyph.h"
#include "io/packages/DataProvider.h"

struct TT_OS2_;

namespace qox {
class ShaperFont;
}

namespace qox::FT {

class FreeTypeLibrary;

struct FaceSize {
  uint32_t size = 0;
  uint32_t resolution = 72;  // dots per inch

  friend bool operator==(const FaceSize&, const FaceSize&) = default;
};

std::shared_ptr<Filters::iDataProvider> GetFileDataProvider();

// Says what to load: a stream of a provider, and the font in it.
struct FaceRequest {
  std::weak_ptr<Filters::iDataProvider> provider = GetFileDataProvider();
  std::string data_name;       // for the provider, such as the path of a file
  std::string font_name;       // an index, or "Family Style" for an instance of a variable font; may be empty
  std::string remapping_name;  // of the Remapping that the face was made with

  friend bool operator<(const FaceRequest& a, const FaceRequest& b) noexcept;
};

// Lets an ordinary font stand in for a symbol font: codes of one byte go to characters of this font.
struct Remapping {
  struct Range {
    uint32_t first;
    uint32_t count;
    uint32_t target;
  };
  std::string name;           // of the symbol font
  std::vector<Range> ranges;  // by their first codes
};

struct GlyphBox {
  int32_t x = 0, y = 0, width = 0, height = 0;
};

struct GlyphBitmap {  // of four bytes a pixel
  unsigned char* pixels;
  uint32_t width, height, stride;
};

enum class FontFormat : uint8_t {
  kUnknown,
  kTrueType,
  kType1,
  kBDF,
  kPCF,
  kType42,
  kCIDType1,
  kCFF,
  kPFR,
  kWindowsFNT
};

class FreeTypeFace {
public:
  using CoverageRanges = FontSupport::CoverageRanges;

  // Raises an error when the data is no font, or one without Unicode or symbol characters.
  FreeTypeFace(const std::shared_ptr<FreeTypeEngine>& engine, std::shared_ptr<const FontData> data, FaceSize size,
               FaceRequest request = {});
  ~FreeTypeFace();
  FreeTypeFace(const FreeTypeFace&) = delete;
  FreeTypeFace& operator=(const FreeTypeFace&) = delete;

  // Calls `use` with the FT_Face while no other thread uses it. What it changes (size, charmap, transform) it puts
  // back.
  template <class Use>
  auto With(Use use) const {
    std::lock_guard lock(m_lock);
    return use(m_face.get());
  }

  // Characters
  uint32_t GetGlyphIndex(uint32_t code) const;         // 0: none
  uint32_t GetCharCodeForGlyph(uint32_t glyph) const;  // 0: none
  uint32_t MapSymbolCode(uint32_t code) const noexcept;
  const CoverageRanges& GetCoverage() const;
  uint32_t GetSymbolPage() const noexcept { return m_symbol_page; }  // 0: an ordinary font
  const Remapping& GetRemapping() const noexcept { return m_remapping; }
  bool IsBoxFont() const noexcept { return m_is_box_font; }  // draws a box for whatever character

  // Glyphs
  uint32_t GetUnitsPerEm() const noexcept;
  // In font units and without hints; false when there is no such glyph, or no outline.
  bool GetGlyphPath(uint32_t glyph, bool cubic_only, GlyphOutline& path) const;
  std::optional<double> GetGlyphAdvance(uint32_t glyph) const;  // in font units
  void RenderGlyphs(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y, const GlyphBitmap& bitmap,
                    const unsigned char (&color)[3]) const;
  // Of all control points, in 1/64 pixel
  GlyphBox GetOutlineBounds(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y) const;
  // Of all pixels with any ink, in pixels
  GlyphBox GetInkBounds(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y) const;

  // The size. Whoever changes it must be the only user of the face.
  FaceSize GetSize() const;
  void SetCharSize(uint32_t width, uint32_t height);
  void SetResolution(uint32_t resolution);
  std::shared_ptr<const ShaperFont> GetShaperFont() const;  // at this size

  // What the font tells about itself
  const std::string& GetFamilyName() const noexcept { return m_family_name; }
  const std::string& GetStyleName() const noexcept { return m_style_name; }
  std::string GetFullName() const { return m_family_name + ' ' + m_style_name; }
  std::string GetPostScriptName() const;
  void GetFaceInfo(FontSupport::FontFaceInfo& info) const;  // sets the name and adds the coverage
  int32_t GetWeight() const;                                // 100 to 1000
  bool NeedsSyntheticBold(const FontSupport::FontFaceInfo& request) const;
  FontFormat GetFontFormat() const;
  const TT_OS2_* GetOS2Table() const;  // null without one
  bool HasGPOSLookups() const;

  const std::shared_ptr<const FontData>& GetData() const noexcept { return m_data; }
  const FaceRequest& GetRequest() const noexcept { return m_request; }
  // The same font at another resolution (0: the same one), through the library's cache.
  std::shared_ptr<FreeTypeFace> Clone(FreeTypeLibrary& library, uint32_t resolution) const;

private:
  friend FreeTypeLibrary;

  void Open(FreeTypeEngine& engine);
  void SelectCharmap();
  void FindSymbolPage(const std::string& name);
  void ApplySize();
  void LoadGlyph(uint32_t glyph) const;
  CoverageRanges ReadCoverage() const;
  void ReadCharCodes() const;
  GlyphBox GetLineBox(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y) const;
  template <class Span>
  void RenderSpans(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y, Span span) const;

  // Before other threads know the face
  void SetRemapping(Remapping remapping);
  void SetCoverage(CoverageRanges coverage) { m_coverage = std::move(coverage); }

  mutable std::mutex m_lock;
  std::shared_ptr<const FontData> m_data;  // outlives the handle, which reads it
  FaceHandle m_face;
  FaceRequest m_request;
  uint32_t m_width = 0;
  uint32_t m_height = 0;
  uint32_t m_resolution;
  std::string m_family_name;
  std::string m_style_name;
  Remapping m_remapping;
  uint32_t m_symbol_page = 0;
  bool m_is_box_font = false;

  // Made when first asked for
  mutable std::optional<CoverageRanges> m_coverage;
  mutable std::optional<std::unordered_map<uint32_t, uint32_t>> m_char_codes;  // by glyph
  mutable std::shared_ptr<const ShaperFont> m_shaper_font;
};

}  // namespace qox::FT
