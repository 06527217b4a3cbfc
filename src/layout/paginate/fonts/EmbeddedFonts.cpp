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
  Font& font = m_fonts[MakeKey(name, bold, italic)];
  if (data && !data->Bytes().empty()) font = {std::move(data), nullptr};
}

void EmbeddedFonts::AddLater(StringRef name, bool bold, bool italic, Load load) {
  m_fonts[MakeKey(name, bold, italic)] = {nullptr, std::move(load)};
}

const std::string* EmbeddedFonts::FindOtherName(const std::string& name) const {
  const auto found = m_other_names.find(name);
  return found == m_other_names.end() ? nullptr : &found->second;
}

std::shared_ptr<const FT::FontData> EmbeddedFonts::Find(StringRef name, bool bold, bool italic) const {
  Key key = MakeKey(name, bold, italic);
  for (const auto& [has_weight, has_slant] :
       {std::pair(bold, italic), {bold, false}, {false, italic}, {false, false}}) {
    key.bold = has_weight;
    key.italic = has_slant;
    const auto found = m_fonts.find(key);
    if (found == m_fonts.end()) continue;
    Font& font = found->second;
    if (font.load) font.data = std::exchange(font.load, nullptr)();
    if (font.data) return font.data;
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
