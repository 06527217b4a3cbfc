// What every kind of font does. An implementation is shared by all handles and threads: its constructor reads the
// dictionary, and what is made later is made once (std::call_once) and never changes then.
//
// A Type 0 font has neither descriptor nor program. Questions about these go to its carrier, the descendant.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

#include "pdf/font/Font.h"
#include "pdf/font/FontProgram.h"
#include "pdf/font/OutlineBoxes.h"

namespace qox::PDF::PDFA {
class PDFAComplianceImpl;
}

namespace qox::PDF::Fnt {
class FontSubst;
}

namespace qox::PDF {

// What a substitute is asked for when the program of a composite font isn't embedded.
struct SubstGlyph {
  uint32_t value = 0;           // a character, or
  bool is_glyph_index = false;  // a glyph of the substitute
};

struct OutlineRequest {
  bool only_cubic = true;
  const Matrix2D* matrix = nullptr;
  bool is_glyph_index = false;  // the code is one of the program
  const SubstGlyph* subst = nullptr;
};

enum FontFlag : uint32_t {
  e_fixed_pitch = 1,
  e_serif = 1 << 1,
  e_symbolic = 1 << 2,
  e_nonsymbolic = 1 << 5,
  e_italic = 1 << 6,
  e_all_cap = 1 << 16,
  e_force_bold = 1 << 18
};

class FontImpl : public SDF::SharedResource {
public:
  static std::unique_ptr<FontImpl> CreateFromObj(SDF::Obj& dictionary);

  SDF::Obj* GetSDFObj() const override { return &m_dictionary; }
  SDF::Document* GetDoc() const override;

  virtual Font::Type GetType() const = 0;
  virtual bool IsSimple() const { return false; }
  virtual bool IsHorizontalMode() const = 0;
  virtual void SetHMode(bool) {}  // of descendants
  virtual const FontImpl& GetCarrier() const { return *this; }
  virtual StringRef GetName() const;
  virtual Font::StandardType1Font GetStandardType1FontType() const { return Font::e_null; }
  virtual Font::Encoding GetEncoding() const = 0;
  virtual StringRef GetOrdering() const { return {}; }

  // For descendants, codes are CIDs.
  virtual int32_t MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const;
  virtual uint32_t MapToCID(uint32_t code) const;
  virtual bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const = 0;
  virtual bool MapToCharcode(char16_t /*unit*/, uint32_t& /*code*/) const { return false; }
  virtual bool CanMapToByteEncoding(std::u16string_view /*text*/, bool /*line_ends_are_spaces*/) const { return false; }
  // The glyph of the program. False without a program.
  virtual bool GetGlyphIndex(uint32_t code, uint32_t& glyph) const;
  virtual bool HasIdentityCIDToGIDMap() const { return false; }
  // Puts it into the dictionary and reads it. Only while the document is locked for writing.
  virtual void SetToUnicode(SDF::Obj* /*to_unicode*/) {}

  virtual double GetWidth(uint32_t code, const SubstGlyph* subst = nullptr) const = 0;
  virtual double GetMaxWidth() const = 0;
  virtual double GetMissingWidth() const { return m_missing_width; }
  virtual double GetVerticalAdvance(uint32_t code, double& x, double& y) const;
  virtual double GetBuiltInWidth(uint32_t code) const;
  virtual uint32_t GetUnitsPerEm() const;
  virtual bool GetGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline, uint32_t* glyph) const;

  virtual bool IsCFF() const { return false; }
  virtual bool IsEmbedded() const { return m_is_embedded; }
  virtual StringRef GetEmbeddedFontName() const;
  virtual SDF::Obj* GetEmbeddedFont() const;
  virtual int32_t GetEmbeddedFontBufSize() const;

  virtual Matrix2D GetType3FontMatrix() const { return {}; }
  virtual SDF::Obj* GetType3GlyphStream(uint32_t /*code*/) const { return nullptr; }
  virtual Rect KeepType3GlyphsBox(const std::function<Rect()>& /*measure*/) const { return {}; }
  virtual Font GetDescendant() const;

  // What the dictionary says that has the descriptor; see GetCarrier
  SDF::Obj* GetDescriptor() const noexcept { return m_descriptor; }
  uint32_t GetFlags() const noexcept { return m_flags; }  // see FontFlag
  bool IsSymbolic() const noexcept { return (m_flags & (e_symbolic | e_nonsymbolic)) == e_symbolic; }
  StringRef GetFamilyName() const;
  double GetAscent() const;
  double GetDescent() const;
  Rect GetBBox() const;
  Rect GetBBoxForSelection() const;
  int GetWeight() const;  // 100 to 900
  // Thousandths, of a glyph of the program; -1 without a program, and an error for a glyph that it lacks.
  double GetGIDHorzAdvance(uint32_t glyph) const;
  double GetGIDVertAdvance(uint32_t glyph) const;
  double GetGIDDescender(uint32_t glyph) const;

  // Kept here, so that they go when the font changes
  OutlineBoxes& GetOutlineBoxes() const noexcept { return m_outline_boxes; }

  // Installed fonts that stand in for the program, beside the standard fonts.
  const Fnt::FontSubst& GetInstalledSubst() const;

  // The embedded program, opened at the first call; null when there is none or it can't be read.
  const Fnt::FontProgram* GetProgram() const;

protected:
  explicit FontImpl(SDF::Obj& dictionary);

  // The program has just been opened, and nobody else sees it yet: time to fill tables of glyphs.
  virtual void ProgramOpened(const Fnt::FontProgram&) {}
  void DropProgram() noexcept;                    // only while the font is made
  Font::StandardType1Font GetSubstitute() const;  // the nearest to this font
  // When nothing is embedded. An outline is squeezed to the width that the font has for the code.
  double GetSubstGlyphWidth(const SubstGlyph& glyph) const;
  bool GetSubstGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline) const;
  bool GetStandardGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline) const;
  uint32_t FindSubstCharacter(uint32_t code, const OutlineRequest& request) const;

  SDF::Obj& m_dictionary;
  SDF::Obj* m_descriptor = nullptr;
  uint32_t m_flags = 0;
  double m_missing_width = 0;
  double m_ascent = 950, m_descent = -350;  // thousandths of the size
  bool m_has_metrics = false;               // both come from the descriptor
  Rect m_bbox;

private:
  void ReadFontDescriptor();
  void CheckConformance() const;
  PDFA::PDFAComplianceImpl* GetConformanceLog() const;  // null when nobody checks
  void OpenProgram();
  std::string ReadFamilyName() const;

  std::string m_name;  // of a dictionary that has a string for it
  std::atomic<bool> m_is_embedded = false;
  std::once_flag m_program_once;
  std::unique_ptr<Fnt::FontProgram> m_program;
  mutable std::once_flag m_family_once, m_subst_once;
  mutable std::shared_ptr<const Fnt::FontSubst> m_subst;
  mutable std::string m_family;
  mutable std::atomic<int> m_substitute = -1;  // a standard font
  mutable OutlineBoxes m_outline_boxes;
};

}  // namespace qox::PDF
