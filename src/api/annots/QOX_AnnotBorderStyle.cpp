/*
 * Gives callers a border style as a heap object of its own, unlike an annotation handle, which is
 * the dictionary itself. Reading an annotation's border makes a separate object, and edits to it
 * reach the annotation only when it is passed to QOX_AnnotSetBorderStyle. Handles from the create,
 * copy and get calls each need one call to QOX_AnnotBorderStyleDestroy.
 */
#include "lumosa/QOX_AnnotBorderStyle.h"

#include "api/annots/Annots.h"
#include "api/frame/SameValues.h"

using namespace qox;
using namespace qox::api;
using PDF::BorderStyle;

// The style is cast by number in both directions, so the two enumerations have to agree.
static_assert(SameValues({QOX_AnnotBorderUnderline}, {BorderStyle::e_underline}));

namespace {

// Returns a reference into the object behind the handle, so the setters below change it in place.
BorderStyle& Border(QOX_AnnotBorderStyle handle) { return Unwrap<BorderStyle>(handle); }
// Taking the style by value means a named object is copied and a temporary is moved. The new
// handle therefore never shares its dashes with another.
QOX_AnnotBorderStyle NewHandle(BorderStyle border) {
  return reinterpret_cast<QOX_AnnotBorderStyle>(new BorderStyle(std::move(border)));
}

std::vector<double> Dashes(const double* dashes, int32_t count) {
  // A negative count is refused before it can be used as a length. The values are then copied, so
  // the caller's array need not outlive the call. Null with a count of 0, as the plain create call
  // passes, gives an empty pattern.
  QOX_REQUIRE_AS("count >= 0", count >= 0, "vector too long");
  const auto given = Values(dashes, count);
  return {given.begin(), given.end()};
}

}  // namespace

QOX_Exception QOX_AnnotBorderStyleCreate(QOX_AnnotBorderStyleStyle style, double width, double hr, double vr,
                                         QOX_AnnotBorderStyle* result) {
  return QOX_AnnotBorderStyleCreateWithDashPattern(style, width, hr, vr, nullptr, 0, result);
}
QOX_Exception QOX_AnnotBorderStyleCreateWithDashPattern(QOX_AnnotBorderStyleStyle style, double width, double hr,
                                                        double vr, const double* dashes, int32_t count,
                                                        QOX_AnnotBorderStyle* result) {
  // The fields are filled in the order style, hr, vr, width, dashes, which differs from the
  // parameters. A call with width 2, hr 5 and vr 6 is stored as 5, 6, 2 after the style.
  return Guard([&] {
    *result = NewHandle(BorderStyle{static_cast<BorderStyle::Style>(style), hr, vr, width, Dashes(dashes, count)});
  });
}
QOX_Exception QOX_AnnotBorderStyleCopy(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyle* result) {
  return Guard([&] { *result = NewHandle(Border(border)); });
}
QOX_Exception QOX_AnnotBorderStyleAssign(QOX_AnnotBorderStyle source, QOX_AnnotBorderStyle target) {
  // The source comes first and the target second. The target handle stays the same and only its
  // contents are replaced.
  return Guard([&] { Border(target) = Border(source); });
}
QOX_Exception QOX_AnnotBorderStyleDestroy(QOX_AnnotBorderStyle border) {
  // Take gets the object back from the handle, and dropping the result frees it, so the handle
  // must not be used again.
  return Guard([&] { Take<BorderStyle>(border); });
}
QOX_Exception QOX_AnnotBorderStyleCompare(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyle other, bool* result) {
  // Compares the styles and not the handles, so two separate objects can be equal.
  return Guard([&] { *result = Border(border) == Border(other); });
}

QOX_Exception QOX_AnnotBorderStyleGetStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle* result) {
  return Guard([&] { *result = static_cast<QOX_AnnotBorderStyleStyle>(Border(border).style); });
}
QOX_Exception QOX_AnnotBorderStyleSetStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle style) {
  return Guard([&] { Border(border).style = static_cast<BorderStyle::Style>(style); });
}
QOX_Exception QOX_AnnotGetBorderStyleStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle* result) {
  return QOX_AnnotBorderStyleGetStyle(border, result);
}
QOX_Exception QOX_AnnotSetBorderStyleStyle(QOX_AnnotBorderStyle border, QOX_AnnotBorderStyleStyle style) {
  return QOX_AnnotBorderStyleSetStyle(border, style);
}
QOX_Exception QOX_AnnotBorderStyleGetWidth(QOX_AnnotBorderStyle border, double* result) {
  return Guard([&] { *result = Border(border).width; });
}
QOX_Exception QOX_AnnotBorderStyleSetWidth(QOX_AnnotBorderStyle border, double width) {
  return Guard([&] { Border(border).width = width; });
}
QOX_Exception QOX_AnnotBorderStyleGetHR(QOX_AnnotBorderStyle border, double* result) {
  return Guard([&] { *result = Border(border).hr; });
}
QOX_Exception QOX_AnnotBorderStyleSetHR(QOX_AnnotBorderStyle border, double radius) {
  return Guard([&] { Border(border).hr = radius; });
}
QOX_Exception QOX_AnnotBorderStyleGetVR(QOX_AnnotBorderStyle border, double* result) {
  return Guard([&] { *result = Border(border).vr; });
}
QOX_Exception QOX_AnnotBorderStyleSetVR(QOX_AnnotBorderStyle border, double radius) {
  return Guard([&] { Border(border).vr = radius; });
}
QOX_Exception QOX_AnnotBorderStyleGetDashPattern(QOX_AnnotBorderStyle border, const double** dashes, uint32_t* count) {
  return Guard([&] {
    // The caller gets a pointer into this vector, not a copy. It stops being valid when the
    // pattern is set, the style is assigned to or the handle is destroyed. With no dashes the
    // count is 0 and the pointer must not be read.
    const std::vector<double>& dash = Border(border).dash;
    *dashes = dash.data();
    *count = static_cast<uint32_t>(dash.size());
  });
}
QOX_Exception QOX_AnnotBorderStyleSetDashPattern(QOX_AnnotBorderStyle border, const double* dashes, int32_t count) {
  // The new pattern is built before the assignment, so a refused count leaves the old one in
  // place.
  return Guard([&] { Border(border).dash = Dashes(dashes, count); });
}

QOX_Exception QOX_AnnotGetBorderStyle(QOX_Annot annot, QOX_AnnotBorderStyle* result) {
  return Guard([&] { *result = NewHandle(As(annot).GetBorderStyle()); });
}
QOX_Exception QOX_AnnotSetBorderStyle(QOX_Annot annot, QOX_AnnotBorderStyle border, bool old_only) {
  return Guard([&] { As(annot).SetBorderStyle(Border(border), old_only); });
}
