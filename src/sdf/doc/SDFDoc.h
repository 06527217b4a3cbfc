// The counted handle of a low-level document, held by everybody who works with it.
#pragma once

#include "base/core/RefCounted.h"
#include "sdf/doc/DocImpl.h"

namespace qox::SDF {

class SDFDoc : public RefCountedObject {
public:
  SDFDoc();  // a new document, with an empty trailer
  const char* GetTypeName() const noexcept override { return "SDFDoc"; }

  DocImpl& GetImpl() noexcept { return m_impl; }
  Obj* CreateIndirectArray(uint32_t capacity = 0);
  Obj* CreateIndirectDict();

private:
  DocImpl m_impl;
};

}  // namespace qox::SDF
