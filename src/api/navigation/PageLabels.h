// From the caller's record of a page label to the label, and back.
#pragma once

#include "api/frame/Handles.h"
#include "lumosa/QOX_PageLabel.h"
#include "pdf/doc/PageLabel.h"

namespace qox::api {

inline PDF::PageLabel Label(const QOX_PageLabel* record) {
  QOX_REQUIRE(record, "The given handle is null");
  return PDF::PageLabel(reinterpret_cast<SDF::Obj*>(record->dictionary), record->first_page, record->last_page);
}
inline QOX_PageLabel Lend(const PDF::PageLabel& label) {
  return {Lend(label.GetSDFObj()), label.GetFirstPageNum(), label.GetLastPageNum()};
}

}  // namespace qox::api
