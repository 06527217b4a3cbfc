// From the handles of the C interface to the objects behind them, and back.
#pragma once

#include <utility>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "lumosa/QOX_Types.h"

namespace qox::api {

// The object behind a handle. A null handle raises an error.
template <class Object, class Handle>
Object& Unwrap(Handle handle) {
  QOX_REQUIRE(handle, "The given handle is null");
  return *reinterpret_cast<Object*>(handle);
}

// The caller's string, for the length of a call: what is done to it is done to the caller's.
inline UString Text(QOX_UString handle) { return UString::Borrow(&Unwrap<std::u16string>(handle)); }

// A new handle, which the caller frees with QOX_UStringDestroy.
inline QOX_UString NewHandle(UString text) { return reinterpret_cast<QOX_UString>(text.ReleaseBody()); }

}  // namespace qox::api
