// A file of any kind that a context works on as PDF: "convert" writes it to its place. Conversions that go page by page
// lend the context their document at once; of other files it has no pages before.
#pragma once

#include "base/values/JSONValue.h"
#include "convert/flow/DocumentConversion.h"

namespace qox::PDF {

class SourceFile {
public:
  // Settings may be null, or {"officeOptions": TEXT}, whose text has the options of office files in JSON. A PDF file is
  // copied at once. What is there already is not made again.
  SourceFile(const UString& from, const UString& to, const JSONValue& settings);

  // Of "convert": "cadOptions" and "cadFetchedOptions", texts in JSON, and "authSpecialHeader", which the server of a
  // web page is told.
  void Convert(const JSONValue& args);
  PDFDoc GetDoc() const;

private:
  void AppendDrawing(PDFDoc& doc, const JSONValue& args) const;
  void AppendWebPage(const PDFDoc& doc, const JSONValue& args) const;

  UString m_from, m_to;
  RefPtr<DocumentConversion> m_conversion;
  PDFDoc m_doc;
};

}  // namespace qox::PDF
