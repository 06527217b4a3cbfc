// What programs ask of a print job, in a dictionary.
#pragma once

#include "convert/print/PrintFormatter.h"

namespace qox::PDF {

struct PrintSettings {
  PrintFormat format;
  int copies = 1;
  bool is_collated = true;
  enum Sides { as_usual, one, long_edge, short_edge } sides = as_usual;
  bool is_colored = true;
  int resolution = 300;  // dots an inch
  int paper_code = 1;    // see GetPaperSize; 0: the paper of `format`
};

// Null: the usual ones. See QOX_Print.h for the names.
PrintSettings ReadPrintSettings(SDF::Obj* dictionary);

}  // namespace qox::PDF
