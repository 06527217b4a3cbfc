#include "tools/content/TextKey.h"

namespace qox::PDF {

std::string GetTextKey(const Element& text) {
  const Matrix2D &ctm = text.GetCTM(), &place = text.GetTextMatrix();
  const CharIterator first = text.GetCharIterator();
  const bool is_empty = first == text.GetCharIteratorEnd();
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
  key.append(reinterpret_cast<const char*>(&font), sizeof font);
  const StringRef codes = text.GetTextData();
  return key.append(codes.data(), codes.size());
}

}  // namespace qox::PDF
