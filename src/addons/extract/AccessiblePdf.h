// PDF/UA files, which screen readers can read out: a program of others finds what is on the pages, and they get tags.
#pragma once

#include "base/text/UString.h"
#include "base/values/Options.h"

namespace qox::PDF {

void WriteAccessiblePdf(const UString& pdf, const UString& to, OptionsBase& options);  // see QOX_PDFUAConformance.h

}  // namespace qox::PDF
