// Which pictures of a document are still as they were when they were drawn, though other things have changed. Whoever
// comments a scanned page wants it back at once, and some pictures take half a second to decode.
//
// The document has to record its changes for that, so it only happens for those that are shown while they change.
#pragma once

#include <list>
#include <memory>
#include <mutex>

#include "sdf/doc/CacheIdentifier.h"
#include "sdf/doc/DocPart.h"

namespace qox::PDF {

class PictureVersions final : public SDF::DocPart {
public:
  explicit PictureVersions(SDF::Document&) {}

  // The same number as long as nothing has changed that the picture depends on.
  uint64_t Get(SDF::Obj& picture);

private:
  struct Known {
    std::unique_ptr<SDF::CacheIdentifier> source;
    uint64_t version;
    uint64_t checked;  // after so many changes of the document
  };
  std::mutex m_lock;
  std::list<Known> m_known;  // the one that was asked for last comes first
};

}  // namespace qox::PDF
