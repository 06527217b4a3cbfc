#include "lumosa/QOX_PageSet.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "pdf/doc/PageSet.h"

using namespace qox::api;
using qox::PDF::PageSet;

namespace {

template <class Fill>
QOX_Exception Create(QOX_PageSet* result, Fill&& fill) {
  return Guard([&] {
    auto set = std::make_unique<PageSet>();
    fill(*set);
    *result = reinterpret_cast<QOX_PageSet>(set.release());
  });
}

}  // namespace

QOX_Exception QOX_PageSetCreate(QOX_PageSet* result) {
  return Create(result, [](PageSet&) {});
}
QOX_Exception QOX_PageSetCreateSinglePage(int32_t one_page, QOX_PageSet* result) {
  return Create(result, [&](PageSet& set) { set.AddPage(one_page); });
}
QOX_Exception QOX_PageSetCreateRange(int32_t range_start, int32_t range_end, QOX_PageSet* result) {
  return QOX_PageSetCreateFilteredRange(range_start, range_end, QOX_PageSetAll, result);
}
QOX_Exception QOX_PageSetCreateFilteredRange(int32_t range_start, int32_t range_end, int32_t filter,
                                             QOX_PageSet* result) {
  return Create(result, [&](PageSet& set) { set.AddRange(range_start, range_end, filter); });
}
QOX_Exception QOX_PageSetDestroy(QOX_PageSet page_set) {
  return Guard([&] { Take<PageSet>(page_set); });
}
QOX_Exception QOX_PageSetAddPage(QOX_PageSet page_set, int32_t one_page) {
  return Guard([&] { Unwrap<PageSet>(page_set).AddPage(one_page); });
}
QOX_Exception QOX_PageSetAddRange(QOX_PageSet page_set, int32_t range_start, int32_t range_end, int32_t filter) {
  return Guard([&] { Unwrap<PageSet>(page_set).AddRange(range_start, range_end, filter); });
}
