/*
 * Keeps two lists of peers in step: each side changes its own list and, only if that changed
 * something, calls the other side. The call that comes back finds nothing left to do and ends the
 * exchange.
 */
#include "base/sys/EventSource.h"

#include <algorithm>

namespace qox {
namespace {

template <class Peer>
bool Add(std::mutex& lock, std::vector<Peer*>& peers, Peer* peer) {
  // The lock ends with this function. Held any longer, it would block the peer's call back, which
  // locks the same mutex on the same thread.
  std::lock_guard hold(lock);
  if (std::ranges::find(peers, peer) != peers.end()) return false;
  peers.push_back(peer);
  return true;
}

template <class Peer>
bool Remove(std::mutex& lock, std::vector<Peer*>& peers, Peer* peer) {
  std::lock_guard hold(lock);
  return std::erase(peers, peer) != 0;
}

template <class Peer>
Peer* TakeLast(std::mutex& lock, std::vector<Peer*>& peers) {
  std::lock_guard hold(lock);
  if (peers.empty()) return nullptr;
  Peer* last = peers.back();
  peers.pop_back();
  return last;
}

}  // namespace

// Each source is taken off the list before it is called, so its call back to RemoveSource stops at
// once.
iEventHandler::~iEventHandler() {
  while (iEventSource* source = TakeLast(m_lock, m_sources)) source->RemoveHandler(*this);
}

void iEventHandler::AddSource(iEventSource& source) {
  if (Add(m_lock, m_sources, &source)) source.AddHandler(*this);
}

void iEventHandler::RemoveSource(iEventSource& source) {
  if (Remove(m_lock, m_sources, &source)) source.RemoveHandler(*this);
}

iEventSource::~iEventSource() {
  while (iEventHandler* handler = TakeLast(m_lock, m_handlers)) handler->RemoveSource(*this);
}

void iEventSource::AddHandler(iEventHandler& handler) {
  if (Add(m_lock, m_handlers, &handler)) handler.AddSource(*this);
}

void iEventSource::RemoveHandler(iEventHandler& handler) {
  if (Remove(m_lock, m_handlers, &handler)) handler.RemoveSource(*this);
}

std::vector<iEventHandler*> iEventSource::GetHandlers() {
  std::lock_guard hold(m_lock);
  // Returns a copy, so the caller can go through it without the lock.
  return m_handlers;
}

}  // namespace qox
