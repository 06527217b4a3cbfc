/*
 * Carries a Java viewer's calls to the native view, which each method gets as a long. The usual
 * path is Call, which hands the arguments to the C function named as its template argument and
 * gives the result back in Java's type. The other methods open Enter themselves, find the
 * View::View with Viewer inside it and work on that object; points go back as arrays of two
 * doubles, rectangles as new records. Nothing is kept here between calls: all state is in the
 * view, so one call affects a later one only through it, as with the selection mode that some of
 * the Select methods set.
 */
#include <cmath>

#include "api/view/Viewer.h"
#include "base/core/Exception.h"
#include "com_kavello_pdf_PDFViewCtrl.h"
#include "jni/frame/Call.h"
#include "text/search/SearchText.h"

using namespace qox;
using namespace qox::java;

namespace {

// Use it inside the function given to Enter, as all callers here do, so that an exception from the
// lookup leaves by the same way as one from the work that follows.
View::View& Viewer(jlong handle) { return api::Viewer(reinterpret_cast<QOX_PDFView>(handle)); }

// Java's number is limited before the cast, so the result lies between the first and the last
// mode: anything below e_fit_page becomes e_fit_page, and anything above e_zoom becomes e_zoom. An
// unknown mode therefore gives the zoom of a neighbouring one and no error.
View::PageFit ToFit(jint mode) {
  return static_cast<View::PageFit>(std::clamp<jint>(mode, View::e_fit_page, View::e_zoom));
}

// x is at index 0 and y at index 1; Java reads the two by position, so the order is part of the
// interface.
jdoubleArray NewPoint(JNIEnv* env, Point point) {
  const double numbers[] = {point.x, point.y};
  return NewArray(env, numbers);
}
// The one body of all the point conversions. The caller picks the direction with a pointer to a
// const member of Viewport, and all members used this way must share the signature (Point,
// int64_t), even where a caller has no page to give. Such callers leave `page` out, and the member
// then gets 0.
jdoubleArray Convert(JNIEnv* env, jlong view, Point (View::Viewport::*convert)(Point, int64_t) const, Point point,
                     jint page = 0) {
  return Enter(env, [&] { return NewPoint(env, (Viewer(view).GetViewport().*convert)(point, page)); });
}
// Java becomes the owner of the record and must free it with pdf_Rect_Destroy, which deletes the
// same type. The null says that the numbers are attached to no array, so changing them in the
// record changes nothing in a document.
jlong NewRect(const Rect& rect) {
  return reinterpret_cast<jlong>(new QOX_Rect{rect.x1, rect.y1, rect.x2, rect.y2, nullptr});
}

}  // namespace

NATIVE(void, pdf_PDFViewCtrl_DocLock, jlong view_handle, jboolean cancel_rendering) {
  Call<QOX_PDFViewDocLock>(env, view_handle, cancel_rendering);
}
NATIVE(void, pdf_PDFViewCtrl_DocUnlock, jlong view_handle) { Call<QOX_PDFViewDocUnlock>(env, view_handle); }
// Unlike DocLock, this one gives an answer, which the caller has to look at before it relies on
// the lock or calls DocUnlock.
NATIVE(jboolean, pdf_PDFViewCtrl_DocTryLock, jlong view_handle, jint milliseconds) {
  return Call<QOX_PDFViewDocTryLock>(env, view_handle, milliseconds);
}
NATIVE(void, pdf_PDFViewCtrl_DocLockRead, jlong view_handle) { Call<QOX_PDFViewDocLockRead>(env, view_handle); }
NATIVE(void, pdf_PDFViewCtrl_DocUnlockRead, jlong view_handle) { Call<QOX_PDFViewDocUnlockRead>(env, view_handle); }
NATIVE(jboolean, pdf_PDFViewCtrl_DocTryLockRead, jlong view_handle, jint milliseconds) {
  return Call<QOX_PDFViewDocTryLockRead>(env, view_handle, milliseconds);
}
NATIVE(void, pdf_PDFViewCtrl_RefreshAndUpdate, jlong view_handle, jlong changes) {
  Call<QOX_PDFViewRefreshAndUpdate>(env, view_handle, changes);
}
NATIVE(void, pdf_PDFViewCtrl_UpdatePageLayout, jlong view_handle) {
  Call<QOX_PDFViewUpdatePageLayout>(env, view_handle);
}

// The mode goes on as it came. Only the two methods that ask for a reference zoom limit it here,
// through ToFit, since they call the viewport without a C function between.
NATIVE(void, pdf_PDFViewCtrl_SetPageViewMode, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetPageViewMode>(env, view_handle, mode);
}
NATIVE(jint, pdf_PDFViewCtrl_GetPageViewMode, jlong view_handle) {
  return Call<QOX_PDFViewGetPageViewMode>(env, view_handle);
}
NATIVE(void, pdf_PDFViewCtrl_SetPageRefViewMode, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetPageRefViewMode>(env, view_handle, mode);
}
NATIVE(jint, pdf_PDFViewCtrl_GetPageRefViewMode, jlong view_handle) {
  return Call<QOX_PDFViewGetPageRefViewMode>(env, view_handle);
}
NATIVE(jdouble, pdf_PDFViewCtrl_GetRefZoom, jlong view_handle, jint mode) {
  return Enter(env, [&]() -> jdouble {
    View::View& view = Viewer(view_handle);
    // One copy of the viewport serves both questions, so the current page and the zoom that fits
    // it belong to the same state of the view. Two calls of GetViewport could see a scroll or a
    // new size between them.
    const View::Viewport viewport = view.GetViewport();
    return viewport.GetFitZoom(ToFit(mode), viewport.CurrentPage());
  });
}
// The same question as GetRefZoom, but for a page that the caller names. The number is not checked
// here before the viewport gets it.
NATIVE(jdouble, pdf_PDFViewCtrl_GetRefZoomForPage, jlong view_handle, jint mode, jint page) {
  return Enter(env, [&]() -> jdouble {
    View::View& view = Viewer(view_handle);
    return view.GetViewport().GetFitZoom(ToFit(mode), page);
  });
}
NATIVE(void, pdf_PDFViewCtrl_SetPagePresentationMode, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetPagePresentationMode>(env, view_handle, mode);
}
NATIVE(jint, pdf_PDFViewCtrl_GetPagePresentationMode, jlong view_handle) {
  return Call<QOX_PDFViewGetPagePresentationMode>(env, view_handle);
}
NATIVE(void, pdf_PDFViewCtrl_SetHorizontalAlign, jlong view_handle, jint align) {
  Call<QOX_PDFViewSetHorizontalAlign>(env, view_handle, align);
}
NATIVE(void, pdf_PDFViewCtrl_SetVerticalAlign, jlong view_handle, jint align) {
  Call<QOX_PDFViewSetVerticalAlign>(env, view_handle, align);
}
// Four numbers of the same type stand side by side, so a swapped pair would still compile. The
// order must stay that of the C function, and GetPageSpacing returns its array in the same one.
NATIVE(void, pdf_PDFViewCtrl_SetPageSpacing, jlong view_handle, jint column_space, jint row_space, jint horizontal_pad,
       jint vertical_pad) {
  Call<QOX_PDFViewSetPageSpacing>(env, view_handle, column_space, row_space, horizontal_pad, vertical_pad);
}
NATIVE(jintArray, pdf_PDFViewCtrl_GetPageSpacing, jlong view_handle) {
  return Enter(env, [&]() -> jintArray {
    View::View& view = Viewer(view_handle);
    // `how` is a copy, so the four numbers stay valid even if the viewport or the layout in this
    // expression is a temporary that ends with the statement.
    const View::Arrangement how = view.GetViewport().Layout().How();
    // Java takes the items by index: 0 for the space between columns, 1 for that between rows, 2
    // for the horizontal pad, 3 for the vertical pad.
    const jint spaces[] = {how.column_space, how.row_space, how.horizontal_pad, how.vertical_pad};
    return NewArray(env, spaces);
  });
}
NATIVE(void, pdf_PDFViewCtrl_SetPageBorderVisibility, jlong view_handle, jboolean visible) {
  Call<QOX_PDFViewSetPageBorderVisibility>(env, view_handle, visible);
}
NATIVE(void, pdf_PDFViewCtrl_SetPageTransparencyGrid, jlong view_handle, jboolean enable) {
  Call<QOX_PDFViewSetPageTransparencyGrid>(env, view_handle, enable);
}

NATIVE(jint, pdf_PDFViewCtrl_GetCurrentPage, jlong view_handle) {
  return Call<QOX_PDFViewGetCurrentPage>(env, view_handle);
}
NATIVE(jint, pdf_PDFViewCtrl_GetPagesCount, jlong view_handle) {
  return Call<QOX_PDFViewGetPageCount>(env, view_handle);
}
NATIVE(jintArray, pdf_PDFViewCtrl_GetVisiblePages, jlong view_handle) {
  return Enter(env, [&]() -> jintArray {
    View::View& view = Viewer(view_handle);
    // This comes before the count so that a view without a document is reported as an error and is
    // not mistaken for one that shows no pages, which gives an empty array.
    QOX_REQUIRE_AS("_doc", view.GetDoc(), "No doc");
    // The count is asked once and fixes the length of the array. With three visible pages the loop
    // asks for indexes 0, 1 and 2, and stores the page number that the view gives for each, not
    // the index.
    std::vector<jint> pages(view.CountVisiblePages());
    for (size_t i = 0; i < pages.size(); ++i)
      pages[i] = static_cast<jint>(view.GetVisiblePage(static_cast<int64_t>(i)));
    return NewArray(env, pages);
  });
}
NATIVE(jboolean, pdf_PDFViewCtrl_GotoFirstPage, jlong view_handle) {
  return Call<QOX_PDFViewGotoFirstPage>(env, view_handle);
}
NATIVE(jboolean, pdf_PDFViewCtrl_GotoLastPage, jlong view_handle) {
  return Call<QOX_PDFViewGotoLastPage>(env, view_handle);
}
NATIVE(jboolean, pdf_PDFViewCtrl_GotoNextPage, jlong view_handle) {
  return Call<QOX_PDFViewGotoNextPage>(env, view_handle);
}
NATIVE(jboolean, pdf_PDFViewCtrl_GotoPreviousPage, jlong view_handle) {
  return Call<QOX_PDFViewGotoPreviousPage>(env, view_handle);
}
// The page is not checked here; the answer of the C function goes back to Java as it is, like
// those of the GotoPage methods above.
NATIVE(jboolean, pdf_PDFViewCtrl_SetCurrentPage, jlong view_handle, jint page) {
  return Call<QOX_PDFViewSetCurrentPage>(env, view_handle, page);
}
// `rect` is the address of a rectangle record, so the record must stay alive until the call
// returns.
NATIVE(jboolean, pdf_PDFViewCtrl_ShowRect, jlong view_handle, jint page, jlong rect) {
  return Call<QOX_PDFViewShowRect>(env, view_handle, page, rect);
}
// The annotation comes as the address of its object and is wrapped for this call only. Whenever
// the call succeeds Java gets a new record to free, also if it has no use for the rectangle; there
// is no 0 for "not found" as there is in the jump of ExternalAnnotManager.
NATIVE(jlong, pdf_PDFViewCtrl_ShowAnnotOnPage, jlong view_handle, jlong annot, jint page) {
  return Enter(env, [&]() -> jlong {
    View::View& view = Viewer(view_handle);
    return NewRect(view.ShowAnnot(PDF::Annot(reinterpret_cast<SDF::Obj*>(annot)), page));
  });
}
NATIVE(jdouble, pdf_PDFViewCtrl_GetZoom, jlong view_handle) { return Call<QOX_PDFViewGetZoom>(env, view_handle); }
// The last parameter has no name because its value is not used. It has to stay, since the suffix
// __JDZ spells the Java signature (long, double, boolean), by which the virtual machine finds this
// overload; without it the parameters would no longer match the declaration in Java.
NATIVE(jboolean, pdf_PDFViewCtrl_SetZoom__JDZ, jlong view_handle, jdouble zoom, jboolean) {
  return Call<QOX_PDFViewSetZoom>(env, view_handle, zoom);
}
// The overload with a point goes to another C function than the one above. Its last boolean is
// likewise accepted for the signature and not used.
NATIVE(jboolean, pdf_PDFViewCtrl_SetZoom__JIIDZ, jlong view_handle, jint x, jint y, jdouble zoom, jboolean) {
  return Call<QOX_PDFViewSetZoomOnPoint>(env, view_handle, x, y, zoom);
}
NATIVE(jboolean, pdf_PDFViewCtrl_SmartZoom, jlong view_handle, jint x, jint y) {
  return Call<QOX_PDFViewSmartZoomOnPoint>(env, view_handle, x, y);
}
NATIVE(void, pdf_PDFViewCtrl_RotateClockwise, jlong view_handle) { Call<QOX_PDFViewRotateClockwise>(env, view_handle); }
NATIVE(void, pdf_PDFViewCtrl_RotateCounterClockwise, jlong view_handle) {
  Call<QOX_PDFViewRotateCounterClockwise>(env, view_handle);
}
NATIVE(jint, pdf_PDFViewCtrl_GetRotation, jlong view_handle) { return Call<QOX_PDFViewGetRotation>(env, view_handle); }

NATIVE(jint, pdf_PDFViewCtrl_GetPageNumberFromScreenPt, jlong view_handle, jdouble x, jdouble y) {
  return Call<QOX_PDFViewGetPageNumberFromScreenPt>(env, view_handle, x, y);
}
// With a page from the caller; the overload __JDD further down uses the same member of Viewport
// and lets Convert fill in 0. The suffix is what tells the two apart, so it must change together
// with the parameters.
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvScreenPtToCanvasPt__JDDI, jlong view_handle, jdouble x, jdouble y, jint page) {
  return Convert(env, view_handle, &View::Viewport::ScreenToCanvas, {x, y}, page);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvCanvasPtToScreenPt__JDDI, jlong view_handle, jdouble x, jdouble y, jint page) {
  return Convert(env, view_handle, &View::Viewport::CanvasToScreen, {x, y}, page);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvScreenPtToCanvasPt__JDD, jlong view_handle, jdouble x, jdouble y) {
  return Convert(env, view_handle, &View::Viewport::ScreenToCanvas, {x, y});
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvCanvasPtToScreenPt__JDD, jlong view_handle, jdouble x, jdouble y) {
  return Convert(env, view_handle, &View::Viewport::CanvasToScreen, {x, y});
}
// Conversions to or from a page have no overload without one, as the coordinates of a page mean
// nothing until it is known which page it is.
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvCanvasPtToPagePt, jlong view_handle, jdouble x, jdouble y, jint page) {
  return Convert(env, view_handle, &View::Viewport::CanvasToPage, {x, y}, page);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvPagePtToCanvasPt, jlong view_handle, jdouble x, jdouble y, jint page) {
  return Convert(env, view_handle, &View::Viewport::PageToCanvas, {x, y}, page);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvScreenPtToPagePt, jlong view_handle, jdouble x, jdouble y, jint page) {
  return Convert(env, view_handle, &View::Viewport::ScreenToPage, {x, y}, page);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_ConvPagePtToScreenPt, jlong view_handle, jdouble x, jdouble y, jint page) {
  return Convert(env, view_handle, &View::Viewport::PageToScreen, {x, y}, page);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_SnapToNearestInDoc, jlong view_handle, jdouble x, jdouble y) {
  return Enter(env, [&]() -> jdoubleArray {
    View::View& view = Viewer(view_handle);
    // The point is rounded to whole numbers before the view searches. nearbyint follows the
    // current rounding mode, by default to the nearest and from a half to the even number: 10.6
    // becomes 11, 2.5 becomes 2 and 3.5 becomes 4. The point that comes back is not rounded here.
    return NewPoint(env, view.SnapToNearest({std::nearbyint(x), std::nearbyint(y)}));
  });
}
NATIVE(void, pdf_PDFViewCtrl_SetSnappingMode, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetSnappingMode>(env, view_handle, mode);
}
NATIVE(jlong, pdf_PDFViewCtrl_GetDeviceTransform, jlong view_handle, jint page) {
  return Call<QOX_PDFViewGetDeviceTransform>(env, view_handle, page);
}

// The two booleans at the end are part of the Java signature but have no effect; only the width
// and the height reach the view.
NATIVE(void, pdf_PDFViewCtrl_OnSize, jlong view_handle, jint width, jint height, jboolean, jboolean) {
  return Enter(env, [&]() -> void {
    View::View& view = Viewer(view_handle);
    view.OnSize(width, height);
  });
}
// The boolean is accepted for the signature and dropped; the C function gets the two distances
// alone.
NATIVE(void, pdf_PDFViewCtrl_OnScroll, jlong view_handle, jint dx, jint dy, jboolean) {
  Call<QOX_PDFViewOnScroll>(env, view_handle, dx, dy);
}
NATIVE(jdouble, pdf_PDFViewCtrl_GetCanvasWidth, jlong view_handle) {
  return Call<QOX_PDFViewGetCanvasWidth>(env, view_handle);
}
NATIVE(jdouble, pdf_PDFViewCtrl_GetCanvasHeight, jlong view_handle) {
  return Call<QOX_PDFViewGetCanvasHeight>(env, view_handle);
}
NATIVE(jdouble, pdf_PDFViewCtrl_GetHScrollPos, jlong view_handle) {
  return Call<QOX_PDFViewGetHScrollPos>(env, view_handle);
}
NATIVE(jdouble, pdf_PDFViewCtrl_GetVScrollPos, jlong view_handle) {
  return Call<QOX_PDFViewGetVScrollPos>(env, view_handle);
}
NATIVE(void, pdf_PDFViewCtrl_SetHScrollPos, jlong view_handle, jdouble position) {
  Call<QOX_PDFViewSetHScrollPos>(env, view_handle, position);
}
NATIVE(void, pdf_PDFViewCtrl_SetVScrollPos, jlong view_handle, jdouble position) {
  Call<QOX_PDFViewSetVScrollPos>(env, view_handle, position);
}
NATIVE(jint, pdf_PDFViewCtrl_GetBufferWidth, jlong view_handle) {
  return Call<QOX_PDFViewGetBufferWidth>(env, view_handle);
}
NATIVE(jint, pdf_PDFViewCtrl_GetBufferHeight, jlong view_handle) {
  return Call<QOX_PDFViewGetBufferHeight>(env, view_handle);
}
NATIVE(jint, pdf_PDFViewCtrl_GetBufferStride, jlong view_handle) {
  return Call<QOX_PDFViewGetBufferStride>(env, view_handle);
}
NATIVE(jboolean, pdf_PDFViewCtrl_IsFinishedRendering, jlong view_handle, jboolean visible_region_only) {
  return Call<QOX_PDFViewIsFinishedRendering>(env, view_handle, visible_region_only);
}
NATIVE(void, pdf_PDFViewCtrl_CancelRendering, jlong view_handle) { Call<QOX_PDFViewCancelRendering>(env, view_handle); }
// Goes to the view directly to pass `false`, a choice that the C function behind CancelRendering,
// which takes the handle alone, does not offer.
NATIVE(void, pdf_PDFViewCtrl_CancelRenderingAsync, jlong view_handle) {
  return Enter(env, [&]() -> void {
    View::View& view = Viewer(view_handle);
    view.CancelRendering(false);
  });
}
// Three overloads of one Java method, told apart by their suffixes: a boolean (JZ), a long (JJ),
// or a long and a page (JJI). Each has its own C function, so a long sent to the wrong one would
// be read as a handle to something else.
NATIVE(void, pdf_PDFViewCtrl_Update__JZ, jlong view_handle, jboolean all) {
  Call<QOX_PDFViewUpdate>(env, view_handle, all);
}
NATIVE(void, pdf_PDFViewCtrl_Update__JJ, jlong view_handle, jlong part) {
  Call<QOX_PDFViewUpdate2>(env, view_handle, part);
}
NATIVE(void, pdf_PDFViewCtrl_Update__JJI, jlong view_handle, jlong annot, jint page) {
  Call<QOX_PDFViewUpdate3>(env, view_handle, annot, page);
}
NATIVE(void, pdf_PDFViewCtrl_UpdateField, jlong view_handle, jlong field) {
  Call<QOX_PDFViewUpdateField>(env, view_handle, field);
}

NATIVE(void, pdf_PDFViewCtrl_HideAnnotation, jlong view_handle, jlong annot) {
  Call<QOX_PDFViewHideAnnotation>(env, view_handle, annot);
}
NATIVE(void, pdf_PDFViewCtrl_ShowAnnotation, jlong view_handle, jlong annot) {
  Call<QOX_PDFViewShowAnnotation>(env, view_handle, annot);
}
NATIVE(void, pdf_PDFViewCtrl_SetDrawAnnotations, jlong view_handle, jboolean enable) {
  Call<QOX_PDFViewSetDrawAnnotations>(env, view_handle, enable);
}
NATIVE(void, pdf_PDFViewCtrl_SetHighlightFields, jlong view_handle, jboolean highlight) {
  Call<QOX_PDFViewSetHighlightFields>(env, view_handle, highlight);
}
NATIVE(void, pdf_PDFViewCtrl_SetFieldHighlightColor, jlong view_handle, jlong color) {
  Call<QOX_PDFViewSetFieldHighlightColor>(env, view_handle, color);
}
NATIVE(void, pdf_PDFViewCtrl_SetSignatureHighlightColor, jlong view_handle, jlong color) {
  Call<QOX_PDFViewSetSignatureHighlightColor>(env, view_handle, color);
}
NATIVE(void, pdf_PDFViewCtrl_SetRequiredFieldBorderColor, jlong view_handle, jlong color) {
  Call<QOX_PDFViewSetRequiredFieldBorderColor>(env, view_handle, color);
}
NATIVE(void, pdf_PDFViewCtrl_SetAntiAliasing, jlong view_handle, jboolean enable) {
  Call<QOX_PDFViewSetAntiAliasing>(env, view_handle, enable);
}
NATIVE(void, pdf_PDFViewCtrl_SetPathHinting, jlong view_handle, jboolean enable) {
  Call<QOX_PDFViewSetPathHinting>(env, view_handle, enable);
}
// Both flags have the same type, so the compiler would not notice a swap: the pixel grid comes
// first, the strokes second.
NATIVE(void, pdf_PDFViewCtrl_SetThinLineAdjustment, jlong view_handle, jboolean pixel_grid_fit,
       jboolean stroke_adjust) {
  Call<QOX_PDFViewSetThinLineAdjustment>(env, view_handle, pixel_grid_fit, stroke_adjust);
}
NATIVE(void, pdf_PDFViewCtrl_SetImageSmoothing, jlong view_handle, jboolean smoothing) {
  Call<QOX_PDFViewSetImageSmoothing>(env, view_handle, smoothing);
}
NATIVE(void, pdf_PDFViewCtrl_SetCaching, jlong view_handle, jboolean enable) {
  Call<QOX_PDFViewSetCaching>(env, view_handle, enable);
}
NATIVE(void, pdf_PDFViewCtrl_SetGamma, jlong view_handle, jdouble exponent) {
  Call<QOX_PDFViewSetGamma>(env, view_handle, exponent);
}
NATIVE(void, pdf_PDFViewCtrl_SetOverprint, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetOverprint>(env, view_handle, mode);
}
// Java's bytes are signed, so a component of 255 arrives as -1. The cast brings it back to 255;
// without it, widening to a larger type would extend the sign and give a number far outside 0 to
// 255.
NATIVE(void, pdf_PDFViewCtrl_SetDefaultPageColor, jlong view_handle, jbyte red, jbyte green, jbyte blue) {
  Call<QOX_PDFViewSetDefaultPageColor>(env, view_handle, static_cast<uint8_t>(red), static_cast<uint8_t>(green),
                                       static_cast<uint8_t>(blue));
}
// Alpha needs the same cast as the colours: half opacity, 128, arrives as -128 and becomes 128
// again. It is the last of the four, after blue.
NATIVE(void, pdf_PDFViewCtrl_SetBackgroundColor, jlong view_handle, jbyte red, jbyte green, jbyte blue, jbyte alpha) {
  Call<QOX_PDFViewSetBackgroundColor>(env, view_handle, static_cast<uint8_t>(red), static_cast<uint8_t>(green),
                                      static_cast<uint8_t>(blue), static_cast<uint8_t>(alpha));
}
NATIVE(void, pdf_PDFViewCtrl_SetColorPostProcessMode, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetColorPostProcessMode>(env, view_handle, mode);
}
NATIVE(jint, pdf_PDFViewCtrl_GetColorPostProcessMode, jlong view_handle) {
  return Call<QOX_PDFViewGetColorPostProcessMode>(env, view_handle);
}
NATIVE(void, pdf_PDFViewCtrl_SetColorPostProcessColors, jlong view_handle, jint white_color, jint black_color) {
  Call<QOX_PDFViewSetColorPostProcessColors>(env, view_handle, white_color, black_color);
}
NATIVE(jlong, pdf_PDFViewCtrl_GetPostProcessedColor, jlong view_handle, jlong color) {
  return Call<QOX_PDFViewGetPostProcessedColor>(env, view_handle, color);
}
NATIVE(void, pdf_PDFViewCtrl_UpdateOCGContext, jlong view_handle) {
  Call<QOX_PDFViewUpdateOCGContext>(env, view_handle);
}

NATIVE(void, pdf_PDFViewCtrl_SetTextSelectionMode, jlong view_handle, jint mode) {
  Call<QOX_PDFViewSetTextSelectionMode>(env, view_handle, mode);
}
NATIVE(jint, pdf_PDFViewCtrl_GetToolMode, jlong view_handle) { return Call<QOX_PDFViewGetToolMode>(env, view_handle); }
NATIVE(jboolean, pdf_PDFViewCtrl_Select__JDDDD, jlong view_handle, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_PDFViewSelect>(env, view_handle, x1, y1, x2, y2);
}
// Each end of the selection brings its own page, placed right after its y, so the two ends may lie
// on different pages. The suffix __JDDIDDI shows the same order, while __JDDDD above has no pages
// at all.
NATIVE(jboolean, pdf_PDFViewCtrl_Select__JDDIDDI, jlong view_handle, jdouble x1, jdouble y1, jint page1, jdouble x2,
       jdouble y2, jint page2) {
  return Call<QOX_PDFViewSelectByStruct>(env, view_handle, x1, y1, page1, x2, y2, page2);
}
NATIVE(jboolean, pdf_PDFViewCtrl_SelectByRect, jlong view_handle, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Enter(env, [&]() -> jboolean {
    View::View& view = Viewer(view_handle);
    // The mode must be set before the selection is made, because SelectOnScreen gets only the two
    // corners. It is not put back afterwards: the view stays in this mode until another call
    // changes it.
    view.SetSelectionMode(View::e_in_rectangle);
    return static_cast<jboolean>(view.SelectOnScreen({x1, y1}, {x2, y2}));
  });
}
// Differs from SelectByRect in the mode alone; both give the same two points to SelectOnScreen.
// Each sets its mode on every call, so the result does not depend on which of them ran before.
NATIVE(jboolean, pdf_PDFViewCtrl_SelectByStruct, jlong view_handle, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Enter(env, [&]() -> jboolean {
    View::View& view = Viewer(view_handle);
    view.SetSelectionMode(View::e_along_text);
    return static_cast<jboolean>(view.SelectOnScreen({x1, y1}, {x2, y2}));
  });
}
NATIVE(jboolean, pdf_PDFViewCtrl_SelectByStructWithSnapping, jlong view_handle, jdouble x1, jdouble y1, jdouble x2,
       jdouble y2, jboolean snap_start, jboolean snap_end) {
  return Enter(env, [&]() -> jboolean {
    View::View& view = Viewer(view_handle);
    view.SetSelectionMode(View::e_along_text);
    // ToSnap joins the two flags into one value, so each end can snap or not, independently of the
    // other. This path uses SelectAlongScreen, which takes that value, where SelectByStruct uses
    // SelectOnScreen, which does not.
    return static_cast<jboolean>(view.SelectAlongScreen({x1, y1}, {x2, y2}, View::View::ToSnap(snap_start, snap_end)));
  });
}
NATIVE(jboolean, pdf_PDFViewCtrl_SelectByStructWithSmartSnapping, jlong view_handle, jdouble x1, jdouble y1, jdouble x2,
       jdouble y2) {
  return Enter(env, [&]() -> jboolean {
    View::View& view = Viewer(view_handle);
    view.SetSelectionMode(View::e_along_text);
    // Smart snapping is a value of its own for the whole selection, so there are no flags for the
    // start and the end.
    return static_cast<jboolean>(view.SelectAlongScreen({x1, y1}, {x2, y2}, View::View::Snap::smart));
  });
}
NATIVE(jboolean, pdf_PDFViewCtrl_SelectByHighlights, jlong view_handle, jlong highlights) {
  return Call<QOX_PDFViewSelectByHighlights>(env, view_handle, highlights);
}
NATIVE(jboolean, pdf_PDFViewCtrl_SelectBySelection, jlong view_handle, jlong selection) {
  return Call<QOX_PDFViewSelectBySelection>(env, view_handle, selection);
}
NATIVE(void, pdf_PDFViewCtrl_SelectAll, jlong view_handle) { Call<QOX_PDFViewSelectAll>(env, view_handle); }
NATIVE(jboolean, pdf_PDFViewCtrl_HasSelection, jlong view_handle) {
  return Call<QOX_PDFViewHasSelection>(env, view_handle);
}
NATIVE(void, pdf_PDFViewCtrl_ClearSelection, jlong view_handle) { Call<QOX_PDFViewClearSelection>(env, view_handle); }
NATIVE(jint, pdf_PDFViewCtrl_GetSelectionBeginPage, jlong view_handle) {
  return Call<QOX_PDFViewGetSelectionBeginPage>(env, view_handle);
}
NATIVE(jint, pdf_PDFViewCtrl_GetSelectionEndPage, jlong view_handle) {
  return Call<QOX_PDFViewGetSelectionEndPage>(env, view_handle);
}
NATIVE(jboolean, pdf_PDFViewCtrl_HasSelectionOnPage, jlong view_handle, jint page) {
  return Call<QOX_PDFViewHasSelectionOnPage>(env, view_handle, page);
}
// Gives no result. Whether the words of a page are there is a separate question, put to
// WereWordsPrepared with the same page number.
NATIVE(void, pdf_PDFViewCtrl_PrepareWords, jlong view_handle, jint page) {
  Call<QOX_PDFViewPrepareWords>(env, view_handle, page);
}
NATIVE(jboolean, pdf_PDFViewCtrl_WereWordsPrepared, jlong view_handle, jint page) {
  return Call<QOX_PDFViewWereWordsPrepared>(env, view_handle, page);
}
NATIVE(jboolean, pdf_PDFViewCtrl_IsThereTextInRect, jlong view_handle, jdouble x1, jdouble y1, jdouble x2, jdouble y2) {
  return Call<QOX_PDFViewIsThereTextInRect>(env, view_handle, x1, y1, x2, y2);
}
NATIVE(void, pdf_PDFViewCtrl_FindTextAsync__JLjava_lang_String_2ZZZZI, jlong view_handle, jstring text,
       jboolean match_case, jboolean match_whole_word, jboolean search_up, jboolean reg_exp, jint page) {
  return Enter(env, [&]() -> void {
    View::View& view = Viewer(view_handle);
    using namespace PDF::Text;
    // The flags are built by multiplication: each boolean is 0 or 1, so it gives either nothing or
    // exactly its own flag. Matching case while searching up gives e_match_case | e_backward. A
    // jboolean other than 0 and 1 would set wrong bits. The text is copied into a string of its
    // own first, since the jstring and `env` may be used only during this call.
    view.FindText(
        UString(ReadString(env, text)),
        reg_exp * e_expression | match_case * e_match_case | match_whole_word * e_whole_words | search_up * e_backward,
        page);
  });
}
// Here the four booleans go on one by one, in Java's order, and not as joined flags. They all have
// the same type, so only their position tells the C function which is which.
NATIVE(void, pdf_PDFViewCtrl_FindTextAsync__JLjava_lang_String_2ZZZZ, jlong view_handle, jstring text,
       jboolean match_case, jboolean match_whole_word, jboolean search_up, jboolean reg_exp) {
  Call<QOX_PDFViewFindTextAsync>(env, view_handle, text, match_case, match_whole_word, search_up, reg_exp);
}
NATIVE(void, pdf_PDFViewCtrl_CancelFindText, jlong view_handle) { Call<QOX_PDFViewCancelFindText>(env, view_handle); }
// Reads the progress from the view itself, whichever of the two overloads began the search, as
// both work on the same view.
NATIVE(jdouble, pdf_PDFViewCtrl_GetFindTextProgress, jlong view_handle) {
  return Enter(env, [&]() -> jdouble {
    View::View& view = Viewer(view_handle);
    return view.GetFindProgress();
  });
}

// Like PrepareWords, this gives no result; WereAnnotsForMousePrepared answers for the same page.
// The distance comes before the line width, and both are doubles that could be swapped unnoticed.
NATIVE(void, pdf_PDFViewCtrl_PrepareAnnotsForMouse, jlong view_handle, jint page, jdouble distance,
       jdouble line_width) {
  Call<QOX_PDFViewPrepareAnnotsForMouse>(env, view_handle, page, distance, line_width);
}
NATIVE(jboolean, pdf_PDFViewCtrl_WereAnnotsForMousePrepared, jlong view_handle, jint page) {
  return Call<QOX_PDFViewWereAnnotsForMousePrepared>(env, view_handle, page);
}
NATIVE(jint, pdf_PDFViewCtrl_GetAnnotTypeUnder, jlong view_handle, jdouble x, jdouble y) {
  return Call<QOX_PDFViewGetAnnotTypeUnder>(env, view_handle, x, y);
}
NATIVE(void, pdf_PDFViewCtrl_SetUrlExtraction, jlong view_handle, jboolean enable) {
  Call<QOX_PDFViewSetUrlExtraction>(env, view_handle, enable);
}

NATIVE(void, pdf_PDFViewCtrl_EnableUndoRedo, jlong view_handle) { Call<QOX_PDFViewEnableUndoRedo>(env, view_handle); }
// The text that the C function gives comes back as a new Java string through Call, as with Redo
// and the two methods for the next infos.
NATIVE(jstring, pdf_PDFViewCtrl_Undo, jlong view_handle) { return Call<QOX_PDFViewUndo>(env, view_handle); }
NATIVE(jstring, pdf_PDFViewCtrl_Redo, jlong view_handle) { return Call<QOX_PDFViewRedo>(env, view_handle); }
NATIVE(jstring, pdf_PDFViewCtrl_GetNextUndoInfo, jlong view_handle) {
  return Call<QOX_PDFViewGetNextUndoInfo>(env, view_handle);
}
NATIVE(jstring, pdf_PDFViewCtrl_GetNextRedoInfo, jlong view_handle) {
  return Call<QOX_PDFViewGetNextRedoInfo>(env, view_handle);
}
// Returns nothing, unlike the method of the same name in ExternalAnnotManager, which gives a
// string back.
NATIVE(void, pdf_PDFViewCtrl_TakeSnapshot, jlong view_handle, jstring label) {
  Call<QOX_PDFViewTakeSnapshot>(env, view_handle, label);
}
NATIVE(jboolean, pdf_PDFViewCtrl_HasChangesSinceSnapshot, jlong view_handle) {
  return Call<QOX_PDFViewHasChangesSinceSnapshot>(env, view_handle);
}
NATIVE(jboolean, pdf_PDFViewCtrl_CanUndo, jlong view_handle) { return Call<QOX_PDFViewCanUndo>(env, view_handle); }
NATIVE(jboolean, pdf_PDFViewCtrl_CanRedo, jlong view_handle) { return Call<QOX_PDFViewCanRedo>(env, view_handle); }
NATIVE(void, pdf_PDFViewCtrl_RevertChangesSinceSnapshot, jlong view_handle) {
  Call<QOX_PDFViewRevertChangesSinceSnapshot>(env, view_handle);
}
NATIVE(void, pdf_PDFViewCtrl_RevertAllChanges, jlong view_handle) {
  Call<QOX_PDFViewRevertAllChanges>(env, view_handle);
}

// Three booleans in a row, then three numbers of different types that convert to each other
// silently: the order has to stay exactly that of the C function. The size of the cache is a long,
// so it can exceed the 2147483647 that a jint holds, and the share is a double, which keeps
// fractions.
NATIVE(void, pdf_PDFViewCtrl_SetupThumbnails, jlong view_handle, jboolean use_embedded, jboolean generate_at_runtime,
       jboolean use_disk_cache, jint max_side_length, jlong max_cache_size, jdouble max_cache_share) {
  Call<QOX_PDFViewSetupThumbnails>(env, view_handle, use_embedded, generate_at_runtime, use_disk_cache, max_side_length,
                                   max_cache_size, max_cache_share);
}
NATIVE(void, pdf_PDFViewCtrl_CancelAllThumbRequests, jlong view_handle) {
  Call<QOX_PDFViewCancelAllThumbRequests>(env, view_handle);
}
