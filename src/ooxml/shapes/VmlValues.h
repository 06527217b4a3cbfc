// Values as VML writes them, the older language of drawings.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "base/core/StringRef.h"
#include "base/values/Point.h"

namespace qox::OOXML {

// What numbers count. On a page they are pixels; in a group they are units of its own, and lengths with a unit are
// twips there.
struct VmlUnits {
  double plain = 0.75, point = 1;

  static constexpr VmlUnits InGroup() { return {1, 20}; }
};

std::optional<double> ReadVmlLength(StringRef text, VmlUnits units = {});  // "12pt", "1in"
std::vector<double> ReadVmlLengths(StringRef text, VmlUnits units = {});   // with commas; what is missing is 0
Point ReadVmlPair(std::optional<StringRef> text, Point otherwise);         // "21600,21600"
std::optional<double> ReadVmlFraction(std::optional<StringRef> text);      // "32768f", "50%" or ".5"
double ReadVmlAngle(StringRef text);                                       // in degrees: "45", "2949120fd"

// "#4472c4 [3204]", "red" or "fill darken(118)", which changes the second colour. Opaque; none when it is no colour.
std::optional<uint32_t> ReadVmlColor(StringRef text, uint32_t fill = 0xFF000000);

// "position:absolute;margin-left:12pt". Of equal names the last one counts.
class VmlStyle {
public:
  explicit VmlStyle(StringRef text);

  StringRef operator[](StringRef name) const;  // empty when it isn't stated
  double GetLength(StringRef name, VmlUnits units = {}) const {
    return ReadVmlLength((*this)[name], units).value_or(0);
  }

private:
  std::vector<std::pair<StringRef, StringRef>> m_values;
};

}  // namespace qox::OOXML
