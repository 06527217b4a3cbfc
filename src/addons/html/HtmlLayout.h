// What all web pages of a conversion share: paper, margins, what stands in them, and what their servers are told.
#pragma once

#include <map>
#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF {

// "21 cm" -> inches. A pixel is as large as the resolution says; a point is 4/3 pixels.
double ParseLength(StringRef text, double dots_per_inch);

struct HtmlLayout {
  void Check() const;  // raises an error when the margins leave no room

  // In inches; a paper of 0 is that of the program
  double width = 0, height = 0, top = 0, bottom = 0, left = 0, right = 0;
  bool is_landscape = false;
  std::string header{}, footer{};  // HTML
  std::map<std::string, std::string> cookies{}, headers{};
  bool has_sandbox = true, is_careful = false;  // with what the machine may lack
  std::string log{};                            // the path of a file
};

}  // namespace qox::PDF
