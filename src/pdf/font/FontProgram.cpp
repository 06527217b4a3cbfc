/*
 * Reads glyph outlines and advances from one FreeType face, opened over bytes that the object owns
 * or shares. Opening settles the face and its metrics first, then allocates an empty table of
 * pages. A request for a cubic outline or an advance looks in its slot, and on a miss loads the
 * glyph under the lock and keeps the answer, failures included. The lock matters because each
 * FT_Load_Glyph overwrites the single glyph slot of the face, so results must be copied out before
 * it is released. The functions at the end turn PDF streams into programs and reshape finished
 * outlines.
 */
#include "pdf/font/FontProgram.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "io/streams/FilterRW.h"
#include "sdf/objects/StreamData.h"

namespace qox::PDF::Fnt {
namespace {

// Outlines are loaded at 1280 pixels to the em, so that programs which place parts of their glyphs by instructions get
// them right. FreeType counts 64 units to the pixel.
constexpr double kUnitsToEm = 1280 * 64;
constexpr FT_Int32 kUnscaled = FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP;

FT::FaceHandle OpenFace(std::span<const unsigned char> bytes) {
  QOX_REQUIRE(!bytes.empty(), "The font program is empty");
  FT::FaceHandle face = FT::GetFontLibrary()->GetEngine()->OpenFace(bytes);
  // Both sides are in 26.6 fixed point: 81920 is 1280 * 64, and at 72 dpi a point is a pixel. This
  // has to agree with kUnitsToEm, or every scaled outline comes out in the wrong size.
  FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_NOMINAL, 72, 72, 81920, 81920};
  if (const FT_Error error = FT_Request_Size(face.get(), &size))
    throw FT::FreeTypeException("FT_Request_Size(*aface, &req)", __FILE__, __LINE__, error);
  return face;
}

// With no buffer and a length of 0, FreeType only reports how long the table is. An absent table
// and an empty one both answer 0.
FT_ULong GetTableSize(FT_Face face, FT_ULong tag) {
  FT_ULong size = 0;
  return FT_Load_Sfnt_Table(face, tag, 0, nullptr, &size) ? 0 : size;
}

// Fonts without scalable outlines may leave units_per_EM at 0. Then the line's extent serves, so
// 800 and -200 make 1000, and a senseless pair falls back to 1000.
uint32_t GetUnits(const FT_FaceRec& face) {
  if (face.units_per_EM) return face.units_per_EM;
  return face.ascender > face.descender ? static_cast<uint32_t>(face.ascender - face.descender) : 1000;
}

// Instructions of some programs throw points about. True when nearly all lie outside of what the font says is its box.
bool IsDistorted(const FT_FaceRec& face, double scale) {
  const FT_BBox& box = face.bbox;
  const FT_Outline& outline = face.glyph->outline;
  // A box of zeros says nothing, so no glyph can be judged by it.
  if (!(box.xMin || box.yMin || box.xMax || box.yMax)) return false;
  const auto is_outside = [&](const FT_Vector& point) {
    // The cast drops the fraction, which forgives less than a unit: with xMax at 1000, a point at
    // 1000.9 still counts as inside.
    const auto x = static_cast<FT_Pos>(static_cast<double>(point.x) * scale);
    const auto y = static_cast<FT_Pos>(static_cast<double>(point.y) * scale);
    return x < box.xMin || x > box.xMax || y < box.yMin || y > box.yMax;
  };
  // The division is of integers: of 40 points more than 38 must lie outside, of 10 points all 10.
  // A glyph without points gives 0 > 0 and so is never distorted.
  return std::count_if(outline.points, outline.points + outline.n_points, is_outside) > 19 * outline.n_points / 20;
}

// The errors of the bytecode interpreter are numbered in one run; the one about hints lies apart
// from it.
bool IsInstructionError(FT_Error error) {
  return (error >= FT_Err_Invalid_Opcode && error <= FT_Err_Too_Many_Instruction_Defs) ||
         error == FT_Err_Too_Many_Hints;
}

// The scale answers what makes units of the font of the outline's numbers.
bool LoadGlyph(FT_Face face, uint32_t glyph, double units_per_em, double& scale) {
  // With 1000 units to the em this is 1000 / 81920, so an x of 40960 in the loaded outline becomes
  // 500.
  scale = units_per_em / kUnitsToEm;
  const FT_Error error = FT_Load_Glyph(face, glyph, FT_LOAD_NO_BITMAP);
  const bool is_fine = !error && !(face->glyph->format == FT_GLYPH_FORMAT_OUTLINE && IsDistorted(*face, scale));
  if (is_fine) return true;
  // Loading without hinting skips the instructions, so only their errors, or a distorted result,
  // are worth a second try.
  if (error && !IsInstructionError(error)) return false;
  // kUnscaled yields coordinates in font units already.
  scale = 1;
  return !FT_Load_Glyph(face, glyph, kUnscaled);
}

// Two marks far below what a font can give as an advance: not asked yet, and asked in vain. They
// are stored and compared as they are, never computed with.
constexpr double kUnknown = -1e300, kNoAdvance = -2e300;

// The address is the mark, not the content: a slot that points here was tried and has no outline.
// It is shared by all programs, so it must never be deleted.
const GlyphOutline& NoOutline() {
  static const GlyphOutline none;
  return none;
}

}  // namespace

// What is known so far of one glyph. A null outline means that nobody has asked for it, which
// differs from NoOutline(). The slot owns any other outline.
struct FontProgram::Glyph {
  ~Glyph() {
    if (outline != &NoOutline()) delete outline.load();
  }
  std::atomic<const GlyphOutline*> outline = nullptr;  // NoOutline() when there is none
  std::atomic<double> advance = kUnknown;
};
// Slots come in blocks of 64, so a font of many thousand glyphs takes memory only for the ranges
// that are really used.
struct FontProgram::GlyphPage {
  static constexpr uint32_t kSize = 64;
  Glyph glyphs[kSize];
};

// Members are initialised in the order of their declaration, so m_own already holds the bytes when
// m_bytes is made from it. Keep m_own declared first.
FontProgram::FontProgram(Bytes bytes) : m_own(std::move(bytes)), m_bytes(m_own.data(), m_own.size()) { Open(); }

// The buffer is read at once, so `shared` must not be null. Holding the reference keeps the span
// valid.
FontProgram::FontProgram(RefPtr<RefCountedLargeBuffer> shared)
    : m_shared(std::move(shared)), m_bytes(m_shared->data(), m_shared->size()) {
  Open();
}

void FontProgram::Open() {
  m_face = OpenFace(m_bytes);
  FT_FaceRec_* face = m_face.get();
  // This may replace the face, so it comes before any number is read from it.
  if (FT_IS_SFNT(face) && GetTableSize(face, TTAG_CFF) && !GetTableSize(face, TTAG_cmap)) TakeCFF();
  m_glyph_count = static_cast<uint32_t>(std::clamp<FT_Long>(m_face->num_glyphs, 0, 1 << 24));
  m_units_per_em = GetUnits(*m_face);
  m_ascender = m_face->ascender;
  m_descender = m_face->descender;
  m_line_height = m_face->height;
  // One page more than the quotient covers the remainder: 130 glyphs need pages 0 to 2. All
  // pointers start as null. The destructor walks the same range.
  m_pages = std::make_unique<std::atomic<GlyphPage*>[]>(m_glyph_count / GlyphPage::kSize + 1);
}

FontProgram::~FontProgram() {
  for (uint32_t i = 0; i <= m_glyph_count / GlyphPage::kSize; ++i) delete m_pages[i].load();
}

void FontProgram::TakeCFF() {
  FT_ULong size = GetTableSize(m_face.get(), TTAG_CFF);
  Bytes cff;
  cff.Resize(static_cast<uint32_t>(size));
  if (FT_Load_Sfnt_Table(m_face.get(), TTAG_CFF, 0, cff.data(), &size)) return;
  // The new face reads from the storage of `cff`, and the old face goes here, while its own bytes
  // are still there. Only then may m_own be replaced and m_shared let go. The move has to hand the
  // storage over, not copy it elsewhere.
  m_face = OpenFace({cff.data(), cff.size()});
  m_own = std::move(cff);
  m_bytes = {m_own.data(), m_own.size()};
  m_shared = nullptr;
}

// Finds the slot of a glyph, making its page when needed; glyph 130 is slot 2 of page 2. It needs
// no lock, but the caller must have checked the number against m_glyph_count.
FontProgram::Glyph& FontProgram::GetSlot(uint32_t glyph) const {
  std::atomic<GlyphPage*>& place = m_pages[glyph / GlyphPage::kSize];
  GlyphPage* page = place.load(std::memory_order_acquire);
  if (!page) {
    auto made = std::make_unique<GlyphPage>();
    // When two threads make the same page, one exchange wins. The loser's `page` receives the
    // winner's pointer, and its own page is freed with `made`.
    if (place.compare_exchange_strong(page, made.get())) page = made.release();
  }
  return page->glyphs[glyph % GlyphPage::kSize];
}

// The caller holds m_lock, since the outline is read from the face's slot after loading. Callers
// discard what `outline` holds when this answers false.
bool FontProgram::LoadOutline(uint32_t glyph, bool only_cubic, GlyphOutline& outline) const {
  double scale = 1;
  if (!LoadGlyph(m_face.get(), glyph, m_units_per_em, scale)) return false;
  // A glyph that is a picture throws rather than answering false, so nothing is kept for it and
  // the next request throws again.
  QOX_REQUIRE(m_face->glyph->format == FT_GLYPH_FORMAT_OUTLINE, "We don't have an outline at all");
  if (!AppendOutline(m_face->glyph->outline, only_cubic, outline)) return false;
  for (double& number : outline.points) number *= scale;
  return true;
}

const GlyphOutline* FontProgram::GetOutline(uint32_t glyph) const {
  if (glyph >= m_glyph_count) return nullptr;
  std::atomic<const GlyphOutline*>& kept = GetSlot(glyph).outline;
  const GlyphOutline* outline = kept.load(std::memory_order_acquire);
  if (!outline) {
    std::lock_guard lock(m_lock);
    // Another thread may have finished this glyph while we waited. The lock already orders the
    // two, so a relaxed load is enough.
    outline = kept.load(std::memory_order_relaxed);
    if (!outline) {
      auto made = std::make_unique<GlyphOutline>();
      outline = LoadOutline(glyph, true, *made) ? made.release() : &NoOutline();
      // Pairs with the acquiring load above: who sees the pointer also sees the points behind it.
      kept.store(outline, std::memory_order_release);
    }
  }
  return outline == &NoOutline() ? nullptr : outline;
}

bool FontProgram::GetOutline(uint32_t glyph, bool only_cubic, GlyphOutline& outline) const {
  outline.Clear();
  if (only_cubic) {
    // This overload takes the lock itself when it has to, and the kept outline never changes, so
    // copying it needs none.
    const GlyphOutline* kept = GetOutline(glyph);
    if (kept) outline = *kept;
    return kept;
  }
  std::lock_guard lock(m_lock);
  if (glyph < m_glyph_count && LoadOutline(glyph, false, outline)) return true;
  outline.Clear();
  return false;
}

bool FontProgram::HasValidOutline(uint32_t glyph) const {
  std::lock_guard lock(m_lock);
  double scale = 1;
  // The flags are those of the glyph just loaded, hence the lock over both steps.
  return glyph < m_glyph_count && LoadGlyph(m_face.get(), glyph, m_units_per_em, scale) &&
         !(m_face->glyph->outline.flags & (FT_OUTLINE_SMART_DROPOUTS | FT_OUTLINE_OVERLAP));
}

std::optional<double> FontProgram::GetAdvance(uint32_t glyph) const {
  if (glyph >= m_glyph_count) return std::nullopt;
  std::atomic<double>& kept = GetSlot(glyph).advance;
  double advance = kept.load(std::memory_order_relaxed);
  // Two threads may both get here and load the glyph twice; they store the same number. It stands
  // alone, with no data behind it, so relaxed access will do.
  if (advance == kUnknown) {
    std::lock_guard lock(m_lock);
    const bool is_loaded = !FT_Load_Glyph(m_face.get(), glyph, kUnscaled | FT_LOAD_IGNORE_GLOBAL_ADVANCE_WIDTH);
    advance = is_loaded ? static_cast<double>(m_face->glyph->metrics.horiAdvance) : kNoAdvance;
    kept.store(advance, std::memory_order_relaxed);
  }
  if (advance == kNoAdvance) return std::nullopt;
  return advance;
}

// Programs without vertical metrics have the height of a line instead.
std::optional<double> FontProgram::GetVerticalAdvance(uint32_t glyph) const {
  std::lock_guard lock(m_lock);
  FT_Face face = m_face.get();
  if (glyph >= m_glyph_count || FT_Load_Glyph(face, glyph, kUnscaled)) return std::nullopt;
  if (FT_HAS_VERTICAL(face)) return static_cast<double>(face->glyph->metrics.vertAdvance);
  // Null for programs without an OS/2 table, where the general metrics serve. A typographic
  // ascender of 880 and descender of -120 make 1000.
  const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
  return os2 ? std::abs(os2->sTypoAscender - os2->sTypoDescender) : std::abs(m_ascender - m_descender);
}

int FontProgram::GetTypoDescender() const {
  std::lock_guard lock(m_lock);
  const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(m_face.get(), FT_SFNT_OS2));
  return std::abs(os2 ? int{os2->sTypoDescender} : m_descender);
}

uint32_t FontProgram::GetGlyphByName(const char* name) const {
  std::lock_guard lock(m_lock);
  if (!FT_HAS_GLYPH_NAMES(m_face.get())) return 0;
  const uint32_t glyph = FT_Get_Name_Index(m_face.get(), name);
  // Index 0 is the glyph for missing characters, so it doubles as "not found". Numbers beyond the
  // clamped count are treated alike.
  return glyph < m_glyph_count ? glyph : 0;
}

std::vector<uint32_t> FontProgram::GetCharCodes() const {
  std::lock_guard lock(m_lock);
  std::vector<uint32_t> codes;
  FT_UInt glyph = 0;
  // The glyph ends the loop, not the code, because 0 can be a valid code. Without a selected
  // character map the first call already gives glyph 0.
  for (FT_ULong code = FT_Get_First_Char(m_face.get(), &glyph); glyph;
       code = FT_Get_Next_Char(m_face.get(), code, &glyph))
    if (glyph < m_glyph_count) codes.push_back(static_cast<uint32_t>(code));
  return codes;
}

CharmapInfo FontProgram::GetCharmapInfo() const {
  std::lock_guard lock(m_lock);
  CharmapInfo info;
  info.count = m_face->num_charmaps;
  for (int i = 0; i < info.count; ++i) {
    const FT_CharMapRec_& map = *m_face->charmaps[i];
    // Platform 3 is Windows, with encoding 0 for symbols and 1 for Unicode; platform 1 is
    // Macintosh, with 0 for Roman. A map of 3 and 10 counts only as other than symbol.
    const bool is_symbol = map.platform_id == 3 && map.encoding_id == 0;
    info.has_symbol |= is_symbol;
    info.has_others_than_symbol |= !is_symbol;
    info.has_unicode |= map.platform_id == 3 && map.encoding_id == 1;
    info.has_macintosh |= map.platform_id == 1 && map.encoding_id == 0;
  }
  return info;
}

// A few bytes of a hostile file can unpack to gigabytes.
FontProgram::Bytes ReadProgram(const SDF::Obj& stream) {
  constexpr size_t kMostBytes = 256 << 20;
  const auto data = stream.GetDecodedStream();
  FontProgram::Bytes bytes;
  // Each turn copies what the stream has ready before consuming it, and the limit is checked
  // before the copy, so `bytes` never grows past it.
  for (size_t count; (count = data->Size()); data->Consume(count)) {
    QOX_REQUIRE(bytes.size() + count <= kMostBytes, "The font program is too large");
    bytes.Append(data->Begin(), count);
  }
  return bytes;
}

std::unique_ptr<FontProgram> OpenProgram(const SDF::Obj& stream) {
  // Shared data is taken as it is; only without it is the stream decoded into bytes of the
  // program's own.
  if (auto shared = SDF::FindSharedData(stream)) return std::make_unique<FontProgram>(std::move(shared));
  return std::make_unique<FontProgram>(ReadProgram(stream));
}

void TransformOutline(GlyphOutline& outline, const Matrix2D& matrix) {
  for (size_t i = 0; i + 1 < outline.points.size(); i += 2) matrix.Mult(&outline.points[i], &outline.points[i + 1]);
}

void SqueezeOutline(GlyphOutline& outline, double wanted, double advance) {
  // Written as a negation so that NaN also leaves the outline alone. Past this line `advance` is
  // above 0 and can divide.
  if (!(wanted > 0 && wanted < advance) || outline.points.empty()) return;
  double left = outline.points[0];
  for (size_t i = 0; i < outline.points.size(); i += 2) left = std::min(left, outline.points[i]);
  // Only the even places, which are x. With 500 wanted of 1000 and a left edge at 100, an x of 900
  // becomes 100 + 800 * 0.5 = 500.
  for (size_t i = 0; i < outline.points.size(); i += 2)
    outline.points[i] = left + (outline.points[i] - left) * wanted / advance;
}

}  // namespace qox::PDF::Fnt
