// The counted handle of a low-level document, held by everybody who works with it.
#pragma once

#include "base/core/RefCounted.h"
#include "sdf/doc/DocImpl.h"

namespace qox::SDF {

class SDFDoc : public RefCountedObject {
public:
  SDFDoc();  // a new document, with an empty trailer
  // Opened, see sdf/read/OpenDocument.h.
  explicit SDFDoc(const UString& path);
  // With `check_pages`, a file whose page tree leads nowhere is taken for damaged and searched for what it holds.
  explicit SDFDoc(std::unique_ptr<Filters::Filter> file, bool check_pages = false);
  const char* GetTypeName() const noexcept override { return "SDFDoc"; }

  DocImpl& GetImpl() noexcept { return m_impl; }
  Obj* CreateIndirectArray(uint32_t capacity = 0);
  Obj* CreateIndirectDict();
  // A stream with this data. The encoders of the chain, which may be null, compress it and give the stream its /Filter.
  Obj* CreateIndirectStream(const void* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain);
  Obj* CreateIndirectStream(Filters::FilterReader& data, std::unique_ptr<Filters::Filter> filter_chain);
  // Puts a font that every reader has into the /Font of a resource dictionary, for one that is missing there. Returns
  // the font, or null when a parameter is null.
  Obj* CreateAndAddReplacementFontDictToResourceDict(Obj* resources, const char* font_name);

private:
  DocImpl m_impl;
  Obj* m_replacement_font = nullptr;
};

}  // namespace qox::SDF
