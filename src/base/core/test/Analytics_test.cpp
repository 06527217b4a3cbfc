/*
 * Has four threads report 1000 events each to one handler, which throws on code 5 and removes
 * itself on its last expected call.
 */
#include "base/core/Analytics.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

namespace qox {
namespace {

struct Counter final : AnalyticsHandler {
  int Handle(uint32_t code, const char*, const char*) override {
    // The atomic increment lets exactly one call see 4000, whichever thread makes it.
    if (++calls == kCalls) LockAnalyticsHandlerSlot().Slot().reset();  // a handler may end its own time
    if (code == 5) throw std::runtime_error("client");
    return 0;
  }
  static constexpr int kCalls = 4000;
  std::atomic<int> calls = 0;
};

}  // namespace

TEST(Analytics, HandlerIsCalledByAllThreadsAndMayThrow) {
  ReportAnalyticsEvent(4, "nobody listens");
  // This reference keeps the counter alive for the final check after the slot is cleared.
  const RefPtr<Counter> counter = MakeRef<Counter>();
  LockAnalyticsHandlerSlot().Slot() = counter;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int n = 0; n < 1000; ++n) ReportAnalyticsEvent(4 + n % 2, "event");
    });
  }
  for (std::thread& thread : threads) thread.join();
  // Arrives after the slot was emptied; were it still delivered, the count would be 4001.
  ReportAnalyticsEvent(4, "nobody listens");
  EXPECT_EQ(counter->calls, Counter::kCalls);
}

}  // namespace qox
