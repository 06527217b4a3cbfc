// A font program, opened with FreeType. Outlines and advances are computed once a glyph and read without any lock from
// then on, so threads that draw with one font don't wait for each other. All else takes the lock of the face.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "pdf/font/Font.h"

using FT_Face = struct FT_FaceRec_*;

namespace qox::PDF::Fnt {

class FontProgram {
public:
  using Bytes = std::vector<unsigned char>;

  // An error when FreeType can't read it. An OpenType program that has CFF outlines but no character map is opened as
  // the CFF program in it, which has one.
  explicit FontProgram(Bytes bytes);
  ~FontProgram();

  const Bytes& GetBytes() const noexcept { return m_bytes; }
  uint32_t GetGlyphCount() const noexcept { return m_glyph_count; }
  uint32_t GetUnitsPerEm() const noexcept { return m_units_per_em; }  // never 0

  // In units of the font, curves cubic; it lives as long as the program. Null without such a glyph; an error for one
  // that is a picture.
  const GlyphOutline* GetOutline(uint32_t glyph) const;
  // The same with conic curves as they are, made anew each time.
  bool GetOriginalOutline(uint32_t glyph, GlyphOutline& outline) const;
  std::optional<double> GetAdvance(uint32_t glyph) const;  // in units of the font
  uint32_t GetGlyphByName(const char* name) const;         // 0 when there is none

  // Calls `use` with the face while nobody else has it. What it changes (charmap, size) must be put back.
  template <class F>
  decltype(auto) WithFace(F&& use) const {
    std::lock_guard lock(m_lock);
    return std::forward<F>(use)(m_face);
  }

private:
  struct Glyph;
  struct GlyphPage;

  void Open();
  Glyph* FindSlot(uint32_t glyph) const;

  Bytes m_bytes;
  FT_Face m_face = nullptr;
  uint32_t m_glyph_count = 0;
  uint32_t m_units_per_em = 1000;
  mutable std::recursive_mutex m_lock;
  std::unique_ptr<std::atomic<GlyphPage*>[]> m_pages;
};

}  // namespace qox::PDF::Fnt
