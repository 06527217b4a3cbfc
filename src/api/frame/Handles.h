// From the handles of the C interface to the objects behind them, and back.
#pragma once

#include <concepts>
#include <memory>
#include <span>
#include <utility>

#include "base/core/Exception.h"
#include "base/core/RefCounted.h"
#include "base/text/UString.h"
#include "lumosa/QOX_Types.h"

namespace qox::Filters {
class Filter;
}
namespace qox::SDF {
class Obj;
class Document;
class SecurityHandler;
}  // namespace qox::SDF

namespace qox::api {

// The error that beginners meet first. Its cause lies before the call that raises it, so the text says where to look.
inline constexpr char kNullHandle[] =
    "The given handle is null: the call that should have made it failed or found nothing";

// The object behind a handle. A null handle raises an error.
template <class Object, class Handle>
Object& Unwrap(Handle handle) {
  QOX_REQUIRE(handle, kNullHandle);
  return *reinterpret_cast<Object*>(handle);
}

// An object that may be missing
inline SDF::Obj* ObjectOf(QOX_Obj handle) noexcept { return reinterpret_cast<SDF::Obj*>(handle); }

// What a caller hands over as an array. Its address may be null when it is empty.
template <class Value, std::integral Count>
std::span<Value> Values(Value* values, Count count) {
  QOX_REQUIRE(!std::cmp_less(count, 0), "The number of values is negative");
  QOX_REQUIRE(values || count == 0, "The given data is null");
  return {values, static_cast<size_t>(count)};
}
template <class Byte, std::integral Count>
StringRef Bytes(const Byte* bytes, Count count) {
  const std::span<const Byte> given = Values(bytes, count);
  return StringRef(given.data(), given.size());
}

// What a function takes over, before anything else can fail; null is allowed.
template <class Object, class Handle>
std::unique_ptr<Object> Take(Handle handle) noexcept {
  return std::unique_ptr<Object>(reinterpret_cast<Object*>(handle));
}

// Objects that the caller borrows. Each kind has a function of its own, so that the address is always that of the base.
inline QOX_Obj Lend(const SDF::Obj* object) noexcept {
  return reinterpret_cast<QOX_Obj>(const_cast<SDF::Obj*>(object));
}
inline QOX_SDFDoc Lend(SDF::Document* doc) noexcept { return reinterpret_cast<QOX_SDFDoc>(doc); }
inline QOX_Filter Lend(Filters::Filter* filter) noexcept { return reinterpret_cast<QOX_Filter>(filter); }
inline QOX_SecurityHandler Lend(SDF::SecurityHandler* handler) noexcept {
  return reinterpret_cast<QOX_SecurityHandler>(handler);
}

// New handles, which the caller frees: a filter with QOX_FilterDestroy, a document with QOX_SDFDocDestroy.
inline QOX_Filter NewHandle(std::unique_ptr<Filters::Filter> filter) noexcept {
  return reinterpret_cast<QOX_Filter>(filter.release());
}
inline QOX_SDFDoc NewHandle(RefPtr<SDF::Document> doc) noexcept { return reinterpret_cast<QOX_SDFDoc>(doc.release()); }

// The caller's string, for the length of a call: what is done to it is done to the caller's.
inline UString Text(QOX_UString handle) { return UString::Borrow(&Unwrap<std::u16string>(handle)); }

// A new handle, which the caller frees with QOX_UStringDestroy.
inline QOX_UString NewHandle(UString text) { return reinterpret_cast<QOX_UString>(text.ReleaseBody()); }

}  // namespace qox::api
