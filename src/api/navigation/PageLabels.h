// From the caller's record of a page label to the label, and back.
#pragma once

#include "api/frame/Handles.h"
#include "lumosa/QOX_PageLabel.h"
#include "pdf/doc/PageLabel.h"

namespace qox::api {

inline PDF::PageLabel Label(const QOX_PageLabel* record) {
  const auto& [dictionary, first_page, last_page] = Unwrap<const QOX_PageLabel>(record);
  return PDF::PageLabel(ObjectOf(dictionary), first_page, last_page);
}
inline QOX_PageLabel Lend(const PDF::PageLabel& label) {
  return {Lend(label.GetSDFObj()), label.GetFirstPageNum(), label.GetLastPageNum()};
}

}  // namespace qox::api
