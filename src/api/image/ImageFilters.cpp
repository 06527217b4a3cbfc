#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_Filter.h"
#include "pdf/image/Image.h"
#include "pdf/image/PixelFilters.h"

using namespace qox;
using namespace qox::api;

namespace {

PDF::Image Of(QOX_Image image) { return PDF::Image(&Unwrap<SDF::Obj>(image)); }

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
