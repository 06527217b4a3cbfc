// What the conditional formats of a sheet make of its cells, as data that the page draws.
#pragma once

#include <set>
#include <unordered_map>

#include "ooxml/sheet/rules/SheetRules.h"

namespace qox::Sheets {

struct BarLook {
  uint32_t color = 0, negative_color = 0, border = 0, axis_color = 0;  // none, while the alpha value is 0
  bool is_gradient = true, is_from_right = false;
  float axis = 0;  // as a part of the room, from the side where bars begin
};

struct RuleEffect {
  uint32_t formats = 0;  // the number of a list of them; 0: none
  uint32_t fill = 0;     // over that of the formats, unless its alpha value is 0
  uint32_t bar = 0;      // the number of its look; 0: none
  float length = 0;      // of the bar, from its axis on; as a part of the room
  IconName icon = {};    // without a set: none
  bool hides_value = false;
  bool is_final = false;  // no more rules touch the cell
};

class CellRules {
public:
  CellRules(Workbook& workbook, const Worksheet& sheet, RunInfo& info);

  bool IsEmpty() const { return m_effects.empty(); }
  const RuleEffect* Find(CellPlace place) const;  // null: no rule hits it
  // Of the effect, the lowest one first
  const std::vector<uint32_t>& GetFormats(const RuleEffect& effect) const { return m_formats[effect.formats]; }
  const BarLook& GetBar(const RuleEffect& effect) const { return m_bars[effect.bar - 1]; }
  uint32_t FindNextRow(uint32_t row) const;  // this one or the first behind it with an effect where no cell is

private:
  friend class RuleEvaluator;

  std::unordered_map<uint64_t, RuleEffect> m_effects;  // by their places
  std::vector<std::vector<uint32_t>> m_formats{{}};
  std::vector<BarLook> m_bars;
  std::set<uint32_t> m_empty_rows;
};

}  // namespace qox::Sheets
