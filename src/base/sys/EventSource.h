// Objects that announce events and objects that hear them. Neither side owns the other; whichever goes first takes
// itself off the other's list.
#pragma once

#include <mutex>
#include <vector>

#include "base/core/StringRef.h"

namespace qox {

class iEventSource;

class iEventHandler {
public:
  virtual ~iEventHandler();
  virtual void OnEvent(StringRef event) = 0;

  void AddSource(iEventSource& source);
  void RemoveSource(iEventSource& source);

private:
  std::mutex m_lock;  // never held while the peer is called
  std::vector<iEventSource*> m_sources;
};

class iEventSource {
public:
  virtual ~iEventSource();

  void AddHandler(iEventHandler& handler);
  void RemoveHandler(iEventHandler& handler);

protected:
  // The handlers that are registered at this moment. Whoever calls them sees to it that none is destroyed meanwhile.
  std::vector<iEventHandler*> GetHandlers();

private:
  std::mutex m_lock;  // never held while the peer is called
  std::vector<iEventHandler*> m_handlers;
};

}  // namespace qox
