// Text whose marks say what it looks like, as callers and files for translators write it: with the elements of web
// pages.
//
//   <p style="text-align:center">Read the <b>terms</b> <span style="color:#ff0000">first</span>.<br/>Then sign.</p>
#pragma once

#include <memory>
#include <optional>
#include <pugixml.hpp>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

// What nobody says is as in the text around it. Of marks within each other, the inner one counts.
struct MarkedStyle {
  std::optional<bool> is_bold{}, is_italic{}, is_underlined{}, is_struck{};
  std::string font{};                  // its family
  double size = 0;                     // in points
  double times_larger = 0;             // than the usual size
  std::optional<uint32_t> colour{};    // 0xRRGGBB
  std::optional<int> swatch{};         // the same by its number among those of the document
  std::optional<double> rise{};        // of the baseline, in points
  std::optional<double> width{};       // of the letters, in per cent
  std::optional<double> spacing{};     // behind each letter, in points
  std::string link{};                  // an address
  std::optional<uint32_t> original{};  // the number of a style that the paragraph had before a translation
};

struct MarkedRun {
  std::u32string text;  // a line ends at U'\n'
  std::shared_ptr<const MarkedStyle> style;
};

struct MarkedParagraph {
  std::vector<MarkedRun> runs{};
  char alignment = 0;       // as in StyleEntries.h
  uint32_t list_level = 0;  // from 1; 0: no list
  bool is_numbered = false;

  std::u32string GetText() const;
};

// White space with a line end in it is one blank. Line ends that stay are a character reference, or "<br/>".
std::vector<MarkedParagraph> ReadMarkedText(pugi::xml_node text);

// Replaces the names of web pages, such as "&eacute;". XML has decoded its own ones already: what is left of them was
// meant to be text.
std::string DecodeHTMLNames(StringRef text);

}  // namespace qox::PDF::Editor
