// The scripts of a document, and texts that are kept like them: in a string or, when they are long, in a stream.
#pragma once

#include <vector>

#include "base/text/UString.h"

namespace qox::SDF {

class Document;
class Obj;

UString GetObjText(const Obj* object);  // empty for null and for objects of other kinds

// The scripts that run when the document is opened, in this order. What follows a damaged one is left out.
std::vector<UString> GetDocumentJavaScripts(Document& doc);

}  // namespace qox::SDF
