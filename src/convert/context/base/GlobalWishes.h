// Settings of all contexts in this process, which the operation "config" stores: "ExcelMaxAllowedCellCount" (a number),
// "Locale" and "HTML2PDFModulePath" (texts). Others are passed over.
#pragma once

#include "base/values/JSONValue.h"

namespace qox::PDF {

void StoreGlobalWishes(const JSONValue& wishes);
JSONValue GetGlobalWish(const char* name);  // undefined when it isn't there

}  // namespace qox::PDF
