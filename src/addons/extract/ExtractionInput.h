// Documents that data are taken out of, and which of their pages: the options "PDFPassword" and "Pages" ("1-5").
#pragma once

#include "base/text/UString.h"
#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct PageSpanOption {
  uint32_t first, last;
};
PageSpanOption ReadPageSpan(const PDFDoc& doc, OptionsBase& options);

void UnlockForExtraction(PDFDoc& doc, OptionsBase& options);
PDFDoc OpenForExtraction(const UString& pdf, OptionsBase& options);  // an error for files of other kinds

}  // namespace qox::PDF
