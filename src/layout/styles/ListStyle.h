// How the paragraphs of a list are numbered or marked, level by level.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "layout/drawing/Picture.h"
#include "layout/numbering/Numbering.h"
#include "layout/styles/Style.h"
#include "layout/values/Alignment.h"

namespace qox::Layout {

struct ListLevel {
  struct Piece {
    int32_t level;     // whose number stands here; below 0: none
    std::string text;  // behind it
  };

  // Old documents keep a column free for the marker. The text begins behind it, and so far behind the marker at least.
  struct MarkerRoom {
    Unit column, gap;
  };

  std::vector<Piece> marker;
  std::shared_ptr<const Picture> picture = nullptr;  // instead of the marker; it becomes as high as the text
  std::string separator = "\t";                      // between the marker and the text
  std::optional<MarkerRoom> marker_room = {};        // instead of what the separator, a tab, has by itself
  Alignment marker_place = Alignment::begin;         // which part of the marker stands where the first line begins
  bool is_numbered = false;                          // else the numbers in its markers don't show
  NumberFormat format = NumberFormat::decimal;
  int32_t start = 1;
  int32_t restarts_behind = -1;  // the deepest level whose items make it start again; below 0: none does
  bool shows_decimals = false;   // the numbers of all levels are plain ones here
  std::shared_ptr<Style> style;  // of the marker; null: that of the paragraph
};

class ListStyle {
public:
  ListLevel& GetLevel(uint32_t level);  // is made when it is missing
  const ListLevel* FindLevel(uint32_t level) const { return level < m_levels.size() ? &m_levels[level] : nullptr; }
  const std::vector<ListLevel>& GetLevels() const noexcept { return m_levels; }

private:
  std::vector<ListLevel> m_levels;
};

// What somebody has done to an item, and nobody has accepted yet
enum class ItemChange : uint8_t { none, added, removed };

// What makes a paragraph an item.
struct ListItem {
  uint32_t list = 0;  // items of one list are counted together
  uint32_t level = 0;
  std::vector<ListItem> hidden = {};  // that come before it: they are counted, though nobody sees them
  bool restarts = false;              // the numbers of its level begin anew
  bool is_continuation = false;       // of the item before: it isn't counted, and has no marker
  std::shared_ptr<ListStyle> style;   // never null
  ItemChange change = ItemChange::none;
  uint32_t change_color = 0;
  std::shared_ptr<const ListItem> former = nullptr;  // before somebody moved it to another list or level
};

}  // namespace qox::Layout
