// Conditional formats of old Excel files.
//
//   range       16 bits number of rules, 16 bits: 1 to 15 its own number; the area around all, number of areas, these
//   rule        8 bits kind: 1 compares, 2 formula; 8 bits comparison, sizes of two formulas in 16 bits each, the
//               format, the formulas
//   rule more   from byte 12 on 32 bits: 1: the next record is a rule of the newer kind; number of the range; else 16
//               bits number of the rule, 8 bits comparison, 8 bits template, 16 bits priority, 8 bits: 1 no more rules;
//               8 bits whether a format follows behind its size
//   newer rule  from byte 12 on kind, comparison and sizes as above, the format behind its size, the formulas, one
//               more; 8 bits: 1 no more rules; 16 bits priority, 16 bits template, its parameters behind their size in
//               8 bits; then as the kind says: 3 colours, 4 bars, 5 first or last values, 6 icons
#pragma once

#include "legacy/excel/file/BiffIndex.h"
#include "legacy/excel/formula/FormulaText.h"
#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

class OldRules {
public:
  explicit OldRules(const BiffIndex& sheet);

  std::vector<PartialFormat> GetFormats() const;  // one for each rule
  // `first_format` is the number of the first one among those of the whole workbook.
  void Write(XML::Tree& tree, const XML::Node& sheet, const OldWorkbook& workbook, uint32_t first_format) const;

private:
  enum Kind : uint8_t { e_compares = 1, e_formula = 2, e_colours = 3, e_bars = 4, e_ranks = 5, e_icons = 6 };
  struct Range {
    uint16_t number = 0;
    OldCell base;
    std::vector<OldArea> areas;
    std::vector<uint32_t> rules;
  };
  struct Rule {
    uint8_t kind = 0, comparison = 0;
    uint16_t priority = 0;  // 0: as they come
    bool stops = false;
    OldFormula formulas[2];
    PartialFormat format;
    Bytes drawn;  // what the newer kinds have
  };

  void ReadRange(ByteReader reader);
  Rule ReadHead(ByteReader& reader) const;
  void ReadRule(Bytes record);
  void ReadMore(Bytes record);
  void ReadNewerRule(Bytes record);
  void AddRule(Rule rule, size_t range);
  Range* FindRange(uint16_t number);
  void WriteRule(XML::Tree& tree, const XML::Node& node, const OldWorkbook& workbook, const Rule& rule,
                 OldCell base) const;

  std::vector<Range> m_ranges;
  std::vector<Rule> m_rules;
  std::map<uint16_t, size_t> m_by_number;  // of the ranges
  std::optional<uint16_t> m_next_range;    // that the next newer rule belongs to
};

}  // namespace qox::Legacy
