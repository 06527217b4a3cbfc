// The text that was found in pictures of pages, and the documents that tell it to others:
//
//   {"Page": [{"num": 1, "dpi": 300, "origin": "TopLeft", "Para": [{"Line": [{"box": [10, 20, 90, 32], "Word": [
//     {"x": 10, "y": 32, "length": 40, "font-size": 12, "text": "Hello", "orientation": "U"}]}]}]}]}
//
//   <Doc><Page num="1" dpi="300.000000" origin="TopLeft"><Para id="1"><Line box="10 20 90 32" id="1">
//     <Word x="10.000000" ... orientation="U">Hello</Word></Line></Para></Page></Doc>
//
// A page may also have its words directly, without paragraphs and lines. Lengths are in points of the page as it is
// seen.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::PDF {

// Where it begins: the left end of its lower edge, as it is read. But where it runs upwards, y is its end.
struct RecognizedWord {
  double x = 0, y = 0, length = 0, size = 0;
  std::string text{};
  // Up, left, down or right: where the tops of its letters point
  char orientation = 'U';
};

struct RecognizedLine {
  std::array<double, 4> box{};
  std::vector<RecognizedWord> words{};
};

using RecognizedParagraph = std::vector<RecognizedLine>;

struct RecognizedPage {
  std::vector<RecognizedParagraph> paragraphs{};
  bool counts_from_bottom = false;  // y
  double dots_per_inch = 300;       // of its picture
};

// One for each page of a document. What is told of others is passed over, as are words that lack something. An error
// for a text of another kind.
std::vector<RecognizedPage> ReadRecognizedJson(StringRef text, uint32_t page_count);
std::vector<RecognizedPage> ReadRecognizedXml(StringRef text, uint32_t page_count);
RecognizedPage ReadRecognizedPage(StringRef json);  // what programs tell of one: {"Page": {"Para": ...}}

std::string WriteRecognizedJson(const std::vector<RecognizedPage>& pages);
std::string WriteRecognizedXml(const std::vector<RecognizedPage>& pages);

}  // namespace qox::PDF
