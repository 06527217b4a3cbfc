// Sends pages to a printer that CUPS knows.
#pragma once

#include "convert/print/PrintSettings.h"

namespace qox::PDF {

struct PrintJob {
  UString printer;              // empty: the default one
  UString name;                 // in its queue; empty: the title of the document
  UString output;               // a path: the pages are saved there as PDF, without a printer
  std::vector<uint32_t> pages;  // their numbers
  PrintSettings settings;
  const OCG::Context* layers = nullptr;  // null: what the document says
  const std::atomic<bool>* cancel = nullptr;
};

// Returns when the queue has the job. A cancelled one is no error.
void Print(const PDFDoc& doc, PrintJob job);

}  // namespace qox::PDF
