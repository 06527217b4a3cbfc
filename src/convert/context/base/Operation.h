// What a server may ask of a document: {"op": "tiles", "args": {"p": 0, ...}}. Each operation is a function in a table,
// see run/CommandContext.cpp. Arguments of a wrong kind count as missing.
#pragma once

#include <cmath>
#include <vector>

#include "base/values/JSONValue.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// How far clients zoom: steps in parts of one, such as 1, 2, 4 for halves up to twice the size
struct ZoomSteps {
  int parts = 1;
  std::vector<int> steps{1, 2, 4, 6, 8, 10};
};

struct OperationInput {
  PDFDoc doc;  // stays the one that it was, whatever others do meanwhile
  const JSONValue& args;
  UString password;
  ZoomSteps zooms;

  std::string GetText(const char* name) const { return args.Get(name).GetString(); }
  bool GetFlag(const char* name) const { return args.Get(name).GetBool(); }
  Page GetPage() const {  // the argument counts from 0
    const int number = args.Get("p").GetInt();
    return number >= 0 ? doc.FindPage(static_cast<uint32_t>(number) + 1) : Page();
  }
};

struct Operation {
  const char* name;
  JSONValue (*run)(const OperationInput& input);
};

}  // namespace qox::PDF
