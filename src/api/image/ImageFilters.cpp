/*
 * Creates the filters that deliver an image as RGB or RGBA, either from an image object or from a
 * page element. The overloads of Of choose by handle type: one wraps the object as a PDF::Image,
 * the other lets through only elements that hold an image. The filter comes back as a new handle
 * that the caller owns.
 */
#include "api/content/Content.h"
#include "api/frame/Frame.h"
#include "lumosa/QOX_Filter.h"
#include "pdf/image/Image.h"
#include "pdf/image/PixelFilters.h"

using namespace qox;
using namespace qox::api;

namespace {

PDF::Image Of(QOX_Image image) { return PDF::Image(&Unwrap<SDF::Obj>(image)); }
// Text, paths and other kinds of element are refused here, before a filter is built, so *result
// stays untouched.
const PDF::Element& Of(QOX_Element element) {
  const auto type = Value(element).GetType();
  QOX_REQUIRE(type == PDF::Element::e_image || type == PDF::Element::e_inline_image, "The element is no image");
  return Value(element);
}

}  // namespace

QOX_Exception QOX_FilterCreateImage2RGB(QOX_Image image, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PDF::Image2RGB>(Of(image))); });
}
QOX_Exception QOX_FilterCreateImage2RGBFromObj(QOX_Obj image, QOX_Filter* result) {
  return QOX_FilterCreateImage2RGB(image, result);
}
QOX_Exception QOX_FilterCreateImage2RGBA(QOX_Image image, bool clear_hidden, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PDF::Image2RGBA>(Of(image), clear_hidden)); });
}
QOX_Exception QOX_FilterCreateImage2RGBAFromObj(QOX_Obj image, bool clear_hidden, QOX_Filter* result) {
  return QOX_FilterCreateImage2RGBA(image, clear_hidden, result);
}
QOX_Exception QOX_FilterCreateImage2RGBFromElement(QOX_Element image, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PDF::Image2RGB>(Of(image))); });
}
QOX_Exception QOX_FilterCreateImage2RGBAFromElement(QOX_Element image, bool clear_hidden, QOX_Filter* result) {
  return Guard([&] {
    // The mask is fetched from the element and handed over beside the samples, whereas the call
    // for an image object passes just the image.
    PDF::ImageSamples samples(Of(image));
    *result =
        NewHandle(std::make_unique<PDF::Image2RGBA>(std::move(samples), Of(image).GetMask(), nullptr, clear_hidden));
  });
}
