// Direct objects that their containers let go, and security handlers that others replaced, kept until the document
// closes: whoever opened it may still have them in hand, as programs in Java do, where nobody says when something was
// used for the last time.
//
//   doc.Part<KeptObjects>();  keeps them from now on
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"

namespace qox::SDF {

class KeptObjects final : public DocPart {
public:
  explicit KeptObjects(Document&) {}
  void Keep(ObjHolder object) {
    std::lock_guard lock(m_mutex);
    m_objects.push_back(std::move(object));
  }
  void Keep(std::unique_ptr<SecurityHandler> handler) {
    std::lock_guard lock(m_mutex);
    m_handlers.push_back(std::move(handler));
  }

private:
  std::mutex m_mutex;
  std::vector<ObjHolder> m_objects;
  std::vector<std::unique_ptr<SecurityHandler>> m_handlers;
};

// A container that lets go of a child calls this. One that ends itself calls DeleteOrUnlink.
void LetGo(Obj* object);

}  // namespace qox::SDF
