/*
 * Keeps a document's fonts by name and style, and opens faces from them. Add and AddLater fill the
 * map; Find walks the styles that ListSources gives, and GetData loads and checks a font when it
 * is first asked for. The provider turns the bytes found into a face, or returns null, so that
 * another provider can be asked.
 */
#include "layout/paginate/fonts/EmbeddedFonts.h"

#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

constexpr uint32_t Tag(StringRef name) {
  uint32_t tag = 0;
  for (const char c : name) tag = tag << 8 | static_cast<unsigned char>(c);
  return tag;
}

// Text in a font that was cut off would take its place, but nobody would see it.
bool HasLetters(std::span<const unsigned char> font) {
  constexpr size_t kHeader = 12, kRecord = 16;
  // Reads big-endian numbers without looking at the font's size; callers must make sure that the
  // bytes are there.
  const auto number = [&](size_t at, size_t bytes) {
    uint32_t value = 0;
    for (; bytes > 0; --bytes) value = value << 8 | font[at++];
    return value;
  };
  if (font.size() < kHeader) return false;
  // Other kinds, such as collections or packed fonts, can't be judged by this table list, so they
  // pass.
  if (const uint32_t kind = number(0, 4); kind != 0x10000 && kind != Tag("OTTO") && kind != Tag("true")) return true;
  const size_t end = kHeader + number(4, 2) * kRecord;
  // Three tables give an end of 12 + 3 * 16 = 60. The count comes from the file, so the size is
  // checked for every record as well.
  for (size_t at = kHeader; at < end && at + kRecord <= font.size(); at += kRecord) {
    const uint32_t tag = number(at, 4);
    // The first table with glyphs decides. Its offset and length are added in 64 bits, since a sum
    // that wrapped around could seem to fit.
    if (tag == Tag("glyf") || tag == Tag("CFF ") || tag == Tag("CFF2") || tag == Tag("CBDT"))
      return uint64_t{number(at + 8, 4)} + number(at + 12, 4) <= font.size();
  }
  return false;
}

}  // namespace

EmbeddedFonts::Key EmbeddedFonts::MakeKey(StringRef name, bool bold, bool italic) {
  Key key{{}, bold, italic};
  while (!name.empty()) {
    const uint32_t lower = Uni::LowerCase(name.PopFrontCodePoint());
    key.name += Uni::FromUTF32(&lower, 1, false);
  }
  // Bold "Arial Bold" becomes "arial", the same key as bold "Arial". Without the bold flag the
  // name stays whole.
  if (bold && key.name.ends_with(" bold")) key.name.resize(key.name.size() - 5);
  return key;
}

void EmbeddedFonts::Add(StringRef name, bool bold, bool italic, std::shared_ptr<const FT::FontData> data) {
  // Makes an entry even without data, which is what Contains finds. Data that was there before
  // stays unless there is new data.
  Source& font = m_fonts[MakeKey(name, bold, italic)];
  if (data && !data->Bytes().empty()) font = {std::move(data), nullptr};
}

void EmbeddedFonts::AddLater(StringRef name, bool bold, bool italic, Load load) {
  m_fonts[MakeKey(name, bold, italic)] = {nullptr, std::move(load)};
}

const std::shared_ptr<const FT::FontData>& EmbeddedFonts::Source::GetData() {
  // The loader is cleared before it runs, so it isn't called again even if it throws.
  if (load) data = std::exchange(load, nullptr)();
  // A font without letters is dropped for good, and Find goes on to the next style.
  if (data && !HasLetters(data->Bytes())) data = nullptr;
  return data;
}

std::vector<EmbeddedFonts::Font> EmbeddedFonts::GetFonts() const {
  std::vector<Font> fonts;
  for (auto& [key, font] : m_fonts) fonts.push_back({key.name, key.bold, key.italic, font.GetData()});
  return fonts;
}

// Unlike names of fonts, these must match in case, too.
const std::string* EmbeddedFonts::FindOtherName(const std::string& name) const {
  const auto found = m_other_names.find(name);
  return found == m_other_names.end() ? nullptr : &found->second;
}

std::vector<EmbeddedFonts::Source*> EmbeddedFonts::ListSources(StringRef name, bool bold, bool italic) const {
  std::vector<Source*> sources;
  Key key = MakeKey(name, bold, italic);
  // For bold italic: both, bold, italic, plain. For simpler styles some pairs are equal and list a
  // source twice, which changes nothing for Find or Contains. A style that wasn't wanted is never
  // added.
  for (const auto& [has_weight, has_slant] :
       {std::pair(bold, italic), {bold, false}, {false, italic}, {false, false}}) {
    key.bold = has_weight;
    key.italic = has_slant;
    if (const auto found = m_fonts.find(key); found != m_fonts.end()) sources.push_back(&found->second);
  }
  return sources;
}

std::shared_ptr<const FT::FontData> EmbeddedFonts::Find(StringRef name, bool bold, bool italic) const {
  for (Source* source : ListSources(name, bold, italic))
    if (const auto& data = source->GetData()) return data;
  return nullptr;
}

// Loads nothing, so it may be true where Find returns null.
bool EmbeddedFonts::Contains(StringRef name, bool bold, bool italic) const {
  return !ListSources(name, bold, italic).empty();
}

std::shared_ptr<FT::FreeTypeFace> EmbeddedFontProvider::FindFace(const FontSupport::FontFaceInfo& wanted,
                                                                 FT::FaceSize size) {
  const bool bold = FontSupport::WeightOfCode(wanted.WeightCode()) >= 700;
  const auto data = m_fonts.Find(wanted.family, bold, wanted.IsItalic());
  if (!data) return nullptr;
  FT::FaceRequest request;
  // Names the wanted style, not the one found: bold Arial is "embed:Arial,b" even if its data is
  // that of the plain font.
  request.data_name = "embed:" + wanted.family + ',' + (bold ? "b" : "") + (wanted.IsItalic() ? "i" : "");
  return m_library.GetFace(request, wanted, size, data);
}

}  // namespace qox::Layout
