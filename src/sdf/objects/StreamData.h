// The data of streams: whether they are the same, and how others share them.
#pragma once

#include "base/core/RefCountedBuffer.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

bool HasSameData(const Obj& a, const Obj& b);  // of two streams, decoded

// A new stream of data that nobody copies. They must never change.
Obj* CreateSharedStream(Document& doc, RefPtr<RefCountedLargeBuffer> data);
// Those of such a stream; null for others.
RefPtr<RefCountedLargeBuffer> FindSharedData(const Obj& stream);

}  // namespace qox::SDF
