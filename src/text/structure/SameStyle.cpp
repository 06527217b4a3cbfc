/*
 * Compares styles by size, colour and font, where two font objects also match by name.
 */
#include "text/structure/SameStyle.h"

#include <string>

#include "pdf/font/Font.h"

namespace qox::PDF::Text {

bool HaveSameFont(const Style* a, const Style* b) {
  if (!a || !b) return false;
  if (a->font == b->font) return true;
  const auto name_of = [](const Style& style) {
    const std::string name = Font(style.font).GetName().ToStdString();
    // A prefix of six characters and a plus is cut off: "ABCDEF+Helvetica" gives "Helvetica". A
    // name with nothing behind the plus stays whole.
    return name.find('+') == 6 && name.size() > 7 ? name.substr(7) : name;
  };
  return name_of(*a) == name_of(*b);
}

bool AreEqual(const Style* a, const Style* b) {
  if (a == b) return true;
  return a && b && a->size == b->size && a->red == b->red && a->green == b->green && a->blue == b->blue &&
         HaveSameFont(a, b);
}

}  // namespace qox::PDF::Text
