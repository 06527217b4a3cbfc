// What the styles of a text come to: flat, and never changed once it is made.
#pragma once

#include <compare>
#include <string>
#include <vector>

#include "layout/borders/Border.h"

namespace qox::Layout {

enum TextFlags : uint32_t {  // documents store them
  e_bold = 1,
  e_italic = 2,
  e_double_strike = 4,
  e_strike = 8,
  e_all_capitals = 0x10,
  e_small_capitals = 0x20,
  e_superscript = 0x40,
  e_subscript = 0x80,
  e_standard_ligatures = 0x100,
  e_kerning = 0x200,
  e_historical_ligatures = 0x400,
  e_contextual_ligatures = 0x800,
  e_discretionary_ligatures = 0x1000,
  e_contextual_alternates = 0x2000,
  e_right_to_left = 0x20000,
  e_not_selectable = 0x100000,
};

// What readers of running text expect of a font.
constexpr uint32_t kUsualFeatures = e_standard_ligatures | e_kerning | e_contextual_ligatures | e_contextual_alternates;

enum class Underline : uint32_t {  // documents store them
  none = 0,
  plain = 2,
  words = 4,
  two = 8,
  thick = 32,
  dots = 64,
  thick_dots = 128,
  dashes = 256,
  thick_dashes = 512,
  long_dashes = 1024,
  thick_long_dashes = 2048,
  dash_dot = 4096,
  thick_dash_dot = 8192,
  dash_dot_dot = 16384,
  thick_dash_dot_dot = 32768,
  wave = 65536,
  thick_wave = 131072,
  two_waves = 262144,
};

// A mark beside each letter, as East Asian text has them for stress
enum class Emphasis : uint8_t { none, dot, dot_below, comma, circle };

struct ResolvedFormat {
  std::string font = "Arial", language;
  Unit size = 480;
  uint32_t color = 0xFF000000;  // the alpha value is the top byte
  uint32_t background = 0;      // nothing, while its alpha value is 0
  Border border;                // on all sides; neighbours with the same one are in one box
  uint32_t flags = 0;
  Unit spacing = 0;        // more between letters
  Unit raise = 0;          // above the baseline
  uint32_t stretch = 100;  // how wide letters are, in percent
  Underline underline = Underline::none;
  uint32_t underline_color = 0;  // that of the text, while its alpha value is 0
  Emphasis emphasis = Emphasis::none;
  Unit outline = 0;               // the thickness of a line around the letters
  uint32_t outline_color = 0;     // that of the text, while its alpha value is 0
  std::string link;               // where the text leads to, see LinkTarget; empty: nowhere
  std::vector<int32_t> comments;  // that are about the text, by their numbers in the document

  friend auto operator<=>(const ResolvedFormat&, const ResolvedFormat&) = default;
};

enum class Justification : uint8_t { start = 1, end, center, justify, distribute };
enum class LineHeightRule : uint8_t { multiple = 1, at_least, exactly };
enum class TabAlignment : uint8_t { start = 1, end, center, decimal };

enum class Overflow : uint8_t { breaks, runs_on, hashes };  // of text that is wider than its line

struct TabStop {
  Unit position = 0;  // from the start of the paragraph, without its indents
  TabAlignment alignment = TabAlignment::start;
  std::string leader;   // fills the gap
  int32_t percent = 0;  // of the room between the margins, which is added to the position
  uint32_t tab = 0;     // the first one of the paragraph, counted from 1, that may lead here; 0: all may

  friend auto operator<=>(const TabStop&, const TabStop&) = default;
};

struct ResolvedParagraph {
  GivenLength start_indent, end_indent;
  GivenLength first_indent;  // is added to the first line, and may be negative
  GivenLength before, after;
  Justification justification = Justification::start;
  LineHeightRule height_rule = LineHeightRule::multiple;
  double line_height = 1;  // times that of the font
  Unit fixed_height = 0;   // for the other rules
  Unit line_grid = 0;      // where a multiple counts, the font's height is rounded up to whole steps of this
  Overflow overflow = Overflow::breaks;
  Unit letter_grid = 0;         // lines are as long as whole steps of this
  std::vector<TabStop> tabs;    // by their positions
  Unit tab_width = 1440;        // of the stops behind these
  uint32_t spaces_per_tab = 0;  // 0: the tab width holds
  Unit hyphen_zone = -1;        // words are divided where they leave more than this free; below 0: never
  bool begins_page = false;
  bool keeps_together = false, keeps_with_next = false;  // on one page, where that is possible
  bool has_line_numbers = true;                          // where its section has them
  uint32_t first_lines = 1, last_lines = 1;              // that stand together at least, where a page ends in between
  bool right_to_left = false;                            // else the first letter decides
  bool sets_letters_apart = false, sets_digits_apart = false;  // from ideographs beside them
  bool hangs_punctuation = false;
  int32_t outline_level = -1;  // of headings, from 0; below 0: it is none
  uint32_t background = 0;
  BoxBorder border;
  Border between;       // and the paragraph above, where both stand in one frame
  ResolvedFormat text;  // of runs without a format of their own

  Unit FindTabBehind(Unit position) const;
};

}  // namespace qox::Layout
