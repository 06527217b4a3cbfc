/*
 * Checks that a source and a handler may be destroyed in either order and that the one left can
 * still be used.
 */
#include "base/sys/EventSource.h"

#include <gtest/gtest.h>

namespace qox {
namespace {

struct Source final : iEventSource {
  size_t CountHandlers() { return GetHandlers().size(); }
};
struct Handler final : iEventHandler {
  void OnEvent(StringRef) override {}
};

}  // namespace

TEST(EventSource, WhoGoesFirstUnregisters) {
  Source source;
  {
    Handler handler;
    source.AddHandler(handler);
    handler.AddSource(source);
    // Registering from both sides still counts as one handler.
    EXPECT_EQ(source.CountHandlers(), 1u);
  }
  EXPECT_EQ(source.CountHandlers(), 0u);
  Handler handler;
  {
    Source other;
    handler.AddSource(other);
  }
  handler.AddSource(source);
  EXPECT_EQ(source.CountHandlers(), 1u);
}

}  // namespace qox
