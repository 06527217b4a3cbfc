// Sets the lines of a story anew where its letters have changed. The others stay as they are.
#pragma once

#include <map>
#include <optional>

#include "editor/reflow/WordDivider.h"

namespace qox::PDF::Editor {

enum class ReflowMode : uint8_t {
  text,      // the rest of a line moves along
  line,      // and becomes smaller when it must
  paragraph  // words go to other lines
};

constexpr double kUsualClosest = -0.035;  // see Fitting::closest

// What may change so that text fills its frame, each as a share of what it was
struct Fitting {
  double smallest = 1, largest = 1;            // letters, with the distance of their lines
  double least_leading = 1, most_leading = 1;  // the distance alone
  // How much closer letters may stand, and how much further, of their size; blanks become narrower and wider alike
  double closest = 0, furthest = 0;
  double narrowest_blank = 0, widest_blank = 0;
  double least_gap = 0, most_gap = 0;  // how much the distance of paragraphs may change, in points
  char place = 0;                      // of text that leaves room, as in Frame. 0: as it was
};

struct ReflowSettings {
  ReflowMode mode = ReflowMode::paragraph;
  Fitting fitting{};
  std::map<size_t, Fitting> own_fittings{};  // of frames that have others, by their numbers
  std::optional<Alignment> alignment{};      // on the page. Else paragraphs keep theirs
  std::optional<size_t> open_frame{};  // whose text goes on on another page: it keeps its size, and may have no room
};

// False: some text doesn't fit where it belongs. It stands there nevertheless.
bool Reflow(Story& story, const ReflowSettings& settings, WordDivider& divider);

}  // namespace qox::PDF::Editor
