#include "com_kavello_pdf_PageSet.h"
#include "jni/frame/Call.h"

using namespace qox::java;

namespace {

// PageSet.java has its own numbers for these. All that it doesn't know were always even pages.
jint FilterOf(jint java_filter) {
  constexpr jint kAll = 0, kOdd = 1;
  if (java_filter == kAll) return QOX_PageSetAll;
  return java_filter == kOdd ? QOX_PageSetOdd : QOX_PageSetEven;
}

}  // namespace

NATIVE(jlong, pdf_PageSet_PageSetCreate__) { return Call<QOX_PageSetCreate>(env); }
NATIVE(jlong, pdf_PageSet_PageSetCreate__I, jint one_page) { return Call<QOX_PageSetCreateSinglePage>(env, one_page); }
NATIVE(jlong, pdf_PageSet_PageSetCreate__II, jint range_start, jint range_end) {
  return Call<QOX_PageSetCreateRange>(env, range_start, range_end);
}
NATIVE(jlong, pdf_PageSet_PageSetCreate__III, jint range_start, jint range_end, jint filter) {
  return Call<QOX_PageSetCreateFilteredRange>(env, range_start, range_end, FilterOf(filter));
}
NATIVE(void, pdf_PageSet_Destroy, jlong page_set) { Call<QOX_PageSetDestroy>(env, page_set); }
NATIVE(void, pdf_PageSet_AddPage, jlong page_set, jint one_page) { Call<QOX_PageSetAddPage>(env, page_set, one_page); }
NATIVE(void, pdf_PageSet_AddRange__JII, jlong page_set, jint range_start, jint range_end) {
  Call<QOX_PageSetAddRange>(env, page_set, range_start, range_end, jint{QOX_PageSetAll});
}
NATIVE(void, pdf_PageSet_AddRange__JIII, jlong page_set, jint range_start, jint range_end, jint filter) {
  Call<QOX_PageSetAddRange>(env, page_set, range_start, range_end, FilterOf(filter));
}
