/*
 * Packs the place of a text, its font and its codes into one string of raw bytes, made to be
 * compared and not read.
 */
#include "tools/content/TextKey.h"

#include "sdf/objects/Lookup.h"

namespace qox::PDF {

std::string GetTextKey(const Element& text) {
  const Matrix2D &ctm = text.GetCTM(), &place = text.GetTextMatrix();
  const CharIterator first = text.GetCharIterator();
  const bool is_empty = first == text.GetCharIteratorEnd();
  // Numbers must match to the last bit for keys to be equal. Text without characters has no first
  // position and takes 0.
  const double numbers[] = {ctm.m_a,
                            ctm.m_b,
                            ctm.m_c,
                            ctm.m_d,
                            ctm.m_h,
                            ctm.m_v,
                            place.m_a,
                            place.m_b,
                            place.m_c,
                            place.m_d,
                            place.m_h,
                            place.m_v,
                            text.GetGState().GetFontSize(),
                            is_empty ? 0 : first->x,
                            is_empty ? 0 : first->y};
  const SDF::Obj* const font = text.GetGState().GetFontObj();
  std::string key(reinterpret_cast<const char*>(numbers), sizeof numbers);
  // Copies of a page have the same fonts, but for those that stand in its own resources.
  const SDF::Indirect* const owner = font ? font->GetIndirect() : nullptr;
  // A font that is an indirect object itself goes by its address, so keys mean nothing once the
  // document is closed. One inside another object has a new address in each copy, so BaseFont
  // stands for it.
  if (!owner || owner->GetDirect(false) == font)
    key.append(reinterpret_cast<const char*>(&font), sizeof font);
  else if (const SDF::Obj* const name = SDF::FindName(font, SDF::N::BaseFont))
    key += name->GetName();
  const StringRef codes = text.GetTextData();
  return key.append(codes.data(), codes.size());
}

}  // namespace qox::PDF
