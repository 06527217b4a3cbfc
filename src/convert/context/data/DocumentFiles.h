// Other files of the same document. What the context has changed in memory isn't in them.
//
//   linearize        {"dest": PATH}    shows its first page before the rest has arrived
//   docmod, "print"  {"dest": PATH, "merge": [PATH, ...], "print": false}
//
// The endings of the merged files tell what each is for, one after the other:
//
//   .xfdf    all comments that the file is to have
//   .png     a picture over each page
//   .redact  XFDF with areas whose content goes for good
//   .sewama  a picture that is hardly seen, in an ink of its own
//   .pdfa    a text such as "2b": the file becomes PDF/A, after all else
//
// With "print", the file is printed when somebody opens it.
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

PDFDoc OpenSource(const OperationInput& input);  // the file once more

JSONValue WriteLinearized(const OperationInput& input);
JSONValue WriteModified(const OperationInput& input);
JSONValue WritePrinting(const OperationInput& input);

}  // namespace qox::PDF
