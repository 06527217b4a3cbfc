// The reader for callers who may change the elements that they get: see ShadowElement.h. Each call of Next returns the
// same object.
#pragma once

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/ShadowElement.h"

namespace qox::PDF {

class ElementReader final : public ElementReaderImpl {
public:
  Element* Next() override { return Shadow(ElementReaderImpl::Next()); }
  Element* Current() override { return Shadow(ElementReaderImpl::Current()); }

  // Of the content that is being read, or of what it lies in. Null when it is missing.
  SDF::Obj* FindResource(SDF::N category, SDF::Key name) const;
  SDF::Obj* FindFont(SDF::Key name) const;  // or the font that stands for a missing one

private:
  Element* Shadow(Element* element) {
    if (!element) return nullptr;
    m_shadow.SetElement(*element);
    return &m_shadow;
  }

  ShadowElement m_shadow;
};

}  // namespace qox::PDF
