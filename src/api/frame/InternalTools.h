// Handlers of library events that pass them on to a function of the client.
#pragma once

#include <cstdint>

#include "base/core/RefCounted.h"

namespace qox::PDF::InternalToolsImpl {

using AnalyticsFunction = int (*)(RefCountedObject* client_data, uint32_t code, const char* event, const char* detail);

// Takes the place of the handler before. The client data lives as long as the handler; both arguments may be null.
void SetAnalyticsHandler(AnalyticsFunction function, RefCountedObject* client_data);

}  // namespace qox::PDF::InternalToolsImpl
