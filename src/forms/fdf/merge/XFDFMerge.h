// Brings form data and comments from XFDF into a document: new comments are added, those of the same names changed, and
// those that it names for that deleted.
#pragma once

#include "base/values/Options.h"
#include "forms/fdf/xfdf/XMLNode.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct MergeXFDFOptions {
  MergeXFDFOptions() = default;
  explicit MergeXFDFOptions(OptionsBase& options);  // a value of a wrong kind is an error

  bool force = false;      // takes annotations without names, and of several with the same name the last one
  bool any_angle = false;  // new appearances turn with their annotations, also by other angles than quarters
};

// What is wrong with the data is an error before anything changes.
void MergeXFDF(PDFDoc& doc, const FDF::XMLNode& xfdf, const MergeXFDFOptions& options);

}  // namespace qox::PDF
