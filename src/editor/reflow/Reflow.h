// Sets the lines of a story anew where its letters have changed. The others stay as they are.
#pragma once

#include <optional>

#include "editor/reflow/WordDivider.h"

namespace qox::PDF::Editor {

enum class ReflowMode : uint8_t {
  text,      // the rest of a line moves along
  line,      // and becomes smaller when it must
  paragraph  // words go to other lines
};

struct ReflowSettings {
  ReflowMode mode = ReflowMode::paragraph;
  double smallest = 1;                   // how small letters may become
  std::optional<Alignment> alignment{};  // on the page. Else paragraphs keep theirs
};

// False: some text doesn't fit where it belongs. It stands there nevertheless.
bool Reflow(Story& story, const ReflowSettings& settings, WordDivider& divider);

}  // namespace qox::PDF::Editor
