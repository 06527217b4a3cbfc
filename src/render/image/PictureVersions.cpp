/*
 * Numbers each picture by the document's count of changes when it was first listed or last found
 * stale, and keeps the 64 that were asked for last.
 */
#include "render/image/PictureVersions.h"

#include <algorithm>

#include "sdf/doc/Document.h"

namespace qox::PDF {

uint64_t PictureVersions::Get(SDF::Obj& picture) {
  constexpr size_t kMostKnown = 64;
  const uint64_t now = picture.RequireDoc().invalidator.CountChanges();
  const std::lock_guard lock(m_lock);
  const auto found = std::ranges::find(m_known, &picture, [](const Known& known) { return known.source->GetRoot(); });
  if (found == m_known.end()) {
    m_known.push_front({std::make_unique<SDF::CacheIdentifier>(picture), now, now});
    if (m_known.size() > kMostKnown) m_known.pop_back();
    return now;
  }
  m_known.splice(m_known.begin(), m_known, found);
  // An unchanged count proves that nothing has happened since the last call, which spares the
  // check of the source.
  if (found->checked != now && found->source->IsStale())
    *found = {std::make_unique<SDF::CacheIdentifier>(picture), now, now};
  found->checked = now;
  return found->version;
}

}  // namespace qox::PDF
