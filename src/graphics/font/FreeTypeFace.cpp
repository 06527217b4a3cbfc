/*
 * Wraps one FreeType face: it opens the right font or named instance in the data, picks a
 * character map, and then answers for glyphs, outlines, bounds, names and weight. FreeType keeps
 * one current glyph and one size per face, so loading a glyph and using it happen under one lock.
 * Coverage, character codes and the shaper's font are built when first asked for and kept. A new
 * size drops the shaper's font, a new remapping the coverage.
 */
#include "graphics/font/FreeTypeFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_FONT_FORMATS_H
#include FT_OUTLINE_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cstring>
#include <tuple>

#include "base/text/Unicode.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/font/TextShaper.h"
#include "io/streams/StdFile.h"

namespace qox::FT {
namespace {

using FontSupport::CodeRange;
using FontSupport::CoverageRanges;
using FontSupport::FontFaceInfo;
using FontSupport::kSymbolPage;

constexpr StringRef kBoxFontName = "kavello box font";  // the description (name 10) in the library's own box font
constexpr FT_ULong kGPOS = FT_MAKE_TAG('G', 'P', 'O', 'S');
// Scaled to the current size, in 1/64 pixel. Without bitmaps the glyph slot holds outlines, which
// rendering and measuring need.
constexpr FT_Int32 kLoadFlags = FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;
// In font units, so paths and advances don't depend on the size that is set.
constexpr FT_Int32 kUnscaled = FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;

// The caller hands in its own line, so the exception points to the failed call and not to this
// helper.
void Check(FT_Error error, const char* condition, uint32_t line) {
  if (error != 0) [[unlikely]]
    throw FreeTypeException(condition, __FILE__, line, error);
}

class FileDataProvider final : public Filters::iDataProvider {
public:
  std::unique_ptr<Filters::Filter> GetDataForPath(const char* path) override {
    if (!*path) return nullptr;
    return std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_read_mode);
  }
};

// Decodes a Microsoft name, which is UTF-16 with the high byte first: 0x00 0x41 is "A". An odd
// last byte is ignored.
std::string TextOf(const FT_SfntName& name) {
  std::u16string text(name.string_len / 2, u'\0');
  for (size_t i = 0; i < text.size(); ++i)
    text[i] = static_cast<char16_t>(name.string[2 * i] << 8 | name.string[2 * i + 1]);
  return Uni::FromUTF16Native(text);
}

// The last Microsoft description in the table decides. Its length is compared first, two bytes for
// each character, so other texts needn't be decoded.
bool IsBoxFont(FT_Face face) {
  if (!FT_IS_SFNT(face)) return false;
  for (FT_UInt i = FT_Get_Sfnt_Name_Count(face); i-- > 0;) {
    FT_SfntName name;
    if (FT_Get_Sfnt_Name(face, i, &name) != 0) continue;
    if (name.name_id == TT_NAME_ID_DESCRIPTION && name.platform_id == TT_PLATFORM_MICROSOFT)
      return name.string_len == 2 * kBoxFontName.size() && kBoxFontName == TextOf(name);
  }
  return false;
}

bool IsSymbolMap(FT_CharMap map) { return map->platform_id == TT_PLATFORM_MICROSOFT && map->encoding_id == 0; }

// Microsoft's map of all characters, or else the first Unicode one, or else the one of a symbol font.
FT_CharMap ChooseCharmap(FT_Face face) {
  const std::span maps(face->charmaps, face->num_charmaps);
  // Returns the first map, in the order of the font, that has one of the given pairs of platform
  // and encoding.
  const auto find = [&](auto... ids) -> FT_CharMap {
    for (FT_CharMap map : maps)
      if (((map->platform_id == ids.first && map->encoding_id == ids.second) || ...)) return map;
    return nullptr;
  };
  if (FT_CharMap map = find(std::pair(3, 10))) return map;
  if (FT_CharMap map = find(std::pair(0, 3), std::pair(3, 1))) return map;
  return find(std::pair(3, 0));
}

// Fewer than ten digits, so that std::stol can't overflow where a long has 32 bits.
bool IsNumber(const std::string& text) {
  return !text.empty() && text.size() < 10 && text.find_first_not_of("0123456789") == std::string::npos;
}

}  // namespace

// One provider for all callers: requests are compared by the owner of their provider, so separate
// instances would make equal requests for files differ.
std::shared_ptr<Filters::iDataProvider> GetFileDataProvider() {
  static const auto provider = std::make_shared<FileDataProvider>();
  return provider;
}

// Orders requests as keys. Providers are compared by ownership; only when neither comes before the
// other do the names decide.
bool operator<(const FaceRequest& a, const FaceRequest& b) noexcept {
  if (a.provider.owner_before(b.provider)) return true;
  if (b.provider.owner_before(a.provider)) return false;
  return std::tie(a.data_name, a.font_name, a.remapping_name) < std::tie(b.data_name, b.font_name, b.remapping_name);
}

FreeTypeFace::FreeTypeFace(const std::shared_ptr<FreeTypeEngine>& engine, std::shared_ptr<const FontData> data,
                           FaceSize size, FaceRequest request)
    : m_data(std::move(data)), m_request(std::move(request)), m_resolution(size.resolution) {
  // The order matters: everything below reads the opened face, and SelectCharmap throws when the
  // font has no map that could be used.
  Open(*engine);
  m_is_box_font = FT::IsBoxFont(m_face.get());
  SelectCharmap();
  const auto text = [](const char* name) { return name ? name : ""; };
  m_family_name = text(m_face->family_name);
  m_style_name = text(m_face->style_name);
  FindSymbolPage(m_family_name);
  // With size 0 no scale is set; the calls that load unscaled glyphs work all the same.
  if (size.size != 0) SetCharSize(size.size, size.size);
}

FreeTypeFace::~FreeTypeFace() = default;

// The requested name is either a number, the index of a font in a collection, or a family with a
// style. For "Sample Light", the face fits when its family is "Sample Light" or its style is
// "Light". If the default face doesn't fit, the named instances of a variable font are tried; if
// none does, the default face stays.
void FreeTypeFace::Open(FreeTypeEngine& engine) {
  const std::string& name = m_request.font_name;
  const FT_Long index = IsNumber(name) ? std::stol(name) : 0;
  m_face = engine.OpenFace(m_data->Bytes(), index);
  const size_t space = name.find(' ');
  if (space == std::string::npos) return;
  const std::string_view style = std::string_view(name).substr(space + 1);
  const auto fits = [&](FT_Face face) {
    return (face->family_name && name == face->family_name) || (face->style_name && style == face->style_name);
  };
  if (fits(m_face.get())) return;
  // FreeType keeps the number of named instances in the upper 16 bits of style_flags. Instances
  // count from 1 and go into the same bits of the index; 0 there is the default.
  const FT_Long num_instances = m_face->style_flags >> 16;
  for (FT_Long i = 1; i <= num_instances; ++i) {
    FaceHandle instance = engine.OpenFace(m_data->Bytes(), index | i << 16);
    if (!fits(instance.get())) continue;
    m_face = std::move(instance);
    return;
  }
}

// Leaves a Unicode map that FreeType chose itself. After this call a map is selected, which
// ReadCharCodes relies on.
void FreeTypeFace::SelectCharmap() {
  FT_Face face = m_face.get();
  if (face->charmap && face->charmap->encoding == FT_ENCODING_UNICODE) return;
  FT_CharMap map = ChooseCharmap(face);
  if (!map) throw FreeTypeException("Unable to select UC2 or symbol Charmap", __FILE__, __LINE__, 0);
  Check(FT_Set_Charmap(face, map), "FT_Set_Charmap(mFace, mFace->charmaps[best_index])", __LINE__);
}

// 0 means that this is no symbol font. A known name decides first; otherwise a Microsoft symbol
// map is enough, even if another map is selected.
void FreeTypeFace::FindSymbolPage(const std::string& name) {
  m_symbol_page = FontSupport::GetSymbolPageOfFont(name);
  if (m_symbol_page == 0 && std::any_of(m_face->charmaps, m_face->charmaps + m_face->num_charmaps, IsSymbolMap))
    m_symbol_page = kSymbolPage;
}

// The coverage depends on the remapping and on the symbol page, so it is read again. A reference
// that GetCoverage gave out earlier ends here.
void FreeTypeFace::SetRemapping(Remapping remapping) {
  m_remapping = std::move(remapping);
  m_coverage.reset();
  if (m_symbol_page == 0 && !m_remapping.name.empty()) FindSymbolPage(m_remapping.name);
}

uint32_t FreeTypeFace::GetGlyphIndex(uint32_t code) const {
  // The font may be addressed by a page of its own, while its glyphs are looked up on kSymbolPage;
  // the low byte stays the same.
  if (m_symbol_page != 0 && (code & ~0xFFu) == m_symbol_page) code = kSymbolPage | (code & 0xFF);
  return With([code](FT_Face face) {
    const FT_UInt glyph = FT_Get_Char_Index(face, code);
    // A damaged map can name glyphs that the font doesn't have. They become 0, the missing glyph.
    return glyph < static_cast<FT_ULong>(face->num_glyphs) ? glyph : 0;
  });
}

// Private codes are reduced to their low byte; what is still above 0xFF is an ordinary character
// and is returned as it is. With a range of first 0x41, count 3 and target 0x3B1, code 0x42
// becomes 0x3B2. Codes in no range go to the symbol page.
uint32_t FreeTypeFace::MapSymbolCode(uint32_t code) const noexcept {
  if (FontSupport::IsPrivateUse(code)) code &= 0xFF;
  if (code > 0xFF) return code;
  // Subtracting before comparing avoids an overflow of first + count.
  for (const Remapping::Range& range : m_remapping.ranges)
    if (code >= range.first && code - range.first < range.count) return range.target + code - range.first;
  return kSymbolPage | code;
}

// Read once, under the lock, and kept until SetRemapping. ReadCoverage uses the face directly
// because the lock is already held.
const CoverageRanges& FreeTypeFace::GetCoverage() const {
  std::lock_guard lock(m_lock);
  if (!m_coverage) m_coverage = ReadCoverage();
  return *m_coverage;
}

CoverageRanges FreeTypeFace::ReadCoverage() const {
  std::vector<uint32_t> codes;
  codes.reserve(m_face->num_glyphs + 34);
  // Control characters and blanks count as covered whether or not the font has glyphs for them, so
  // they don't force a change of font. With the two codes below they make the 34 reserved above.
  for (uint32_t c = 1; c <= 0x20; ++c) codes.push_back(c);
  codes.insert(codes.end(), {0xA0, 0xFEFF});

  const auto add = [&](uint32_t c) {
    codes.push_back(c);
    // A symbol font is found by the plain code and by both pages: 0x41 also adds the low byte 0x41
    // on m_symbol_page and on kSymbolPage. This may add duplicates.
    if (m_symbol_page == 0 || !(c < 0x100 || FontSupport::IsPrivateUse(c))) return;
    codes.push_back(m_symbol_page | (c & 0xFF));
    codes.push_back(kSymbolPage | (c & 0xFF));
  };
  if (m_remapping.ranges.empty()) {
    CoverageRanges ranges;  // a font for everything has a million characters: they are no list of codes
    FT_UInt glyph;
    // FreeType lists the codes in ascending order, which lets neighbours merge into ranges at
    // once. Glyph 0 marks the end.
    for (FT_ULong c = FT_Get_First_Char(m_face.get(), &glyph); glyph != 0;
         c = FT_Get_Next_Char(m_face.get(), c, &glyph))
      if (m_symbol_page != 0)
        add(static_cast<uint32_t>(c));
      else if (c != 0)
        ranges.AppendMerged({static_cast<uint32_t>(c), 1});
    std::ranges::sort(codes);
    ranges.Union(CoverageRanges::FromSortedCodePoints(codes));
    return ranges;
  }
  // With a remapping, its ranges alone say what is covered; the font's own map isn't asked.
  for (const Remapping::Range& range : m_remapping.ranges)
    for (uint32_t i = 0; i < range.count; ++i) add(range.first + i);
  std::ranges::sort(codes);
  return CoverageRanges::FromSortedCodePoints(codes);
}

// 0 when no character leads to the glyph. When several do, the one with the highest code in the
// map is returned, as later entries overwrite earlier ones.
uint32_t FreeTypeFace::GetCharCodeForGlyph(uint32_t glyph) const {
  std::lock_guard lock(m_lock);
  if (!m_char_codes) ReadCharCodes();
  const auto found = m_char_codes->find(glyph);
  return found == m_char_codes->end() ? 0 : found->second;
}

void FreeTypeFace::ReadCharCodes() const {
  // The table is created before the early return below, so a symbol font without a known encoding
  // is examined once and then gives 0 for each glyph.
  auto& codes = m_char_codes.emplace();
  const FontSupport::EncodingTable* table = nullptr;
  if (m_face->charmap->encoding == FT_ENCODING_MS_SYMBOL) {
    table = FontSupport::GetSymbolTable(FontSupport::GetSymbolFontNumber(m_family_name));
    if (!table) return;
  }
  codes.reserve(m_face->num_glyphs);
  FT_UInt glyph;
  // In a symbol font the code is only a position; the table tells which character is drawn there.
  // Entries without a character are skipped.
  for (FT_ULong c = FT_Get_First_Char(m_face.get(), &glyph); glyph != 0; c = FT_Get_Next_Char(m_face.get(), c, &glyph))
    if (const uint32_t character = table ? (*table)[c] : c) codes[glyph] = character;
}

// The scale for GetGlyphPath and GetGlyphAdvance: an advance of 1139 at 2048 units is 0.556 em.
uint32_t FreeTypeFace::GetUnitsPerEm() const noexcept { return m_face->units_per_EM; }

// False when the glyph can't be loaded or has no outline; the path is cleared beforehand and stays
// empty then.
bool FreeTypeFace::GetGlyphPath(uint32_t glyph, bool cubic_only, GlyphOutline& path) const {
  path.Clear();
  return With([&](FT_Face face) {
    if (FT_Load_Glyph(face, glyph, kUnscaled) != 0 || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return false;
    return AppendOutline(face->glyph->outline, cubic_only, path);
  });
}

std::optional<double> FreeTypeFace::GetGlyphAdvance(uint32_t glyph) const {
  return With([glyph](FT_Face face) -> std::optional<double> {
    if (FT_Load_Glyph(face, glyph, kUnscaled) != 0) return {};
    return face->glyph->metrics.horiAdvance;
  });
}

// Fills the face's single glyph slot, which the next load overwrites. The caller holds the lock
// until it is done with the outline.
void FreeTypeFace::LoadGlyph(uint32_t glyph) const {
  Check(FT_Load_Glyph(m_face.get(), glyph, kLoadFlags), "FT_Load_Glyph(mFace, long_index, flags|flags_in)", __LINE__);
}

// Calls span(row, x, length, coverage); rows grow downwards.
template <class Span>
void FreeTypeFace::RenderSpans(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y, Span span) const {
  FT_Raster_Params params{};
  // In direct mode FreeType calls back with spans instead of filling a bitmap. No clip box is set,
  // so rows and columns may be negative and the receiver has to clip.
  params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT;
  params.user = &span;
  params.gray_spans = [](int scanline, int count, const FT_Span* spans, void* user) {
    for (const FT_Span& s : std::span(spans, count)) (*static_cast<Span*>(user))(-scanline, s.x, s.len, s.coverage);
  };
  std::lock_guard lock(m_lock);
  for (const ShapedGlyph& glyph : glyphs) {
    if (glyph.glyph == ShapedGlyph::kNoGlyph) continue;
    LoadGlyph(glyph.glyph);
    // Moves the outline in the slot itself. That doesn't add up, since each glyph is loaded
    // afresh, even when it repeats.
    FT_Outline_Translate(&m_face->glyph->outline, glyph.x + x, glyph.y + y);
    Check(FT_Outline_Render(m_face->glyph->library, &m_face->glyph->outline, &params),
          "FT_Outline_Render( mLibrary->get(), &mFace->glyph->outline, &rp)", __LINE__);
  }
}

void FreeTypeFace::RenderGlyphs(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y, const GlyphBitmap& bitmap,
                                const unsigned char (&color)[3]) const {
  RenderSpans(glyphs, x, y, [&](int row, int start, int length, uint32_t coverage) {
    if (row < 0 || row >= static_cast<int64_t>(bitmap.height)) return;
    // Clips the span to the row: start -3 with length 10 paints the pixels 0 to 6.
    const int64_t end = std::min<int64_t>(start + length, bitmap.width);
    unsigned char* p = bitmap.pixels + size_t{bitmap.stride} * row + 4 * size_t(std::max(start, 0));
    for (int64_t i = std::max(start, 0); i < end; ++i, p += 4) {
      for (int c = 0; c < 3; ++c)
        p[c] = static_cast<unsigned char>((p[c] * (255 - coverage) + color[c] * coverage + 128) >> 8);
      // The fourth byte keeps the strongest coverage, so overlapping glyphs don't add up there.
      p[3] = std::max(p[3], static_cast<unsigned char>(coverage));
    }
  });
}

// Bounds of the outline points in 1/64 pixel, without rendering. Control points off the curve
// count too, so the box can be larger than the ink.
GlyphBox FreeTypeFace::GetOutlineBounds(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y) const {
  FT_BBox all{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
  {
    std::lock_guard lock(m_lock);
    for (const ShapedGlyph& glyph : glyphs) {
      if (glyph.glyph == ShapedGlyph::kNoGlyph) continue;
      LoadGlyph(glyph.glyph);
      const FT_Outline& outline = m_face->glyph->outline;
      for (const FT_Vector& point : std::span(outline.points, outline.n_points)) {
        const FT_Pos px = point.x + glyph.x - x, py = point.y + glyph.y - y;
        all = {std::min(all.xMin, px), std::min(all.yMin, py), std::max(all.xMax, px), std::max(all.yMax, py)};
      }
    }
  }
  // The outline's y grows upwards and the box's downwards: yMax 640 and yMin -128 give top -640
  // and height 768. Without points the start values fail this test, and so does an outline without
  // width or height.
  if (all.xMin < all.xMax && all.yMin < all.yMax)
    return {static_cast<int32_t>(all.xMin), static_cast<int32_t>(-all.yMax), static_cast<int32_t>(all.xMax - all.xMin),
            static_cast<int32_t>(all.yMax - all.yMin)};
  return m_is_box_font ? GetLineBox(glyphs, x, y) : GlyphBox{};
}

// Renders without drawing, to find the pixels that get ink. The right and bottom edges are
// exclusive: a span at row -2 from 3 with length 4 gives the box 3, -2, 4, 1. The box font is
// measured by its line instead.
GlyphBox FreeTypeFace::GetInkBounds(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y) const {
  if (m_is_box_font) return GetLineBox(glyphs, x, y);
  int left = INT32_MAX, top = INT32_MAX, right = INT32_MIN, bottom = INT32_MIN;
  RenderSpans(glyphs, x, y, [&](int row, int start, int length, uint32_t coverage) {
    if (coverage == 0) return;
    left = std::min(left, start);
    right = std::max(right, start + length);
    top = std::min(top, row);
    bottom = std::max(bottom, row + 1);
  });
  return left < right ? GlyphBox{left, top, right - left, bottom - top} : GlyphBox{};
}

// The room that the line takes, in 1/64 pixel
GlyphBox FreeTypeFace::GetLineBox(std::span<const ShapedGlyph> glyphs, int32_t x, int32_t y) const {
  if (glyphs.empty()) return {};
  const ShapedGlyph& last = glyphs.back();
  return With([&](FT_Face face) -> GlyphBox {
    const FT_Size_Metrics& metrics = face->size->metrics;
    // The descender is negative below the baseline, so subtracting it adds to the height: 900 and
    // -200 make 1100.
    return {x, static_cast<int32_t>(y - metrics.ascender), last.x + last.advance + last.extra,
            static_cast<int32_t>(metrics.ascender - metrics.descender)};
  });
}

FaceSize FreeTypeFace::GetSize() const {
  std::lock_guard lock(m_lock);
  // One number can't tell two different sizes, so 0 stands for them. Clone passes this on.
  return {m_width == m_height ? m_width : 0, m_resolution};
}

// Sizes are in 1/64 point: 768 is 12 points, or 16 pixels at 96 dpi. An unchanged size returns
// early and so keeps the shaper's font.
void FreeTypeFace::SetCharSize(uint32_t width, uint32_t height) {
  std::lock_guard lock(m_lock);
  if (width == m_width && height == m_height) return;
  m_width = width;
  m_height = height;
  ApplySize();
}

void FreeTypeFace::SetResolution(uint32_t resolution) {
  std::lock_guard lock(m_lock);
  if (resolution == m_resolution) return;
  m_resolution = resolution;
  ApplySize();
}

// Expects the lock to be held. The shaper's font was made for the old scale and is dropped;
// whoever still holds it keeps the object alive.
void FreeTypeFace::ApplySize() {
  Check(FT_Set_Char_Size(m_face.get(), m_width, m_height, m_resolution, m_resolution),
        "FT_Set_Char_Size(mFace, mWidth, mHeight, mResolution, mResolution)", __LINE__);
  m_shaper_font.reset();
}

// Made on first use after each change of size. It is given the font data along with the face.
std::shared_ptr<const ShaperFont> FreeTypeFace::GetShaperFont() const {
  std::lock_guard lock(m_lock);
  if (!m_shaper_font) m_shaper_font = std::make_shared<ShaperFont>(m_face.get(), m_data);
  return m_shaper_font;
}

// Macintosh names are looked for before Microsoft ones, and they differ in form: the former are
// copied byte by byte, the latter decoded from UTF-16. A font without such a name gets one from
// family and style, as in "Arial-Bold".
std::string FreeTypeFace::GetPostScriptName() const {
  std::lock_guard lock(m_lock);
  FT_Face face = m_face.get();
  if (FT_IS_SFNT(face)) {
    for (FT_UShort platform : {TT_PLATFORM_MACINTOSH, TT_PLATFORM_MICROSOFT}) {
      for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count(face); ++i) {
        FT_SfntName name;
        Check(FT_Get_Sfnt_Name(face, i, &name), "FT_Get_Sfnt_Name(mFace, i, &fn)", __LINE__);
        if (name.name_id != TT_NAME_ID_PS_NAME || name.platform_id != platform) continue;
        if (platform == TT_PLATFORM_MICROSOFT) return TextOf(name);
        return StringRef(name.string, name.string_len).ToStdString();
      }
    }
  }
  return m_style_name.empty() ? m_family_name : m_family_name + '-' + m_style_name;
}

// Adds to `info` and leaves its weight and slant alone. Some fixed-width fonts don't set the flag,
// so "Mono" in the name counts as well.
void FreeTypeFace::GetFaceInfo(FontFaceInfo& info) const {
  info.family = GetFullName();
  info.AddCoverage(GetCoverage());
  if (FT_IS_FIXED_WIDTH(m_face.get()) || info.family.find("Mono") != std::string::npos)
    info.style_flags |= FontSupport::e_monospace;
}

// The OS/2 table has the exact weight class; without it only bold and regular can be told apart.
int32_t FreeTypeFace::GetWeight() const {
  if (const TT_OS2* table = GetOS2Table()) return table->usWeightClass;
  return m_face->style_flags & FT_STYLE_FLAG_BOLD ? 700 : 400;
}

bool FreeTypeFace::NeedsSyntheticBold(const FontFaceInfo& request) const {
  if (request.request_flags & FontSupport::e_no_synthetic_bold) return false;
  FontFaceInfo named;
  named.ReadStyleWords(StringRef(m_style_name).Split(' '));
  const int32_t told = GetWeight(), by_name = FontSupport::WeightOfCode(named.WeightCode());
  // Of the table and the style name, the one further from 400 is believed: "Bold" with a class of
  // 400 counts as 700 and needs no synthetic bold for code 6. A style name without a weight counts
  // as 500. On a tie the table wins.
  const int32_t weight = std::abs(by_name - 400) > std::abs(told - 400) ? by_name : told;
  const uint32_t wanted = request.WeightCode();
  // Codes 5 to 7 are satisfied from 600 on, 8 and 9 from 900 on; lighter requests need nothing.
  return (wanted >= 5 && wanted <= 7 && weight < 600) || (wanted >= 8 && wanted <= 9 && weight < 900);
}

FontFormat FreeTypeFace::GetFontFormat() const {
  // The position in this list is the value of the FontFormat, so the order must follow the enum.
  constexpr StringRef kFormats[] = {"",        "TrueType",   "Type 1", "BDF", "PCF",
                                    "Type 42", "CID Type 1", "CFF",    "PFR", "Windows FNT"};
  const StringRef name = With([](FT_Face face) { return FT_Get_Font_Format(face); });
  const auto* found = std::ranges::find(kFormats, name);
  return found == std::end(kFormats) ? FontFormat::kUnknown : static_cast<FontFormat>(found - kFormats);
}

// Null when the font has no such table. The table belongs to the face and is gone with it.
const TT_OS2* FreeTypeFace::GetOS2Table() const {
  return With([](FT_Face face) { return static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2)); });
}

// Tells whether the GPOS table has lookups at all, from its header alone. Bytes 8 and 9 hold the
// offset of the lookup list, which begins with its count. With 0x01 0x2C the offset is 300, so the
// table needs at least 302 bytes.
bool FreeTypeFace::HasGPOSLookups() const {
  return With([](FT_Face face) {
    const auto read = [face](FT_Long offset, unsigned char(&bytes)[2]) {
      FT_ULong length = 2;
      return FT_Load_Sfnt_Table(face, kGPOS, offset, bytes, &length) == 0;
    };
    FT_ULong length = 0;
    // Without a buffer, and with length 0, FreeType only reports the size of the table.
    if (FT_Load_Sfnt_Table(face, kGPOS, 0, nullptr, &length) != 0 || length < 10) return false;
    unsigned char bytes[2];
    if (!read(8, bytes)) return false;
    const FT_ULong lookups = bytes[0] << 8 | bytes[1];
    return lookups != 0 && lookups + 1 < length && read(lookups, bytes) && (bytes[0] || bytes[1]);
  });
}

// Asks the library for a face of the same font at another resolution; 0 keeps the present one. The
// font data is shared, not read again.
std::shared_ptr<FreeTypeFace> FreeTypeFace::Clone(FreeTypeLibrary& library, uint32_t resolution) const {
  FontFaceInfo info;
  GetFaceInfo(info);
  const FaceSize size = GetSize();
  FaceRequest request = m_request;
  return library.GetFace(request, info, {size.size, resolution ? resolution : size.resolution}, m_data,
                         m_remapping.ranges.empty() ? nullptr : &m_remapping);
}

}  // namespace qox::FT
