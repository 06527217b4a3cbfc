// Installed fonts that draw what neither the program of a font nor a standard font has: above all text of Asian fonts
// that isn't embedded, and Greek and Cyrillic letters.
#pragma once

#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "graphics/font/FreeTypeFace.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/FontSubstFiles.h"

namespace qox::PDF::Fnt {

// Describe a font for those who look for a substitute: by its name, which also tells of some fonts whether they have
// serifs or letters of one width, and by all that a font says of itself. What was stored in its dictionary goes before
// its own look.
FontSupport::FontFaceInfo GetRequestByName(StringRef name);
FontSupport::FontFaceInfo GetSubstRequest(const FontImpl& font);
Font::StandardType1Font FindNearestStandard(const FontSupport::FontFaceInfo& wanted);
void StoreSubstRequest(SDF::Obj& font, const FontSupport::FontFaceInfo& request);
void ClearSubstCache(SDF::Obj& font);  // the private entries that other versions keep widths in

constexpr FT::FaceSize kFaceSize = {64000, 72};  // a unit of the font's square is 1/1000 of that

class FontSubst {
public:
  struct Glyph {
    GlyphOutline outline;  // curves are cubic
    double advance;
  };

  // `file` is the one that the user wants for such text.
  FontSubst(FontSupport::FontFaceInfo request, bool is_horizontal, const FontFile& file = {});

  const FontSupport::FontFaceInfo& GetRequest() const noexcept { return m_request; }
  // Whether these fonts are nearer to the wanted one than a standard font: the user says so, one has its name, or it is
  // an Asian font.
  bool GoesFirst() const;
  // Whether the wanted font itself is installed: only there are the numbers of glyphs those that the document means.
  bool HasWantedFont() const;
  // Squeezed towards its left edge when it is wider than `width` thousandths; a width of 0 leaves it alone.
  bool GetGlyphPath(const SubstGlyph& wanted, double width, GlyphOutline& outline) const;
  // In thousandths of the size. It lives as long as this does; null when no installed font has the glyph.
  const Glyph* GetGlyph(const SubstGlyph& wanted) const;
  // What shows a character on the page of a symbol font: itself where the font is installed, or else an ordinary one.
  uint32_t ResolveSymbol(uint32_t character) const;
  // The font for the characters of the request, or the one that drew the first glyph; null when there is none.
  std::shared_ptr<FT::FreeTypeFace> GetFirstFace() const;

private:
  FontSupport::FontFaceInfo AskByName() const;
  // These need the lock.
  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontSupport::FontFaceInfo& request) const;
  std::shared_ptr<FT::FreeTypeFace> FindFaceFor(uint32_t character) const;
  std::unique_ptr<const Glyph> MakeGlyph(const SubstGlyph& wanted) const;

  const FontSupport::FontFaceInfo m_request;
  const bool m_is_horizontal;
  bool m_has_own_file = false;
  mutable std::once_flag m_order_once;
  mutable bool m_goes_first = false;
  mutable std::mutex m_lock;
  mutable std::vector<std::shared_ptr<FT::FreeTypeFace>> m_faces;  // in the order they were needed
  mutable bool m_has_sought_wanted = false;
  mutable std::shared_ptr<FT::FreeTypeFace> m_wanted_face;
  mutable std::unordered_map<uint64_t, std::unique_ptr<const Glyph>> m_glyphs;
};

enum class TextCodes { UTF16, GlyphIndices };

// Fonts by description, for text whose font isn't there to be embedded. A document has one font for equal descriptions.
// `name` is what the font is called, unless the description has more to say. The others take the text that the font
// shall be good for; null stands for any.
Font CreateSubstFont(SDF::Document& doc, const FontSupport::FontFaceInfo& request, StringRef name, TextCodes codes);
Font CreateSubstFont(SDF::Document& doc, const Font& like, const std::u16string* text);
Font CreateSubstFont(SDF::Document& doc, StringRef name, const std::u16string* text);
Font CreateSubstFont(SDF::Document& doc, const FontSupport::LogicalFont& description);

}  // namespace qox::PDF::Fnt
