// Values in the markup of fixed pages: lists of numbers, in which blanks and commas separate alike, and what they stand
// for.
#pragma once

#include <optional>

#include "base/core/StringRef.h"
#include "base/values/Matrix2D.h"
#include "base/values/Point.h"
#include "base/values/Rect.h"

namespace qox::XPS {

class NumberReader {
public:
  explicit NumberReader(StringRef text) : m_rest(text.View()) {}

  std::optional<double> Next();  // none at the end, and in front of what is no number
  double NextOr(double usual) { return Next().value_or(usual); }
  char TakeLetter();  // the next character when it begins no number, else 0
  bool IsAtEnd();

private:
  void SkipSeparators();
  std::string_view m_rest;
};

double ReadNumber(std::optional<StringRef> text, double usual);
bool ReadBool(std::optional<StringRef> text, bool usual);
// What is missing is that of the identity.
Matrix2D ReadMatrix(StringRef text);
// Left, top, width and height
std::optional<Rect> ReadRect(std::optional<StringRef> text);
std::optional<Point> ReadPoint(std::optional<StringRef> text);

}  // namespace qox::XPS
