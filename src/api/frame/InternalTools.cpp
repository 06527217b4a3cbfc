/*
 * Passes library events on to a function of the client: SetAnalyticsHandler wraps the function and
 * its data in a handler and puts that into the library's slot.
 */
#include "api/frame/InternalTools.h"

#include "base/core/Analytics.h"

namespace qox::PDF::InternalToolsImpl {
namespace {

class CallbackAnalyticsHandler : public AnalyticsHandler {
public:
  CallbackAnalyticsHandler(AnalyticsFunction function, RefCountedObject* client_data)
      : m_function(function), m_client_data(client_data) {}

  int Handle(uint32_t code, const char* event, const char* detail) override {
    return m_function ? m_function(m_client_data.get(), code, event, detail) : 0;
  }

private:
  const AnalyticsFunction m_function;
  const RefPtr<RefCountedObject> m_client_data;
};

}  // namespace

void SetAnalyticsHandler(AnalyticsFunction function, RefCountedObject* client_data) {
  RefPtr<AnalyticsHandler> handler = MakeRef<CallbackAnalyticsHandler>(function, client_data);
  // The lock is a temporary that ends with this statement, while the old handler lives until the
  // function returns.
  std::swap(LockAnalyticsHandlerSlot().Slot(), handler);  // the old one goes after the lock
}

}  // namespace qox::PDF::InternalToolsImpl
