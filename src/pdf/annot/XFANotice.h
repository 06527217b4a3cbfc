// Some forms can be laid out by XFA readers only. What is drawn in the place of their page says so.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// A page of another document, which is like this one in size and rotation. It is drawn in forms/pages.
Page CreateXFANotice(PDFDoc& doc, const Page& like);

}  // namespace qox::PDF
