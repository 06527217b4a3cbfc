// From the handle of a document to the document.
#pragma once

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_PDFDoc.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::api {

inline PDF::PDFDoc Doc(QOX_PDFDoc handle) { return PDF::PDFDoc(RefPtr<SDF::Document>(&Unwrap<SDF::Document>(handle))); }

}  // namespace qox::api
