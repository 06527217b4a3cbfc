/*
 * Checks that an analytics event reaches the client's function along with its context object, and
 * that the context is released when the handler is removed.
 */
#include "api/frame/InternalTools.h"

#include <gtest/gtest.h>

#include "base/core/Analytics.h"

namespace qox::PDF::InternalToolsImpl {

TEST(InternalTools, AnalyticsEventsReachTheClientFunction) {
  struct Log : RefCountedObject {
    const char* GetTypeName() const noexcept override { return "Log"; }
    ~Log() override { text += "gone"; }
    explicit Log(std::string& t) : text(t) {}
    std::string& text;
  };
  std::string text;
  // The only other reference to the log is a temporary that dies with this statement, so the
  // handler has to hold its own.
  SetAnalyticsHandler(
      [](RefCountedObject* log, uint32_t code, const char* event, const char* detail) {
        static_cast<Log*>(log)->text += std::to_string(code) + event + detail + ";";
        return 0;
      },
      MakeRef<Log>(text).get());
  ReportAnalyticsEvent(4, "XRef reference loop");
  EXPECT_EQ(text, "4XRef reference loop;");
  SetAnalyticsHandler(nullptr, nullptr);
  EXPECT_EQ(text, "4XRef reference loop;gone");
  // Without a handler the event is dropped; the log is already destroyed here.
  ReportAnalyticsEvent(4, "XRef reference loop");
}

}  // namespace qox::PDF::InternalToolsImpl
