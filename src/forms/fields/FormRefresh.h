// The fields of a whole form, as they are when its file asks for new appearances with /NeedAppearances.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Gives new appearances to all widgets. Values that stand with a widget go to its field, and fields of one name and
// type become one. An error costs the field itself only.
void RefreshFieldAppearances(const PDFDoc& doc);
// The same, but appearances stay that show the value already.
void ShowFieldValues(const PDFDoc& doc);
// This once, for a file that asks for new appearances. A document needs its password for that. In a signed one only the
// eye gets them: its next update leaves the file's own.
void RefreshNeedAppearances(const PDFDoc& doc);

}  // namespace qox::PDF
