#include "base/core/Analytics.h"

#include <exception>

namespace qox {

AnalyticsSlotGuard LockAnalyticsHandlerSlot() {
  static std::mutex mutex;
  static auto& slot = *new RefPtr<AnalyticsHandler>;  // never freed: threads may report while the program ends
  return {mutex, slot};
}

void ReportAnalyticsEvent(uint32_t code, const char* event) {
  const RefPtr<AnalyticsHandler> handler = LockAnalyticsHandlerSlot().Slot();
  if (!handler) return;
  try {
    handler->Handle(code, event, "");
  } catch (const std::exception&) {  // a client's failure is not the reporter's
  }
}

}  // namespace qox
