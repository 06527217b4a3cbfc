#include "sdf/doc/SDFDoc.h"

#include "base/text/UString.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {

SDFDoc::SDFDoc() : m_impl(*this) {
  m_impl.xref.PushBack(new Indirect(m_impl, new Dict, 0, 0, 65535, Indirect::e_free, false));
}

Obj* SDFDoc::CreateIndirectArray(uint32_t capacity) { return m_impl.AddObj(new Array(capacity)); }
Obj* SDFDoc::CreateIndirectDict() { return m_impl.AddObj(new Dict); }

Obj* SDFDoc::CreateIndirectStream(const void* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain) {
  return FileStream::CreateIndirectHelper(*this, nullptr, data, size, std::move(filter_chain), nullptr, nullptr);
}
Obj* SDFDoc::CreateIndirectStream(Filters::FilterReader& data, std::unique_ptr<Filters::Filter> filter_chain) {
  return FileStream::CreateIndirectHelper(*this, &data, nullptr, 0, std::move(filter_chain), nullptr, nullptr);
}

Obj* SDFDoc::CreateAndAddReplacementFontDictToResourceDict(Obj* resources, const char* font_name) {
  if (!resources || !font_name) return nullptr;
  if (!m_replacement_font || !m_replacement_font->IsDict()) {  // undone, it is null
    m_replacement_font = CreateIndirectDict();
    m_replacement_font->PutName(N::Type, N::Font);
    m_replacement_font->PutName(N::Subtype, N::Type1);
    m_replacement_font->PutName("BaseFont", "Helvetica");
    m_replacement_font->PutName("Encoding", "WinAnsiEncoding");
  }
  Obj* fonts = resources->FindObj(N::Font);
  (fonts ? fonts : resources->PutDict(N::Font))->PutCopy(font_name, *m_replacement_font);
  return m_replacement_font;
}

}  // namespace qox::SDF
