// A font program, opened with FreeType. Outlines and advances are computed once a glyph and read without any lock from
// then on, so threads that draw with one font don't wait for each other. All else takes the lock of the face.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "base/core/FlexVector.h"
#include "base/core/RefCountedBuffer.h"
#include "graphics/font/FreeTypeEngine.h"
#include "pdf/font/Font.h"

namespace qox::PDF::Fnt {

class FontProgram {
public:
  using Bytes = FlexVector<unsigned char, 0>;

  // An error when FreeType can't read it. An OpenType program that has CFF outlines but no character map is opened as
  // the CFF program in it, which has one.
  explicit FontProgram(Bytes bytes);
  explicit FontProgram(RefPtr<RefCountedLargeBuffer> shared);
  FontProgram(const FontProgram&) = delete;
  ~FontProgram();

  std::span<const unsigned char> GetBytes() const noexcept { return m_bytes; }
  uint32_t GetGlyphCount() const noexcept { return m_glyph_count; }
  uint32_t GetUnitsPerEm() const noexcept { return m_units_per_em; }  // never 0
  int GetAscender() const noexcept { return m_ascender; }
  int GetDescender() const noexcept { return m_descender; }
  int GetLineHeight() const noexcept { return m_line_height; }

  // In units of the font, with cubic curves; it lives as long as the program. Null without such a glyph; an error for
  // one that is a picture.
  const GlyphOutline* GetOutline(uint32_t glyph) const;
  // A copy. Curves that stay conic are read anew each time.
  bool GetOutline(uint32_t glyph, bool only_cubic, GlyphOutline& outline) const;
  bool HasValidOutline(uint32_t glyph) const;  // none that FreeType would draw with precautions

  std::optional<double> GetAdvance(uint32_t glyph) const;  // in units of the font
  std::optional<double> GetVerticalAdvance(uint32_t glyph) const;
  int GetTypoDescender() const;                     // above 0, for vertical writing
  uint32_t GetGlyphByName(const char* name) const;  // 0 when there is none
  std::vector<uint32_t> GetCharCodes() const;       // of the selected character map, ascending

  CharmapInfo GetCharmapInfo() const;

  // Calls `use` with the face while nobody else has it. Its size must stay. A kind of font may select a character map
  // before anybody else sees the program.
  template <class F>
  decltype(auto) WithFace(F&& use) const {
    std::lock_guard lock(m_lock);
    return std::forward<F>(use)(m_face.get());
  }

private:
  struct Glyph;
  struct GlyphPage;

  void Open();
  void TakeCFF();
  Glyph& GetSlot(uint32_t glyph) const;
  bool LoadOutline(uint32_t glyph, bool only_cubic, GlyphOutline& outline) const;

  Bytes m_own;
  RefPtr<RefCountedLargeBuffer> m_shared;
  std::span<const unsigned char> m_bytes;  // of one of these
  FT::FaceHandle m_face;                   // goes before the bytes
  uint32_t m_glyph_count = 0;
  uint32_t m_units_per_em = 1000;
  int m_ascender = 0, m_descender = 0, m_line_height = 0;
  mutable std::recursive_mutex m_lock;
  std::unique_ptr<std::atomic<GlyphPage*>[]> m_pages;
};

FontProgram::Bytes ReadProgram(const SDF::Obj& stream);
std::unique_ptr<FontProgram> OpenProgram(const SDF::Obj& stream);

void TransformOutline(GlyphOutline& outline, const Matrix2D& matrix);
// Makes a glyph of this advance as narrow as `wanted`, from its left edge on. One that is narrow enough stays, and so
// does every one when 0 is wanted.
void SqueezeOutline(GlyphOutline& outline, double wanted, double advance);

}  // namespace qox::PDF::Fnt
