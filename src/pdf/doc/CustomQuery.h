// Shows and changes the objects of a document, as a request in JSON asks for it:
//
//   {"get": {"trailer": 1, "xref": 1, "catalog": 1, "pages": 1, "objectsByNum": [3, "5"], "pagesByNum": [1]}}
//   {"set": {"objectsByNum": {"3": {"Rotate": 90}}}}
//
// or an array of these. The answer has the same form, with the objects as they are then.
#pragma once

#include "base/values/JSONValue.h"

namespace qox::SDF {
class Document;
}

namespace qox::PDF {

JSONValue CustomQuery(SDF::Document& doc, const JSONValue& request);

}  // namespace qox::PDF
