#pragma once

#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox {

// A page of 300 x 300 points. /T is half transparent, /M multiplies, /G a group that shows a black square.
struct PageSource : TextObjects {
  explicit PageSource(const std::string& content, const char* annotations = "[]") {
    doc = pdf.GetHandle();
    SDF::Obj* const form = MakeStream("/Subtype /Form /BBox [0 0 30 30] /Group <</S /Transparency>>", "0 0 15 15 re f");
    SDF::Obj* const page = pdf.PageCreate(Rect(0, 0, 300, 300)).GetSDFObj();
    SDF::Obj* const resources = Make(
        "<</ExtGState <</T <</ca .5 /CA .5>> /M <</BM /Multiply>> >> /Font <</F <</Type /Font /Subtype /Type1 "
        "/BaseFont /Helvetica /Encoding /WinAnsiEncoding>> >> /XObject <<>> >>");
    resources->FindObj("XObject")->Put("G", form);
    page->Put("Resources", resources);
    page->Put("Contents", doc->CreateIndirectStream(content.data(), content.size(), nullptr));
    page->Put("Annots", Make(annotations));
    pdf.PagePushBack(PDF::Page(page));
  }

  PDF::PDFDoc pdf;
};

}  // namespace qox
