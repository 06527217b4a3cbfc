// Files that this library can't read, but an installed LibreOffice can: OpenDocument, Visio, Publisher and others.
//
// A document may name any file of this machine, and would show it. So the program sees nothing but the document and
// what it needs itself, where the kernel has Landlock. It asks no servers and runs no macros.
#pragma once

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

bool IsForInstalledOffice(StringRef ending);  // in small letters, with its "."
bool HasInstalledOffice() noexcept;

void AppendInstalledOfficePages(PDFDoc& doc, const UString& path);

}  // namespace qox::PDF
