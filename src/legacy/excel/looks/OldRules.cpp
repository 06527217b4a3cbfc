/*
 * Collects the conditional formats of a sheet and writes them as x:conditionalFormatting. The
 * constructor brings records of five kinds into file order and passes them on to the reading
 * methods, which fill m_ranges and m_rules; a range holds the places of its rules in m_rules.
 * GetFormats returns one format for each rule in that same order, and Write counts dxfId by it, so
 * first_format must be the place in the styles where these formats begin. DrawnRule takes over for
 * rules that carry data for colours, bars, icons or ranks.
 */
#include "legacy/excel/looks/OldRules.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/excel/file/OldValues.h"
#include "legacy/excel/looks/PartialFormats.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

// The size in 32 bits; without a format two bytes follow that say nothing.
PartialFormat ReadFormat(ByteReader& reader) {
  const size_t size = reader.Read<uint32_t>();
  if (size == 0) {
    reader.Skip(2);
    return {};
  }
  const Bytes all = reader.ReadBytes(size);
  // The measured length may exceed the data, so it is cut to it; otherwise first and subspan would
  // reach beyond the end. Of 40 bytes with 28 measured, 28 are the format and 12 are more.
  const size_t own = std::min(MeasurePartialFormat(all), all.size());
  return {all.first(own), all.subspan(own)};
}

// Limits, colours, bars and icons of the newer rules
class DrawnRule {
public:
  // The reader only moves forward, so an object is good for one of the writing methods, called
  // once. Tree, rule and workbook must outlive it.
  DrawnRule(Tree& tree, const Node& rule, const OldWorkbook& workbook, Bytes data)
      : m_tree(tree), m_rule(rule), m_workbook(workbook), m_reader(data) {}

  // 3 bytes, 8 bits number of limits, 8 bits number of colours, 8 bits; each with a number beside it
  void WriteColours() {
    const Node& node = m_tree.Insert(m_rule, el::colorScale);
    m_reader.Skip(3);
    const size_t limits = m_reader.Read<uint8_t>(), colours = m_reader.Read<uint8_t>();
    m_reader.Skip(1);
    // All limits come before the first colour. The check for the end stops a count that is larger
    // than the data.
    for (size_t i = 0; i < limits && !m_reader.AtEnd(); ++i) {
      WriteLimit(node);
      m_reader.Skip(8);
    }
    for (size_t i = 0; i < colours && !m_reader.AtEnd(); ++i) {
      m_reader.Skip(8);
      WriteColour(node);
    }
  }

  // 3 bytes, 8 bits: 1 shows the value; shortest and longest bar in percent, the colour, two limits
  void WriteBars() {
    const Node& node = m_tree.Insert(m_rule, el::dataBar);
    m_reader.Skip(3);
    // Shown is the default of the schema, so only the opposite is written.
    if (!(m_reader.Read<uint8_t>() & 2)) m_tree.Set(node, x::DataBar::showValue, false);
    m_tree.Set(node, x::DataBar::minLength, m_reader.Read<uint8_t>());
    m_tree.Set(node, x::DataBar::maxLength, m_reader.Read<uint8_t>());
    WriteColour(node);
    WriteLimit(node);
    WriteLimit(node);
  }

  // 3 bytes, 8 bits number of icons, 8 bits set, 8 bits: 0 hides the value, 2 the other way round; then the limits
  void WriteIcons() {
    constexpr XML::Token kSets[] = {tok::_3Arrows,         tok::_3ArrowsGray, tok::_3Flags,      tok::_3TrafficLights1,
                                    tok::_3TrafficLights2, tok::_3Signs,      tok::_3Symbols,    tok::_3Symbols2,
                                    tok::_4Arrows,         tok::_4ArrowsGray, tok::_4RedToBlack, tok::_4Rating,
                                    tok::_4TrafficLights,  tok::_5Arrows,     tok::_5ArrowsGray, tok::_5Rating,
                                    tok::_5Quarters};
    const Node& node = m_tree.Insert(m_rule, el::iconSet);
    m_reader.Skip(3);
    const size_t count = m_reader.Read<uint8_t>(), set = m_reader.Read<uint8_t>();
    const auto flags = m_reader.Read<uint8_t>();
    // A set that the table doesn't have leaves the attribute out, and the default of the schema
    // applies.
    if (set < std::size(kSets)) m_tree.Set(node, x::IconSet::iconSet, kSets[set]);
    if (flags & 1) m_tree.Set(node, x::IconSet::showValue, false);
    if (flags & 4) m_tree.Set(node, x::IconSet::reverse, true);
    for (size_t i = 0; i < count && !m_reader.AtEnd(); ++i) {
      const Node& limit = WriteLimit(node);
      // The byte behind the limit tells whether a value equal to it counts as reaching it. The
      // schema assumes that it does, so only 0 is written.
      if (!m_reader.Read<uint8_t>()) m_tree.Set(limit, x::Cfvo::gte, false);
      m_reader.Skip(4);
    }
  }

  // 16 bits size, 8 bits, 8 bits: 0 the first ones, 1 percent; 16 bits how many
  void WriteRank() {
    m_reader.Skip(3);
    const auto flags = m_reader.Read<uint8_t>();
    // Flags of 3 with a rank of 10 mean the top 10 percent; flags of 0 mean the bottom 10 items.
    if (!(flags & 1)) m_tree.Set(m_rule, x::CfRule::bottom, true);
    if (flags & 2) m_tree.Set(m_rule, x::CfRule::percent, true);
    m_tree.Set(m_rule, x::CfRule::rank, m_reader.Read<uint16_t>());
  }

private:
  // 8 bits kind, a formula behind its size; where there is none and the kind needs it a number
  const Node& WriteLimit(const Node& parent) {
    // Kinds 0 and 1 are both plain numbers, and an unknown kind is treated as one too.
    constexpr XML::Token kKinds[] = {tok::num,     tok::num,        tok::min,    tok::max,
                                     tok::percent, tok::percentile, tok::formula};
    constexpr size_t kMin = 2, kMax = 3;
    const size_t kind = m_reader.Read<uint8_t>();
    const OldFormula formula{m_reader.ReadBytes(m_reader.Read<uint16_t>()), {}};
    const Node& node = m_tree.Insert(parent, el::cfvo);
    m_tree.Set(node, x::Cfvo::type, kKinds[kind < std::size(kKinds) ? kind : 0]);
    if (!formula.tokens.empty())
      m_tree.Set(node, x::Cfvo::val, FormulaText(m_workbook, formula));
    else if (kind != kMin && kind != kMax)
      m_tree.Set(node, x::Cfvo::val, WriteNumber(m_reader.Read<double>()));
    return node;
  }

  // 32 bits kind, 32 bits value, tint as a number up to 1
  void WriteColour(const Node& parent) {
    OldColour colour;
    colour.kind = static_cast<uint16_t>(m_reader.Read<uint32_t>());
    colour.value = m_reader.Read<uint32_t>();
    const double tint = m_reader.Read<double>();
    // The test also turns a tint that is not a number into 0, and keeps the product within 16
    // bits: 0.5 becomes 16383.
    colour.tint = static_cast<int16_t>(tint >= -1 && tint <= 1 ? tint * 32767 : 0);
    SetColour(m_tree, m_tree.Insert(parent, el::color), m_workbook, colour);
  }

  Tree& m_tree;
  const Node& m_rule;
  const OldWorkbook& m_workbook;
  ByteReader m_reader;
};

}  // namespace

// Their order tells what belongs together.
OldRules::OldRules(const BiffIndex& sheet) {
  constexpr size_t kHead = 12;  // of newer records
  std::vector<std::tuple<uint32_t, uint16_t, Bytes>> records;
  for (const uint16_t id :
       {BiffId::rule_range, BiffId::rule, BiffId::newer_rule_range, BiffId::newer_rule, BiffId::rule_more}) {
    // Places and bodies are matched by index, so both lists must be in the same order.
    const std::vector<uint32_t>& places = sheet.GetPlaces(id);
    const std::vector<Bytes> bodies = sheet.GetAll(id);
    for (size_t i = 0; i < places.size(); ++i) records.emplace_back(places[i], id, bodies[i]);
  }
  // Records were gathered kind by kind. Sorting restores the order of the file, which the reading
  // methods need: an older rule joins the range read last, and additions look for rules that exist
  // already.
  std::ranges::sort(records, {}, [](const auto& record) { return std::get<0>(record); });
  for (const auto& [place, id, body] : records) {
    if (id == BiffId::rule_range || id == BiffId::newer_rule_range)
      ReadRange(ByteReader(body, id == BiffId::rule_range ? 0 : kHead));
    else if (id == BiffId::rule)
      ReadRule(body);
    else if (id == BiffId::newer_rule)
      ReadNewerRule(body);
    else
      ReadMore(body);
  }
}

void OldRules::ReadRange(ByteReader reader) {
  Range range;
  reader.Skip(2);
  // The lowest bit is not part of the number: 7 stands for range 3.
  range.number = reader.Read<uint16_t>() >> 1;
  // The first cell of the area around all others is what relative references in the formulas count
  // from.
  range.base = ReadArea(reader).first;
  for (size_t left = reader.ReadCount<uint16_t>(8); left > 0; --left) range.areas.push_back(ReadArea(reader));
  // If a number comes twice, the first range keeps it; the later one can then be reached only as
  // the last range.
  m_by_number.emplace(range.number, m_ranges.size());
  m_ranges.push_back(std::move(range));
  m_next_range.reset();
}

// The pointer is valid until another range is added, as m_ranges may move then.
OldRules::Range* OldRules::FindRange(uint16_t number) {
  const auto range = m_by_number.find(number);
  return range == m_by_number.end() ? nullptr : &m_ranges[range->second];
}

void OldRules::AddRule(Rule rule, size_t range) {
  // Without a range the callers pass size() - 1, which wraps around to the largest number and ends
  // here: the rule is dropped.
  if (range >= m_ranges.size()) return;
  m_ranges[range].rules.push_back(static_cast<uint32_t>(m_rules.size()));
  m_rules.push_back(rule);
}

void OldRules::ReadRule(Bytes record) {
  ByteReader reader(record);
  Rule rule;
  rule.kind = reader.Read<uint8_t>();
  rule.comparison = reader.Read<uint8_t>();
  // Values in braces are read from left to right, so the first size is that of the first formula.
  const size_t sizes[] = {reader.Read<uint16_t>(), reader.Read<uint16_t>()};
  // The format has no size of its own here; it must be measured to find where the formulas begin.
  rule.format.format = reader.ReadBytes(MeasurePartialFormat(record.subspan(reader.Tell())));
  for (size_t i = 0; i < 2; ++i) rule.formulas[i].tokens = reader.ReadBytes(sizes[i]);
  AddRule(rule, m_ranges.size() - 1);
}

// What it adds to a rule that is there already
void OldRules::ReadMore(Bytes record) {
  ByteReader reader(record, 12);
  const bool is_newer = reader.Read<uint32_t>() == 1;
  const auto number = reader.Read<uint16_t>();
  if (is_newer) {
    // Says only which range the next newer rule belongs to; ReadNewerRule uses it up.
    m_next_range = number;
    return;
  }
  Range* range = FindRange(number);
  const size_t place = reader.Read<uint16_t>();
  // An addition to a range or a rule that isn't there is ignored.
  if (!range || place >= range->rules.size()) return;
  Rule& rule = m_rules[range->rules[place]];
  reader.Skip(2);
  rule.priority = reader.Read<uint16_t>();
  rule.stops = reader.Read<uint8_t>() & 2;
  if (!reader.Read<uint8_t>()) return;
  const PartialFormat format = ReadFormat(reader);
  // An empty format keeps the one that the rule had.
  if (!format.format.empty()) rule.format = format;
}

void OldRules::ReadNewerRule(Bytes record) {
  ByteReader reader(record, 12);
  Rule rule;
  rule.kind = reader.Read<uint8_t>();
  rule.comparison = reader.Read<uint8_t>();
  const size_t sizes[] = {reader.Read<uint16_t>(), reader.Read<uint16_t>()};
  rule.format = ReadFormat(reader);
  for (size_t i = 0; i < 2; ++i) rule.formulas[i].tokens = reader.ReadBytes(sizes[i]);
  // Skips a block that states its own size, as the stop flag stands behind it.
  reader.Skip(reader.Read<uint16_t>());
  rule.stops = reader.Read<uint8_t>() & 2;
  rule.priority = reader.Read<uint16_t>();
  reader.Skip(2);
  reader.Skip(reader.Read<uint8_t>());
  // What is left depends on the kind of the rule and is left to DrawnRule.
  rule.drawn = reader.ReadRest();
  // Without an announced range, or with an unknown number, the rule goes to the range read last.
  const auto range = m_next_range ? m_by_number.find(*m_next_range) : m_by_number.end();
  AddRule(rule, range != m_by_number.end() ? range->second : m_ranges.size() - 1);
  // The announcement holds for one rule only.
  m_next_range.reset();
}

std::vector<PartialFormat> OldRules::GetFormats() const {
  std::vector<PartialFormat> formats;
  // Rules without a format get an empty entry, so that places here equal places in m_rules.
  for (const Rule& rule : m_rules) formats.push_back(rule.format);
  return formats;
}

void OldRules::Write(Tree& tree, const Node& sheet, const OldWorkbook& workbook, uint32_t first_format) const {
  for (const Range& range : m_ranges) {
    if (range.rules.empty() || range.areas.empty()) continue;
    std::string areas;
    for (const OldArea& area : range.areas) areas += (areas.empty() ? "" : " ") + GetAreaName(area);
    const Node& block = tree.Insert(sheet, el::conditionalFormatting);
    tree.Set(block, x::ConditionalFormatting::sqref, areas);
    for (const uint32_t number : range.rules) {
      const Rule& rule = m_rules[number];
      const Node& node = tree.Insert(block, el::cfRule);
      // A rule without a priority gets its place plus one, so the first is 1, as 0 means that none
      // was read.
      tree.Set(node, x::CfRule::priority, rule.priority ? rule.priority : static_cast<int32_t>(number) + 1);
      if (rule.stops) tree.Set(node, x::CfRule::stopIfTrue, true);
      // With first_format 4, rule 2 refers to format 6.
      if (!rule.format.format.empty()) tree.Set(node, x::CfRule::dxfId, first_format + number);
      WriteRule(tree, node, workbook, rule, range.base);
    }
  }
}

void OldRules::WriteRule(Tree& tree, const Node& node, const OldWorkbook& workbook, const Rule& rule,
                         OldCell base) const {
  // 1 to 8 are the comparisons in the order of the file; 0 falls back to equal.
  constexpr XML::Token kComparisons[] = {
      tok::equal,       tok::between,  tok::notBetween,         tok::equal,          tok::notEqual,
      tok::greaterThan, tok::lessThan, tok::greaterThanOrEqual, tok::lessThanOrEqual};
  constexpr XML::Token kKinds[] = {tok::expression, tok::cellIs, tok::expression, tok::colorScale,
                                   tok::dataBar,    tok::top10,  tok::iconSet};
  // Kinds 0 and 2, and those beyond the table, are written as expressions.
  tree.Set(node, x::CfRule::type, kKinds[rule.kind < std::size(kKinds) ? rule.kind : 0]);
  if (rule.kind == e_compares && rule.comparison < std::size(kComparisons))
    tree.Set(node, x::CfRule::operator_, kComparisons[rule.comparison]);
  for (const OldFormula& formula : rule.formulas)
    if (!formula.tokens.empty()) tree.SetText(tree.Insert(node, el::formula), FormulaText(workbook, formula, base));
  // Reads nothing by itself; the data is touched only if the kind is one of the four below.
  DrawnRule drawn(tree, node, workbook, rule.drawn);
  if (rule.kind == e_colours) drawn.WriteColours();
  if (rule.kind == e_bars) drawn.WriteBars();
  if (rule.kind == e_ranks) drawn.WriteRank();
  if (rule.kind == e_icons) drawn.WriteIcons();
}

}  // namespace qox::Legacy
