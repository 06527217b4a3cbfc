// What functions that take filters have in common.
#pragma once

#include "api/frame/Handles.h"
#include "io/streams/FilterRW.h"

namespace qox::api {

// Data that the library takes over to read them.
inline std::unique_ptr<Filters::Filter> TakeInput(QOX_Filter handle) {
  auto filter = Take<Filters::Filter>(handle);
  QOX_REQUIRE(filter, kNullHandle);
  QOX_REQUIRE(filter->IsInputFilter(), "The filter is none that can be read");
  return filter;
}

// Writes through a program's writer, which then holds no part of its filter's memory: the filter may free that before
// the next call.
template <class Write>
void WriteInto(QOX_FilterWriter handle, Write&& write) {
  auto& writer = Unwrap<Filters::FilterWriter>(handle);
  try {
    write(writer);
  } catch (...) {
    writer.ReturnWindow();
    throw;
  }
  writer.ReturnWindow();
}

inline Filters::Filter::ReferencePos ToOrigin(int32_t origin) {
  QOX_REQUIRE(origin >= 0 && origin <= Filters::Filter::e_end, "Invalid Seek Reference.");
  return static_cast<Filters::Filter::ReferencePos>(origin);
}

}  // namespace qox::api
