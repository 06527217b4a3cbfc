#include "base/core/Analytics.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

namespace qox {
namespace {

struct Counter final : AnalyticsHandler {
  int Handle(uint32_t code, const char*, const char*) override {
    EXPECT_EQ(inside++, 0);
    ++calls;
    --inside;
    if (code == 5) throw std::runtime_error("client");
    return 0;
  }
  std::atomic<int> inside = 0;
  int calls = 0;
};

}  // namespace

TEST(Analytics, HandlerIsCalledOneThreadAtATimeAndMayThrow) {
  ReportAnalyticsEvent(4, "nobody listens");
  const RefPtr<Counter> counter = MakeRef<Counter>();
  LockAnalyticsHandlerSlot().Slot() = counter;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int n = 0; n < 1000; ++n) ReportAnalyticsEvent(4 + n % 2, "event");
    });
  }
  for (std::thread& thread : threads) thread.join();
  LockAnalyticsHandlerSlot().Slot().reset();
  ReportAnalyticsEvent(4, "nobody listens");
  EXPECT_EQ(counter->calls, 4000);
}

}  // namespace qox
