// How a place on a page fits into the view: the names of the numbers that a destination has behind its page.
#pragma once

namespace qox::FDF {

struct Fit {
  const char* name;
  const char* places[4];  // null: there are no more
};
inline constexpr Fit kFits[] = {
    {"XYZ", {"Left", "Top", "Zoom"}},
    {"Fit", {}},
    {"FitH", {"Top"}},
    {"FitV", {"Left"}},
    {"FitR", {"Left", "Bottom", "Right", "Top"}},
    {"FitB", {}},
    {"FitBH", {"Top"}},
    {"FitBV", {"Left"}},
};

}  // namespace qox::FDF
