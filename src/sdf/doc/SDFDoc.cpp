#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {

SDFDoc::SDFDoc() : m_impl(*this) {
  m_impl.xref.PushBack(new Indirect(m_impl, new Dict, 0, 0, 65535, Indirect::e_free, false));
}

Obj* SDFDoc::CreateIndirectArray(uint32_t capacity) { return m_impl.AddObj(new Array(capacity)); }
Obj* SDFDoc::CreateIndirectDict() { return m_impl.AddObj(new Dict); }

}  // namespace qox::SDF
