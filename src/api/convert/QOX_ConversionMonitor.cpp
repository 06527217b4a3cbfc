#include "lumosa/QOX_ConversionMonitor.h"

#include "api/frame/NewObjects.h"
#include "api/pdfdoc/Doc.h"
#include "convert/files/AnyDocument.h"
#include "convert/wvp/package/ConversionMonitor.h"

using namespace qox;
using namespace qox::api;
using WVP::ConversionMonitor;

namespace {

// Whatever isn't a dictionary holds no options.
WVP::WvpSettings Settings(QOX_Obj options) {
  SDF::Obj* const dictionary = ObjectOf(options);
  return WVP::ReadWvpSettings(dictionary && dictionary->IsDict() ? dictionary : nullptr);
}

ConversionMonitor& Get(QOX_ConversionMonitor handle) { return Unwrap<ConversionMonitor>(handle); }

}  // namespace

QOX_Exception QOX_ConvertToWvp(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] { WVP::WriteWvp(Doc(doc), Text(path), Settings(options)); });
}
QOX_Exception QOX_ConvertFileToWvp(QOX_UString from, QOX_UString to, QOX_Obj options) {
  return Guard([&] {
    const WVP::WvpSettings settings = Settings(options);
    WVP::WriteWvp(PDF::OpenAnyDocument(Text(from)), Text(to), settings);
  });
}
QOX_Exception QOX_ConvertToWvpStream(QOX_PDFDoc doc, QOX_Obj options, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<WVP::WvpStream>(Doc(doc), Settings(options))); });
}
QOX_Exception QOX_ConvertFileToWvpStream(QOX_UString path, QOX_Obj options, QOX_Filter* result) {
  return Guard([&] {
    const WVP::WvpSettings settings = Settings(options);
    *result = NewHandle(std::make_unique<WVP::WvpStream>(PDF::OpenAnyDocument(Text(path)), settings));
  });
}

QOX_Exception QOX_ConvertToWvpWithMonitor(QOX_PDFDoc doc, QOX_Obj options, QOX_ConversionMonitor* result) {
  return Guard([&] {
    auto monitor = std::make_unique<ConversionMonitor>(Doc(doc), Settings(options));
    *result = reinterpret_cast<QOX_ConversionMonitor>(monitor.release());
  });
}
QOX_Exception QOX_ConversionMonitorNext(QOX_ConversionMonitor monitor, bool* result) {
  return Guard([&] { *result = Get(monitor).Next(); });
}
QOX_Exception QOX_ConversionMonitorReady(QOX_ConversionMonitor monitor, bool* result) {
  return Guard([&] { *result = Get(monitor).IsReady(); });
}
QOX_Exception QOX_ConversionMonitorProgress(QOX_ConversionMonitor monitor, uint32_t* result) {
  return Guard([&] { *result = Get(monitor).GetProgress(); });
}
QOX_Exception QOX_ConversionMonitorFilter(QOX_ConversionMonitor monitor, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(Get(monitor).TakeStream()); });
}
QOX_Exception QOX_ConversionMonitorDestroy(QOX_ConversionMonitor monitor) {
  return Destroy<ConversionMonitor>(monitor);
}
