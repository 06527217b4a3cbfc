/*
 * Runs small contents through a real element reader and the joining one, and compares the elements
 * that come out, written as one line of words. This shows both where text objects begin and end
 * and where the joined characters stand on the page, so a run that is joined but misplaced fails
 * too.
 */
#include <gtest/gtest.h>

#include "pdf/content/ElementReaderImpl.h"
#include "sdf/test/TextObjects.h"
#include "text/runs/TextOptimizingReader.h"

namespace qox::PDF::Text {
namespace {

// Each element as a word: "[" and "]" around text, a path as "-", text with the place of its first and last character.
std::string Read(const std::string& content) {
  TextObjects objects;
  SDF::Obj* const resources = objects.Make(
      "<</Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Courier>> /V <</Type /Font /Subtype /Type0 /BaseFont /V "
      "/Encoding /Identity-V /DescendantFonts [<</Type /Font /FontDescriptor <</Flags 4>> /Subtype /CIDFontType0 "
      "/BaseFont /V /CIDSystemInfo "
      "<</Registry "
      "(Adobe) /Ordering (Japan1) /Supplement 0>> >>]>> >> >>");
  // `lines` keeps a reference to this reader, and the reader works on `objects`; hence the order
  // of the declarations.
  ElementReaderImpl reader;
  reader.Begin(*objects.MakeStream("", content), resources);
  TextOptimizingReader lines(reader);
  std::string result;
  while (const Element* element = lines.Next()) {
    if (!result.empty()) result += ' ';
    if (element->GetType() != Element::e_text) {
      result += element->GetType() == Element::e_text_begin ? "["
                : element->GetType() == Element::e_text_end ? "]"
                                                            : "-";
      continue;
    }
    double x = 0, last_x = 0;
    // Taken per element, since a run behind the first one is placed by its adjustment and not by a
    // matrix of its own.
    const Matrix2D to_page = element->GetCTM() * element->GetTextMatrix();
    for (CharIterator c = element->GetCharIterator(); c != element->GetCharIteratorEnd(); c.Next()) {
      // Mult changes both coordinates, so each character needs its own y, though only x is
      // written.
      double y = c->y;
      last_x = c->x;
      to_page.Mult(&last_x, &y);
      if (c == element->GetCharIterator()) x = last_x;
    }
    result += element->GetTextData().ToStdString() + "@" + std::to_string(std::lround(x)) + "-" +
              std::to_string(std::lround(last_x));
  }
  return result;
}

// The second number is the origin of the last letter, not its right edge: "abcdef" from 10 on
// gives 10 + 5 x 6 = 40. With 200 Tz letters are 12 wide, so "cd" stands at 22 and 34. Two pairs
// of brackets mean that the second piece was refused.
TEST(TextOptimizer, JoinsWhatStandsInALine) {
  const struct {
    const char* name;
    const char* content;
    const char* elements;
  } kCases[] = {
      // letters are 6 wide
      {"words", "BT /F 10 Tf 10 50 Td (ab) Tj 12 0 Td (cd) Tj ET BT /F 10 Tf 34 50 Td (ef) Tj ET", "[ abcdef@10-40 ]"},
      {"spaced letters", "BT /F 10 Tf 10 50 Td (a) Tj 8 0 Td (b) Tj 8 0 Td (c) Tj ET", "[ abc@10-26 ]"},
      {"a gap", "BT /F 10 Tf 10 50 Td (abcd) Tj 60 0 Td (efgh) Tj ET", "[ abcd@10-28 efgh@70-88 ]"},
      {"another line", "BT /F 10 Tf 10 50 Td (ab) Tj 12 1 Td (cd) Tj ET", "[ ab@10-16 ] [ cd@22-28 ]"},
      {"another colour", "BT /F 10 Tf 10 50 Td (ab) Tj 1 0 0 rg (cd) Tj ET", "[ ab@10-16 ] [ cd@22-28 ]"},
      {"wider letters", "BT /F 10 Tf 10 50 Td (ab) Tj 200 Tz (cd) Tj ET", "[ ab@10-16 ] [ cd@22-34 ]"},
      {"a step back", "BT /F 10 Tf 50 50 Td (ab) Tj -40 0 Td (cd) Tj ET", "[ ab@50-56 ] [ cd@10-16 ]"},
      {"a path between", "BT /F 10 Tf 10 50 Td (ab) Tj ET 0 0 1 1 re f BT /F 10 Tf 22 50 Td (cd) Tj ET",
       "[ ab@10-16 ] - [ cd@22-28 ]"},
  };
  for (const auto& c : kCases) EXPECT_EQ(Read(c.content), c.elements) << c.name;
}

TEST(TextOptimizer, LeavesVerticalTextAlone) {
  // Vertical text is passed on as it was read, so the result starts with the code bytes 00 41. The
  // length is given because the string has a zero byte in it.
  EXPECT_EQ(Read("BT /V 10 Tf 10 50 Td <00410042> Tj ET").substr(0, 2), std::string("\0A", 2));
}

}  // namespace
}  // namespace qox::PDF::Text
