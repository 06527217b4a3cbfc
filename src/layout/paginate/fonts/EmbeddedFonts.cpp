#include "layout/paginate/fonts/EmbeddedFonts.h"

#include "base/text/Unicode.h"

namespace qox::Layout {

EmbeddedFonts::Key EmbeddedFonts::MakeKey(StringRef name, bool bold, bool italic) {
  Key key{{}, bold, italic};
  while (!name.empty()) {
    const uint32_t lower = Uni::LowerCase(name.PopFrontCodePoint());
    key.name += Uni::FromUTF32(&lower, 1, false);
  }
  if (bold && key.name.ends_with(" bold")) key.name.resize(key.name.size() - 5);
  return key;
}

void EmbeddedFonts::Add(StringRef name, bool bold, bool italic, std::shared_ptr<const FT::FontData> data) {
  auto& font = m_fonts[MakeKey(name, bold, italic)];
  if (data && !data->Bytes().empty()) font = std::move(data);
}

std::shared_ptr<const FT::FontData> EmbeddedFonts::Find(StringRef name, bool bold, bool italic) const {
  Key key = MakeKey(name, bold, italic);
  for (const auto& [has_weight, has_slant] :
       {std::pair(bold, italic), {bold, false}, {false, italic}, {false, false}}) {
    key.bold = has_weight;
    key.italic = has_slant;
    if (const auto found = m_fonts.find(key); found != m_fonts.end() && found->second) return found->second;
  }
  return nullptr;
}

std::shared_ptr<FT::FreeTypeFace> EmbeddedFontProvider::FindFace(const FontSupport::FontFaceInfo& wanted,
                                                                 FT::FaceSize size) {
  const bool bold = FontSupport::WeightOfCode(wanted.WeightCode()) >= 700;
  const auto data = m_fonts.Find(wanted.family, bold, wanted.IsItalic());
  if (!data) return nullptr;
  FT::FaceRequest request;
  request.data_name = "embed:" + wanted.family + ',' + (bold ? "b" : "") + (wanted.IsItalic() ? "i" : "");
  return m_library.GetFace(request, wanted, size, data);
}

}  // namespace qox::Layout
