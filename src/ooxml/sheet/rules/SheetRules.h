// The conditional formats of a sheet as they are stored: in x:conditionalFormatting, and in an extension for what later
// editions added. Bars have a part in each of them.
#pragma once

#include "ooxml/sheet/book/Workbook.h"

namespace qox::Sheets {

struct RuleLimit {  // x:cfvo: where a colour, a bar or an icon begins
  XML::Token type{};
  std::optional<double> value = {};
  StringRef formula = {};
  bool includes_value = true;  // itself, as opposed to what lies above it
};

struct ColorScale {
  std::vector<RuleLimit> limits;
  std::vector<uint32_t> colors;
};

struct DataBar {
  std::vector<RuleLimit> limits;
  uint32_t color = 0;
  std::optional<uint32_t> negative_color = {}, border = {}, axis_color = {};
  bool is_gradient = true;  // that fades to white
  bool shows_value = true;
  bool is_from_right = false;
  enum class Axis : uint8_t { automatic, middle, none } axis{};
};

struct IconName {
  XML::Token set{};
  uint32_t index = 0;
};

struct IconSet {
  std::vector<RuleLimit> limits;
  XML::Token set{};
  std::vector<IconName> icons = {};  // instead of those of the set, one for each limit
  bool shows_value = true;
  bool is_reversed = false;
};

struct SheetRule {
  XML::Token type{};
  uint32_t priority = UINT32_MAX;  // the smallest one counts most
  bool stops = false;              // rules that count less leave the cells alone that it hits
  std::vector<CellRange> ranges;
  std::vector<StringRef> formulas = {};
  std::optional<StringRef> text = {};
  XML::Token comparison{};
  std::optional<PartialLook> look = {};
  bool takes_bottom = false, takes_percent = false;  // of the first or last so many values
  uint32_t rank = 0;
  bool takes_above = true, takes_equal = false;  // of the average
  std::optional<int32_t> deviations = {};
  std::variant<std::monostate, ColorScale, DataBar, IconSet> drawn = {};
};

// The rule that counts most stands first. Those that can't be read are left out, with a warning.
std::vector<SheetRule> ReadSheetRules(const XML::Node& sheet, CellSource& source, RunInfo& info);

}  // namespace qox::Sheets
