// What a comparison of texts looks at, and how it marks what it finds.
#pragma once

#include "base/values/Options.h"
#include "text/diff/ComparedText.h"

namespace qox::PDF {

struct TextDiffOptions {
  struct Ink {
    uint32_t color;  // 0xRRGGBB
    double opacity;
  };

  TextDiffOptions() = default;
  // A value of a wrong kind is an error. What isn't there stays as it is below.
  explicit TextDiffOptions(OptionsBase& options);

  Ink a{0xE65247, 0.5}, b{0x5CE632, 0.5};  // for what only one of the texts has
  Ink move{0xFEF250, 0.8}, style{0x5555FF, 0.5};
  bool extra_moves = false;
  bool placeholders = true;  // seen where the other text has something
  bool styles = false;
  bool in_content_order = true;
  Text::ComparedText::Zones ignored;  // of each page
  // Files that have the recognized zones of each page: "PREFIX_1.json" and so on. Only for text that isn't compared in
  // the order of the content.
  UString zone_files_a, zone_files_b;
};

}  // namespace qox::PDF
