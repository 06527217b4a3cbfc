// A reader for editors, who have some elements of a page replaced while it is read.
#pragma once

#include "pdf/content/ElementReaderImpl.h"

namespace qox::PDF {

// Operators are known by their place on the page, see Element::GetOperatorIndex.
class iElementFilter {
public:
  virtual ~iElementFilter() = default;
  virtual bool SkipOperator(int index) = 0;  // its element is left out
  // True when it has made the element, which comes next then.
  virtual bool SupplyElement(int index, ElementBuilderImpl& element) = 0;
};

class ElementReaderDynamicImpl final : public ElementReaderImpl {
public:
  iElementFilter* filter = nullptr;  // the caller's
  bool shows_all = false;            // skips nothing

  Element* Next() override {
    Element* element = ElementReaderImpl::Next();
    while (element && filter && !shows_all && filter->SkipOperator(element->GetOperatorIndex()))
      element = ElementReaderImpl::Next();
    return element;
  }

protected:
  bool ProcessNextOperator() override {
    if (ElementBuilderImpl* element = GetElement();
        element && filter && filter->SupplyElement(element->operator_index, *element))
      return true;
    return ElementReaderImpl::ProcessNextOperator();
  }
};

}  // namespace qox::PDF
