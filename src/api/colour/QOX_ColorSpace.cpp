/*
 * Gives C callers colour spaces as heap handles: made from device families, ICC profiles or PDF
 * objects, then asked for their parts or used to convert colours. Each space or function that is
 * handed out, including alternate, base and tint ones, is a new handle that must be destroyed by
 * the caller. Colours are written into points the caller has already initialised. Failures inside
 * Guard come back as the returned QOX_Exception.
 */
#include "lumosa/QOX_ColorSpace.h"

#include <algorithm>

#include "api/colour/Colour.h"
#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::ColorSpace;

// QOX_ColorSpaceGetType hands out the library's numbers untranslated, so the build must stop if
// the two enums disagree on this value.
static_assert(SameValues({QOX_ColorSpaceNull}, {PDF::ColorSpace::e_null}));

namespace {

ColorSpace& Space(QOX_ColorSpace handle) { return Unwrap<ColorSpace>(handle); }

}  // namespace

QOX_Exception QOX_ColorSpaceCreateDeviceGray(QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(ColorSpace::CreateDeviceGray()); });
}
QOX_Exception QOX_ColorSpaceCreateDeviceRGB(QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(ColorSpace::CreateDeviceRGB()); });
}
QOX_Exception QOX_ColorSpaceCreateDeviceCMYK(QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(ColorSpace::CreateDeviceCMYK()); });
}
QOX_Exception QOX_ColorSpaceCreatePattern(QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(ColorSpace::CreatePattern()); });
}
QOX_Exception QOX_ColorSpaceCreateICCFromFile(QOX_SDFDoc doc, QOX_UString path, QOX_ColorSpace* result) {
  return Guard([&] {
    // The opened file is moved into CreateICC, so it isn't closed here.
    auto file = std::make_unique<Filters::StdFile>(Text(path), Filters::StdFile::e_read_mode);
    *result = NewHandle(ColorSpace::CreateICC(Unwrap<SDF::Document>(doc), std::move(file)));
  });
}
QOX_Exception QOX_ColorSpaceCreateICCFromFilter(QOX_SDFDoc doc, QOX_Filter profile, QOX_ColorSpace* result) {
  return Guard([&] {
    // The input is taken in a statement of its own, before the document is unwrapped, so data
    // already holds it if a later step throws.
    auto data = TakeInput(profile);
    *result = NewHandle(ColorSpace::CreateICC(Unwrap<SDF::Document>(doc), std::move(data)));
  });
}
QOX_Exception QOX_ColorSpaceCreateICCFromBuffer(QOX_SDFDoc doc, const uint8_t* profile, uint32_t size,
                                                QOX_ColorSpace* result) {
  return Guard([&] {
    *result = NewHandle(ColorSpace::CreateICC(Unwrap<SDF::Document>(doc), Values(profile, size).data(), size));
  });
}
QOX_Exception QOX_ColorSpaceCreate(QOX_Obj object, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(ColorSpace(ObjectOf(object))); });
}
QOX_Exception QOX_ColorSpaceAssign(QOX_ColorSpace left, QOX_ColorSpace right) {
  // Assigns the value behind the handle, not the handle: both stay separate heap objects, and each
  // still needs its own destroy call.
  return Guard([&] { Space(left) = Space(right); });
}
QOX_Exception QOX_ColorSpaceDestroy(QOX_ColorSpace space) {
  // Take's result isn't kept, so the space ends with this statement and the handle must not be
  // used again.
  return Guard([&] { Take<ColorSpace>(space); });
}

QOX_Exception QOX_ColorSpaceGetTypeFromObj(QOX_Obj object, uint32_t* result) {
  return Guard([&] { *result = ColorSpace::GetType(ObjectOf(object)); });
}
// Takes the type from the caller, who can pass on what QOX_ColorSpaceGetTypeFromObj gave for the
// same object; no ColorSpace handle is needed for either call.
QOX_Exception QOX_ColorSpaceGetComponentNumFromObj(uint32_t type, QOX_Obj object, uint32_t* result) {
  return Guard(
      [&] { *result = ColorSpace::GetComponentNum(static_cast<ColorSpace::Type>(type), ObjectOf(object)); });
}

QOX_Exception QOX_ColorSpaceGetType(QOX_ColorSpace space, uint32_t* result) {
  return Guard([&] { *result = Space(space).GetType(); });
}
QOX_Exception QOX_ColorSpaceGetSDFObj(QOX_ColorSpace space, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Space(space).GetSDFObj()); });
}
QOX_Exception QOX_ColorSpaceGetComponentNum(QOX_ColorSpace space, uint32_t* result) {
  return Guard([&] { *result = Space(space).GetComponentNum(); });
}
QOX_Exception QOX_ColorSpaceInitColor(QOX_ColorSpace space, QOX_ColorPt* color) {
  return Guard([&] { Space(space).InitColor(Value(color)); });
}
QOX_Exception QOX_ColorSpaceInitComponentRanges(QOX_ColorSpace space, double* low, double* range, int32_t count) {
  return Guard([&] {
    std::vector<double> lows, ranges;
    Space(space).InitComponentRanges(lows, ranges);
    // The arrays must have exactly one entry per component: an RGB space takes a count of 3, while
    // 4 fails before anything is copied. The sign is tested first because -1 cast to size_t would
    // become a huge number.
    QOX_REQUIRE_AS("low.size()==num_comps && range.size()==num_comps",
                   count >= 0 && lows.size() == static_cast<size_t>(count), "Component Range Sizes Incorrect");
    std::copy(lows.begin(), lows.end(), low);
    std::copy(ranges.begin(), ranges.end(), range);
  });
}

QOX_Exception QOX_ColorSpaceConvert2Gray(QOX_ColorSpace space, const QOX_ColorPt* color, QOX_ColorPt* result) {
  return Guard([&] { Space(space).Convert2Gray(Value(color), Value(result)); });
}
QOX_Exception QOX_ColorSpaceConvert2RGB(QOX_ColorSpace space, const QOX_ColorPt* color, QOX_ColorPt* result) {
  return Guard([&] { Space(space).Convert2RGB(Value(color), Value(result)); });
}
QOX_Exception QOX_ColorSpaceConvert2CMYK(QOX_ColorSpace space, const QOX_ColorPt* color, QOX_ColorPt* result) {
  return Guard([&] { Space(space).Convert2CMYK(Value(color), Value(result)); });
}

QOX_Exception QOX_ColorSpaceGetAlternateColorSpace(QOX_ColorSpace space, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Space(space).GetAlternateColorSpace()); });
}
QOX_Exception QOX_ColorSpaceGetBaseColorSpace(QOX_ColorSpace space, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Space(space).GetBaseColorSpace()); });
}
QOX_Exception QOX_ColorSpaceGetHighVal(QOX_ColorSpace space, int32_t* result) {
  return Guard([&] { *result = Space(space).GetHighVal(); });
}
// The pointer is lent and comes without a size. In PDF the table has (high value + 1) entries of
// one byte per base component, so a high value of 255 over an RGB base means 256 * 3 = 768 bytes.
QOX_Exception QOX_ColorSpaceGetLookupTable(QOX_ColorSpace space, const uint8_t** result) {
  return Guard([&] { *result = Space(space).GetLookupTable(); });
}
// A uint8_t covers the indexes PDF allows, 0 to 255.
QOX_Exception QOX_ColorSpaceGetBaseColor(QOX_ColorSpace space, uint8_t index, QOX_ColorPt* result) {
  return Guard([&] { Space(space).GetBaseColor(index, Value(result)); });
}
QOX_Exception QOX_ColorSpaceGetTintFunction(QOX_ColorSpace space, QOX_Function* result) {
  return Guard([&] { *result = NewHandle(Space(space).GetTintFunction()); });
}
// All and None are special colorant names in PDF: the first marks every plate, the second leaves
// no mark.
QOX_Exception QOX_ColorSpaceIsAll(QOX_ColorSpace space, bool* result) {
  return Guard([&] { *result = Space(space).IsAll(); });
}
QOX_Exception QOX_ColorSpaceIsNone(QOX_ColorSpace space, bool* result) {
  return Guard([&] { *result = Space(space).IsNone(); });
}
