#include "editor/fonts/EditFonts.h"

#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/Usage.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;
using SDF::Obj;

constexpr size_t kMostFonts = 1024;

std::string GetFontName(const Obj& font) {
  const Obj* name = SDF::FindName(&font, N::BaseFont);
  if (!name) name = SDF::FindName(&font, N::Name);
  std::string text = name ? name->GetName() : "";
  constexpr size_t kTag = 7;  // "ABCDEF+"
  if (text.size() > kTag && text[kTag - 1] == '+') text.erase(0, kTag);
  return text;
}

// Of names without hyphens, what stands behind the family may be no style, but the maker's sign: "ArialMT"
FontSupport::FontFaceInfo GetFace(StringRef name) {
  if (!name.Contains('-') && !name.Contains(' ') && name.ConsumeSuffix("MT")) name.ConsumeSuffix("PS");
  return FontSupport::FontFaceInfo::FromName(name);
}

// Those in resources, and in the resources of their forms
class FontSearch {
public:
  std::vector<EditFont> fonts;

  void Add(const Obj* resources) {
    std::vector<const Obj*> waiting{resources};
    while (!waiting.empty() && fonts.size() < kMostFonts) {
      const Obj* const next = waiting.back();
      waiting.pop_back();
      if (!next || !m_seen.insert(next->GetDirect()).second) continue;
      if (const Obj* const list = SDF::FindDict(next, N::Font))
        for (const SDF::DictEntry entry : list->Entries()) AddFont(entry.value);
      if (const Obj* const list = SDF::FindDict(next, N::XObject))
        for (const SDF::DictEntry entry : list->Entries()) waiting.push_back(SDF::FindDict(entry.value, N::Resources));
    }
  }

private:
  void AddFont(Obj* font) {
    if (!font->IsDict() || !m_seen.insert(font->GetDirect()).second) return;
    const std::string name = GetFontName(*font);
    fonts.push_back({font, name, GetFace(name)});
  }

  std::set<const Obj*> m_seen;
};

}  // namespace

EditFonts::EditFonts(const PDFDoc& doc) : m_doc(doc.GetDocument()) {
  FontSearch search;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    if (page.Current().IsValid()) search.Add(page.Current().FindInheritedAttribute(N::Resources));
  m_fonts = std::move(search.fonts);
  std::ranges::stable_sort(m_fonts, {}, [](const EditFont& font) { return std::tie(font.face.family, font.name); });
}

const EditFont* EditFonts::FindVariant(StringRef name, bool is_bold, bool is_italic) const {
  const std::string family = GetFace(name).family;
  const auto found = std::ranges::find_if(m_fonts, [&](const EditFont& font) {
    return font.face.family == family && font.IsBold() == is_bold && font.IsItalic() == is_italic;
  });
  return found == m_fonts.end() ? nullptr : &*found;
}

std::optional<uint32_t> EditFonts::FindCode(const SDF::Obj& font, char32_t letter) const {
  std::call_once(m_codes_once, [this] { ReadCodes(); });
  const auto codes = m_codes.find(font.GetDirect());
  if (codes == m_codes.end()) return {};
  const auto code = codes->second.find(letter);
  return code == codes->second.end() ? std::nullopt : std::optional(code->second);
}

void EditFonts::ReadCodes() const {
  for (const auto& [object, used] : FindUsage(PDFDoc(RefPtr<SDF::Document>(&m_doc))).codes) {
    const Font font = Font::TryToRead(object);
    if (!font) continue;
    Codes& codes = m_codes[object->GetDirect()];
    for (const auto& [code, length] : used) {
      char16_t units[8];
      int32_t count = 0;
      if (!font.MapToUnicode(code, units, count)) continue;
      const std::u32string text = UString(units, count).ConvertToUtf32();
      if (text.size() == 1) codes.emplace(text[0], code);
    }
  }
}

}  // namespace qox::PDF::Editor
