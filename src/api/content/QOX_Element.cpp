/*
 * Opens the elements of page content to C callers: paths, images, shadings, text and marked
 * content, all behind one kind of handle. QOX_ElementGetType tells what an element is, and so
 * which other functions make sense for it. Objects, graphics states and raw arrays are only lent,
 * whereas shadings, colour spaces, strings, image data and character iterators are new handles for
 * the caller to release. Text is walked with PolyCharIterator, which keeps a copy of the character
 * it last stepped over.
 */
#include "lumosa/QOX_Element.h"

#include <bit>

#include "api/colour/Colour.h"
#include "api/content/Content.h"
#include "api/frame/Frame.h"
#include "api/frame/PolyIterator.h"
#include "api/frame/SameValues.h"
#include "api/values/Matrix.h"
#include "api/values/RectHandle.h"
#include "io/streams/PartFilter.h"
#include "pdf/structure/STree.h"

namespace qox {
namespace {

// The characters of shown text
class PolyCharIterator final : public PolyIterator {
public:
  explicit PolyCharIterator(const PDF::CharIterator& at) : m_at(at) {}

  void Next() override {
    // The copy must be made before the step, as m_at no longer points at this character
    // afterwards.
    m_previous = m_at.Current();
    m_at.Next();
  }
  // Tells whether there is a character at the current place, not whether another follows: for two
  // characters it is true at the first and the second, and false after two calls of Next. A
  // default CharIterator marks the end.
  bool HasNext() const override { return m_at != PDF::CharIterator(); }
  // The interface hands out void*, so the const has to go; C callers see the same bytes as a
  // QOX_CharData. Call it only while HasNext is true.
  void* Current() override { return const_cast<PDF::CharData*>(&m_at.Current()); }
  // Points into this iterator, so the next call of Next overwrites what the caller sees there.
  void* GetPrev() override { return &m_previous; }
  // SameKind turns the source into this class first; the assignment then copies both the place and
  // the previous character.
  void Assign(const PolyIterator& source) override {
    *this = SameKind<PolyCharIterator>(source, "qox::PolyCharIterator::Assign");
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyCharIterator>(*this); }

private:
  PDF::CharIterator m_at;
  PDF::CharData m_previous;
};

}  // namespace
}  // namespace qox

using namespace qox;
using namespace qox::api;

// The type goes out as a bare number, so the C constant must equal the library's.
static_assert(SameValues({QOX_ElementMarkedContentPoint}, {PDF::Element::e_marked_content_point}));

// Every element

QOX_Exception QOX_ElementGetType(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(element).GetType()); });
}
QOX_Exception QOX_ElementGetGState(QOX_Element element, QOX_GState* result) {
  // The address of the element's own state is lent, so changes made through it act on this
  // element.
  return Guard([&] { *result = Lend(&Value(element).GetGState()); });
}
QOX_Exception QOX_ElementGetCTM(QOX_Element element, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Value(element).GetCTM()); });
}
QOX_Exception QOX_ElementGetBBox(QOX_Element element, QOX_Rect* box, bool* result) {
  return Guard([&] {
    // A local takes the box, which is copied out whatever the answer is; callers should use it
    // only when result is true.
    Rect covered;
    *result = Value(element).GetBBox(covered);
    Value(box) = covered;
  });
}
QOX_Exception QOX_ElementIsOCVisible(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsOCVisible(); });
}
QOX_Exception QOX_ElementGetStructMCID(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = Value(element).GetStructMCID(); });
}
QOX_Exception QOX_ElementGetParentStructElement(QOX_Element element, QOX_SElement* result) {
  // The structure element goes out by value, bit for bit, so there is no handle to release; the
  // build fails if the two types differ in size.
  return Guard(
      [&] { *result = std::bit_cast<QOX_SElement>(PDF::Struct::SElement(Value(element).GetParentStructElement())); });
}

// Paths

QOX_Exception QOX_ElementGetPathTypes(QOX_Element element, const uint8_t** result) {
  // Lends a pointer into the element's own array; its length comes from
  // QOX_ElementGetPathTypesCount.
  return Guard([&] { *result = Value(element).GetPathTypes().data(); });
}
QOX_Exception QOX_ElementGetPathTypesCount(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(element).GetPathTypes().size()); });
}
QOX_Exception QOX_ElementGetPathPoints(QOX_Element element, const double** result) {
  return Guard([&] { *result = Value(element).GetPathPoints().data(); });
}
// Counts doubles, not pairs: two points with x and y make 4. QOX_ElementSetPathPoints takes its
// count the same way.
QOX_Exception QOX_ElementGetPathPointCount(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(element).GetPathPoints().size()); });
}
QOX_Exception QOX_ElementSetPathTypes(QOX_Element element, const uint8_t* types, int32_t count) {
  return Guard([&] { Value(element).SetPathTypes(Values(types, count)); });
}
QOX_Exception QOX_ElementSetPathPoints(QOX_Element element, const double* points, int32_t count) {
  return Guard([&] { Value(element).SetPathPoints(Values(points, count)); });
}

QOX_Exception QOX_ElementIsClippingPath(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsClippingPath(); });
}
QOX_Exception QOX_ElementIsStroked(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsStroked(); });
}
QOX_Exception QOX_ElementIsFilled(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsFilled(); });
}
// False means the even-odd rule, the other one PDF has. The clip has a flag of its own, so one
// path can fill by one rule and clip by the other.
QOX_Exception QOX_ElementIsWindingFill(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsWindingFill(); });
}
QOX_Exception QOX_ElementIsClipWindingFill(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsClipWindingFill(); });
}
QOX_Exception QOX_ElementSetPathClip(QOX_Element element, bool clip) {
  return Guard([&] { Value(element).SetPathClip(clip); });
}
QOX_Exception QOX_ElementSetPathStroke(QOX_Element element, bool stroke) {
  return Guard([&] { Value(element).SetPathStroke(stroke); });
}
QOX_Exception QOX_ElementSetPathFill(QOX_Element element, bool fill) {
  return Guard([&] { Value(element).SetPathFill(fill); });
}
QOX_Exception QOX_ElementSetWindingFill(QOX_Element element, bool winding) {
  return Guard([&] { Value(element).SetWindingFill(winding); });
}
QOX_Exception QOX_ElementSetClipWindingFill(QOX_Element element, bool winding) {
  return Guard([&] { Value(element).SetClipWindingFill(winding); });
}

// Images, forms and shadings

QOX_Exception QOX_ElementGetXObject(QOX_Element element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(element).GetXObject()); });
}
QOX_Exception QOX_ElementGetShading(QOX_Element element, QOX_Shading* result) {
  // Each call makes a new handle, to be ended with QOX_ShadingDestroy.
  return Guard([&] { *result = NewHandle(Value(element).GetShading()); });
}
QOX_Exception QOX_ElementGetImageData(QOX_Element element, QOX_Filter* result) {
  return Guard([&] {
    auto data = Value(element).GetImageData();
    const SDF::Obj* const image = Value(element).GetXObject();  // null for an inline one
    // For an image XObject the data goes through TakePart with the raw stream length, which counts
    // the bytes as stored and not as decoded. An inline image has no such object to ask, so its
    // data passes as it is, and so does null data.
    if (data && image) data = Filters::TakePart(std::move(data), image->GetRawStreamLength());
    *result = NewHandle(std::move(data));
  });
}
QOX_Exception QOX_ElementGetImageDataSize(QOX_Element element, int32_t* result) {
  return Guard([&] {
    const uint64_t size = Value(element).GetImageDataSize();
    // The size is 64 bits wide inside but 32 in the C interface: 2147483647 still passes, while
    // 2147483648 fails here and doesn't turn negative in the cast.
    QOX_REQUIRE(size <= INT32_MAX, "The image has more data than 32 bits can tell");
    *result = static_cast<int32_t>(size);
  });
}
QOX_Exception QOX_ElementGetImageColorSpace(QOX_Element element, QOX_ColorSpace* result) {
  return Guard([&] { *result = NewHandle(Value(element).GetImageColorSpace()); });
}
QOX_Exception QOX_ElementGetImageWidth(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = Value(element).GetImageWidth(); });
}
QOX_Exception QOX_ElementGetImageHeight(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = Value(element).GetImageHeight(); });
}
QOX_Exception QOX_ElementGetDecodeArray(QOX_Element element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(element).GetDecodeArray()); });
}
QOX_Exception QOX_ElementGetBitsPerComponent(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = Value(element).GetBitsPerComponent(); });
}
QOX_Exception QOX_ElementGetComponentNum(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = Value(element).GetComponentNum(); });
}
QOX_Exception QOX_ElementIsImageMask(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsImageMask(); });
}
QOX_Exception QOX_ElementIsImageInterpolate(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).IsImageInterpolate(); });
}
QOX_Exception QOX_ElementGetMask(QOX_Element element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(element).GetMask()); });
}
QOX_Exception QOX_ElementGetImageRenderingIntent(QOX_Element element, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Value(element).GetImageRenderingIntent()); });
}

// Text

QOX_Exception QOX_ElementGetTextString(QOX_Element element, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Value(element).GetTextString()); });
}
// Lends the bytes as they stand in the string, in the font's own codes; QOX_ElementGetTextString
// gives text in a new handle.
QOX_Exception QOX_ElementGetTextData(QOX_Element element, const uint8_t** result) {
  return Guard([&] { *result = Value(element).GetTextData().Bytes(); });
}
QOX_Exception QOX_ElementGetTextDataSize(QOX_Element element, int32_t* result) {
  // Counts bytes, not characters: three characters in a font with two-byte codes give 6.
  return Guard([&] { *result = static_cast<int32_t>(Value(element).GetTextData().size()); });
}
QOX_Exception QOX_ElementGetTextMatrix(QOX_Element element, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Value(element).GetTextMatrix()); });
}
QOX_Exception QOX_ElementHasTextMatrix(QOX_Element element, bool* result) {
  return Guard([&] { *result = Value(element).HasTextMatrix(); });
}
QOX_Exception QOX_ElementGetTextLength(QOX_Element element, double* result) {
  return Guard([&] { *result = Value(element).GetTextLength(); });
}
QOX_Exception QOX_ElementGetPosAdjustment(QOX_Element element, double* result) {
  return Guard([&] { *result = Value(element).GetPosAdjustment(); });
}
QOX_Exception QOX_ElementGetCharIterator(QOX_Element element, QOX_Iterator* result) {
  // The iterator is the caller's to release, but walks the text of this element, so keep the
  // element alive meanwhile.
  return Guard([&] { *result = NewHandle(std::make_unique<PolyCharIterator>(Value(element).GetCharIterator())); });
}
QOX_Exception QOX_ElementSetTextData(QOX_Element element, const uint8_t* data, int32_t size) {
  return Guard([&] { Value(element).SetTextData(Bytes(data, size)); });
}
// QOX_ElementSetTextData doesn't call this itself, so ask for new metrics after changing the
// bytes.
QOX_Exception QOX_ElementUpdateTextMetrics(QOX_Element element) {
  return Guard([&] { Value(element).UpdateTextMetrics(); });
}
QOX_Exception QOX_ElementSetTextMatrix(QOX_Element element, const QOX_Matrix2D* matrix) {
  return Guard([&] { Value(element).SetTextMatrix(Value(matrix)); });
}
QOX_Exception QOX_ElementSetTextMatrixEntries(QOX_Element element, double a, double b, double c, double d, double h,
                                              double v) {
  // The last two entries are the shift: 1, 0, 0, 1, 72, 720 moves the text 72 to the right and 720
  // up without scaling or turning it.
  return Guard([&] { Value(element).SetTextMatrix({a, b, c, d, h, v}); });
}
QOX_Exception QOX_ElementSetPosAdjustment(QOX_Element element, double adjustment) {
  return Guard([&] { Value(element).SetPosAdjustment(adjustment); });
}
QOX_Exception QOX_ElementGetNewTextLineOffset(QOX_Element element, double* x, double* y) {
  // GetNewTextLineOffset fills the outputs by reference, so they start at zero and never show what
  // the caller's variables held before.
  return Guard([&] {
    *x = *y = 0;
    Value(element).GetNewTextLineOffset(*x, *y);
  });
}
QOX_Exception QOX_ElementSetNewTextLineOffset(QOX_Element element, double x, double y) {
  return Guard([&] { Value(element).SetNewTextLineOffset(x, y); });
}

// Marked content

QOX_Exception QOX_ElementGetMCTag(QOX_Element element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(element).GetMCTag()); });
}
// In PDF a property list comes only with the operators BDC and DP; BMC and MP carry a tag alone.
QOX_Exception QOX_ElementGetMCPropertyDict(QOX_Element element, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Value(element).GetMCPropertyDict()); });
}
