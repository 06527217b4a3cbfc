// Makes the pages of a document one by one, while a viewer shows those that are there.
#pragma once

#include "base/core/RefCounted.h"

namespace qox::SDF {
class Document;
}

namespace qox::View {

class iPageProducer {
public:
  virtual ~iPageProducer() = default;
  virtual RefPtr<SDF::Document> GetDocument() = 0;
  virtual uint32_t MakePage() = 0;  // how many there are then. It locks the document itself while it changes it.
  virtual bool IsFinished() = 0;    // also when it has failed or was cancelled
  virtual void Cancel() = 0;        // any thread may call it
};

}  // namespace qox::View
