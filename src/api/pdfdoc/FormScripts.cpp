#include "api/pdfdoc/Doc.h"
#include "forms/script/DocJSContext.h"
#include "sdf/doc/Document.h"

using namespace qox::api;

QOX_Exception QOX_PDFDocJSContextInitialize(QOX_PDFDoc doc) {
  return Guard([&] { qox::js::Initialize(Doc(doc).GetDocument()); });
}
