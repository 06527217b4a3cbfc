// Parts of a document that have their own pages.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "layout/borders/Border.h"
#include "layout/elements/LayoutGroup.h"
#include "layout/numbering/Numbering.h"
#include "layout/styles/ResolvedFormat.h"
#include "layout/values/Alignment.h"
#include "layout/values/Units.h"

namespace qox::Layout {

struct PageFormat {
  Unit width = 24480, height = 31680;
  Sides<Unit> margins{{2880, 2880, 2880, 2880}};
  Unit header_distance = 1440, footer_distance = 1440;      // from the edges of the page
  bool header_moves_body = true, footer_moves_body = true;  // where they need more than the margin
  double scale_across = 1, scale_down = 1;                  // of what stands between the margins

  Vec GetRoom() const {  // between the margins
    return {width - margins[Direction::left] - margins[Direction::right],
            height - margins[Direction::up] - margins[Direction::down]};
  }
  bool operator==(const PageFormat&) const = default;
};

// What comes again on each page. Several sections may share it; it stands in no tree.
struct RepeatedContent {
  std::shared_ptr<const Group> first, even, other;  // null: nothing, or for the first two that the others' counts

  const Group* Choose(bool is_first, bool is_even) const {
    if (is_first && first) return first.get();
    return is_even && even ? even.get() : other.get();
  }
  bool operator==(const RepeatedContent&) const = default;
};

struct Columns {
  struct Column {
    Unit width, gap;  // the latter lies behind it
  };

  uint32_t count = 1;
  Unit gap = 720;          // between two of them
  bool has_lines = false;  // in the gaps
  bool right_to_left = false;
  std::vector<Column> own{};  // for each, when they differ; else they share the room

  Column Get(uint32_t index, Unit room) const {
    if (index < own.size()) return own[index];
    const Unit columns = std::max(static_cast<Unit>(count), 1);
    return {std::max((room - gap * (columns - 1)) / columns, 1), gap};
  }
};

// A frame on each page, around the room between the margins or inside the edges of the page
struct PageBorder {
  enum class Pages : uint8_t { all, first, all_but_first };

  BoxBorder sides = {};
  bool is_at_edge = false;
  Pages pages = Pages::all;
};

// How the notes of a section are numbered, and where they stand
struct NoteNumbering {
  NumberFormat format = NumberFormat::decimal;
  int32_t first = 1;
  bool begins_anew = false;  // in each section; else only the first one decides where it begins
  bool begins_on_each_page = false;
  bool follow_text = false;  // they stand right below it, and not at the end of the page
  bool operator==(const NoteNumbering&) const = default;
};

// Numbers in the margin beside the lines of a section
struct LineNumbers {
  enum class Restart : uint8_t { on_each_page, in_each_section, never };

  int32_t first = 1;
  int32_t step = 1;     // numbers that are no multiples of this don't show
  Unit distance = 720;  // from the text
  Restart restart = Restart::on_each_page;
  ResolvedFormat format = {};
};

class Section final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::section;
  explicit Section(const PageFormat& format = {}) : ContentNode(kKind), page(format) {}

  PageFormat page;
  Columns columns;
  Alignment down = Alignment::begin;  // of its content, on pages that have room left
  // It may go on where the last one ended, on paper of that one: below it, or in the next of its columns if both have
  // as many.
  enum class Start : uint8_t { page, below, column } start = Start::page;
  enum class FirstPage : uint8_t { any, odd, even } first_page = FirstPage::any;  // before it one may stay blank
  RepeatedContent header, footer;
  PageBorder border;
  NoteNumbering notes;
  std::optional<LineNumbers> line_numbers;
  std::optional<int32_t> first_number;  // of its pages; else they are counted on
  NumberFormat number_format = NumberFormat::decimal;
  std::string chapter;  // the name of a running text that stands in front of them, as in 2-5; empty: none does
};

}  // namespace qox::Layout
