#include "lumosa/QOX_Convert.h"

#include "api/pdfdoc/Doc.h"
#include "convert/flow/TextConversion.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_ConvertFromText(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options) {
  return Guard([&] {
    PDF::PDFDoc target = Doc(doc);
    PDF::Convert::FromText(target, Text(path), ObjectOf(options));
  });
}
