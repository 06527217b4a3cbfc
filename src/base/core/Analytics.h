// The one hook through which the library reports noteworthy conditions, such as a damaged file, to a client.
#pragma once

#include <mutex>

#include "base/core/RefCounted.h"

namespace qox {

class AnalyticsHandler : public RefCountedObject {
public:
  const char* GetTypeName() const noexcept override { return "AnalyticsHandler"; }
  // Runs on the thread that reports; several threads may report at once. It may install another handler.
  virtual int Handle(uint32_t code, const char* event, const char* detail) = 0;
};

// The installed handler, or none, for as long as the guard holds its lock.
class AnalyticsSlotGuard {
public:
  AnalyticsSlotGuard(std::mutex& mutex, RefPtr<AnalyticsHandler>& slot) : m_lock(mutex), m_slot(slot) {}
  RefPtr<AnalyticsHandler>& Slot() noexcept { return m_slot; }
  void Release() noexcept {
    if (m_lock) m_lock.unlock();
  }

private:
  std::unique_lock<std::mutex> m_lock;
  RefPtr<AnalyticsHandler>& m_slot;
};

AnalyticsSlotGuard LockAnalyticsHandlerSlot();

// Events that clients know: 3 "JNISignatureHandler", 4 "XRef reference loop", 5 "selected invalid page".
// What the handler throws as a std::exception is dropped.
void ReportAnalyticsEvent(uint32_t code, const char* event);

}  // namespace qox
