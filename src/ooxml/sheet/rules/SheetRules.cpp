/*
 * Turns the conditional formats in a sheet's XML into SheetRule records. The blocks of the sheet
 * itself are read before those of the extension, because a bar in the extension may just complete
 * one that the sheet has already given; m_bars joins the two by the text of their ranges. Each
 * rule is read in an attempt of its own, so one that fails does not cost the others. Sorting by
 * priority comes last, as it moves the rules whose positions m_bars holds.
 */
#include "ooxml/sheet/rules/SheetRules.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "io/schema/office/x14.h"
#include "io/schema/office/xm.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/values/Attempt.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace x14 = XML::x14;
namespace tok = XML::tok;
using XML::Node;

std::vector<CellRange> ReadRanges(StringRef text) {
  std::vector<CellRange> ranges;
  // Pieces that don't parse as a range are dropped; the rule fails when none is left.
  for (const StringRef one : text.Split(' '))
    if (const auto range = ParseRange(one)) ranges.push_back(*range);
  if (ranges.empty()) QOX_FAIL_BAD_DOCUMENT("A conditional format has no range");
  return ranges;
}

// Of both editions, which store the values in different places
std::vector<RuleLimit> ReadLimits(const Node& parent) {
  std::vector<RuleLimit> limits;
  for (const Node* node = parent.First(); node; node = node->Next()) {
    // Other children, such as colours, are passed over, so positions in the result count cfvo
    // elements alone. ExtendBar relies on this when it matches limits by position.
    if (node->GetName() != x::el::cfvo && node->GetName() != x14::el::cfvo) continue;
    RuleLimit& limit = limits.emplace_back();
    limit.type = node->Get(x::Cfvo::type).value_or(tok::num);
    limit.includes_value = node->Get(x::Cfvo::gte).value_or(true);
    // The later edition keeps the value in an xm:f child, the first one in the val attribute. The
    // child wins where it exists.
    const Node* formula = node->Child(XML::xm::el::f);
    const StringRef text = formula ? formula->Text() : node->Get(x::Cfvo::val).value_or(StringRef());
    double value = 0;
    // A text of "50" becomes the value 50, while "$A$1" stays a formula that ValueLimits::Get has
    // evaluated. A limit without a text counts as 0 there.
    if (text.ParseDouble(&value))
      limit.value = value;
    else
      limit.formula = text;
  }
  return limits;
}

// Good for one call of Read, which moves the collected rules out. It keeps references to the
// sheet, the source and the info, so these must outlive it.
class RuleReader {
public:
  RuleReader(const Node& sheet, CellSource& source, RunInfo& info) : m_sheet(sheet), m_source(source), m_info(info) {}

  std::vector<SheetRule> Read() {
    for (const Node* block = m_sheet.First(); block; block = block->Next())
      if (block->GetName() == x::el::conditionalFormatting)
        ReadBlock(*block, block->Get(x::ConditionalFormatting::sqref).value_or(StringRef()));
    const Node* extensions = m_sheet.Child(x::el::extLst);
    for (const Node* one = extensions ? extensions->First() : nullptr; one; one = one->Next()) {
      const Node* blocks = one->Child(x14::el::conditionalFormattings);
      for (const Node* block = blocks ? blocks->First() : nullptr; block; block = block->Next())
        if (const Node* ranges = block->Child(XML::xm::el::sqref)) ReadBlock(*block, ranges->Text());
    }
    // Stable, so rules of equal priority stay in the order in which they were read, the sheet's
    // before the extension's.
    std::ranges::stable_sort(m_rules, {}, &SheetRule::priority);
    return std::move(m_rules);
  }

private:
  void ReadBlock(const Node& block, StringRef ranges) {
    for (const Node* node = block.First(); node; node = node->Next())
      if (node->GetName() == x::el::cfRule || node->GetName() == x14::el::cfRule)
        OOXML::Attempt(m_info, "A conditional format", [&] { ReadRule(*node, ranges); });
  }

  void ReadRule(const Node& node, StringRef ranges) {
    const Node* later_bar = node.Child(x14::el::dataBar);
    // If a bar with the same range text still waits, this node completes it and makes no rule of
    // its own. Otherwise it is read below like a rule of the first edition.
    if (later_bar && ExtendBar(*later_bar, ranges)) return;
    SheetRule rule{.type = node.Get(x::CfRule::type).value_or(XML::Token()), .ranges = ReadRanges(ranges)};
    if (rule.type == XML::Token()) QOX_FAIL_BAD_DOCUMENT("The rule has no type");
    // A rule without a priority gets -1, which becomes 4294967295 as an unsigned number and so
    // sorts to the end.
    rule.priority = static_cast<uint32_t>(node.Get(x::CfRule::priority).value_or(-1));
    rule.stops = node.Get(x::CfRule::stopIfTrue).value_or(false);
    rule.text = node.Get(x::CfRule::text);
    rule.comparison = node.Get(x::CfRule::operator_).value_or(XML::Token());
    rule.takes_bottom = node.Get(x::CfRule::bottom).value_or(false);
    rule.takes_percent = node.Get(x::CfRule::percent).value_or(false);
    rule.rank = node.Get(x::CfRule::rank).value_or(0);
    // Unlike the other flags here, this one holds when it isn't stated: a plain average rule takes
    // what lies above.
    rule.takes_above = node.Get(x::CfRule::aboveAverage).value_or(true);
    rule.takes_equal = node.Get(x::CfRule::equalAverage).value_or(false);
    rule.deviations = node.Get(x::CfRule::stdDev);
    for (const Node* child = node.First(); child; child = child->Next()) ReadChild(*child, rule);
    // Stands behind the children because a valid dxfId replaces a look that an x14:dxf child gave.
    // A number past the end of the list is ignored, and the look stays as it was.
    if (const auto look = node.Get(x::CfRule::dxfId); look && *look < m_source.partial_looks.size())
      rule.look = m_source.partial_looks[*look];
    // The rule is stored once it has been read completely, so a failure further up leaves neither
    // half a rule nor a position in m_bars. The key is the text as written: "A1:A5 C1" and "C1
    // A1:A5" don't match.
    m_rules.push_back(std::move(rule));
    if (std::holds_alternative<DataBar>(m_rules.back().drawn))
      m_bars[ranges.ToStdString()].push_back(m_rules.size() - 1);
  }

  void ReadChild(const Node& child, SheetRule& rule) {
    const XML::Name name = child.GetName();
    if (name == x::el::formula || name == XML::xm::el::f)
      rule.formulas.push_back(child.Text());
    else if (name == x14::el::dxf)
      rule.look = ReadPartialLook(child, m_source.colors, m_source.formats);
    else if (name == x::el::colorScale || name == x14::el::colorScale)
      rule.drawn = ReadScale(child);
    else if (name == x::el::dataBar || name == x14::el::dataBar)
      rule.drawn = ReadBar(child);
    else if (name == x::el::iconSet || name == x14::el::iconSet)
      rule.drawn = ReadIcons(child);
  }

  ColorScale ReadScale(const Node& node) const {
    ColorScale scale{ReadLimits(node), {}};
    // A colour that can't be resolved counts as 0 instead of being skipped, which keeps the later
    // colours beside their limits.
    for (const Node* color = node.First(); color; color = color->Next())
      if (color->GetName() == x::el::color || color->GetName() == x14::el::color)
        scale.colors.push_back(m_source.colors.Find(color).value_or(0));
    // Two limits need two colours, three or more need at least three.
    if (scale.limits.size() < 2 || scale.colors.size() < std::min<size_t>(scale.limits.size(), 3))
      QOX_FAIL_BAD_DOCUMENT("A colour scale lacks limits or colours");
    return scale;
  }

  DataBar ReadBar(const Node& node) const {
    DataBar bar{.limits = ReadLimits(node)};
    if (bar.limits.size() != 2) QOX_FAIL_BAD_DOCUMENT("Expected 2 cfvo within DataBar");
    const Node* color = node.Child(x::el::color);
    // The first edition names the colour of the bar color, the later one fillColor; 0 stands in if
    // neither gives one.
    bar.color = m_source.colors.Find(color ? color : node.Child(x14::el::fillColor)).value_or(0);
    bar.shows_value = node.Get(x::DataBar::showValue).value_or(true);
    ReadLaterLook(node, bar);
    return bar;
  }

  // Serves new bars as well as those that ExtendBar completes. What the node doesn't state keeps
  // the value that the bar already has.
  void ReadLaterLook(const Node& node, DataBar& bar) const {
    const auto read = [&](XML::Name name, std::optional<uint32_t>& into) {
      if (const auto color = m_source.colors.Find(node.Child(name))) into = color;
    };
    read(x14::el::negativeFillColor, bar.negative_color);
    read(x14::el::borderColor, bar.border);
    read(x14::el::axisColor, bar.axis_color);
    bar.is_gradient = node.Get(x14::DataBar::gradient).value_or(bar.is_gradient);
    // Can switch the direction on but not back, so a bar once set to run from the right stays so.
    bar.is_from_right |= node.Get(x14::DataBar::direction) == tok::rightToLeft;
    const auto axis = node.Get(x14::DataBar::axisPosition);
    if (axis == tok::middle) bar.axis = DataBar::Axis::middle;
    if (axis == tok::none) bar.axis = DataBar::Axis::none;
  }

  // The extension has the bars of a range in the order in which the sheet itself has them. False: it isn't there.
  bool ExtendBar(const Node& node, StringRef ranges) {
    // Ranges not met before get an empty queue here, which counts as no bar waiting.
    std::deque<size_t>& bars = m_bars[ranges.ToStdString()];
    if (bars.empty()) return false;
    // Positions enter m_bars just for rules that hold a DataBar, so the get can't fail. The
    // reference stays valid because nothing is added to m_rules in this method.
    DataBar& bar = std::get<DataBar>(m_rules[bars.front()].drawn);
    bars.pop_front();
    const std::vector<RuleLimit> limits = ReadLimits(node);
    // Just the automatic limits are taken over, since the first edition has to write something
    // else in their place. If the sheet says min and max and the extension autoMin and max, the
    // first limit changes and the second stays.
    for (size_t i = 0; i < std::min(limits.size(), bar.limits.size()); ++i)
      if (limits[i].type == tok::autoMin || limits[i].type == tok::autoMax) bar.limits[i] = limits[i];
    bar.shows_value = node.Get(x14::DataBar::showValue).value_or(bar.shows_value);
    ReadLaterLook(node, bar);
    return true;
  }

  static IconSet ReadIcons(const Node& node) {
    IconSet icons{.limits = ReadLimits(node),
                  .set = node.Get(x::IconSet::iconSet).value_or(tok::_3TrafficLights1),
                  .shows_value = node.Get(x::IconSet::showValue).value_or(true),
                  .is_reversed = node.Get(x::IconSet::reverse).value_or(false)};
    if (icons.limits.size() < 3) QOX_FAIL_BAD_DOCUMENT("An icon set lacks limits");
    // An icon that names no set belongs to the set of the rule.
    for (const Node* icon = node.First(); icon; icon = icon->Next())
      if (icon->GetName() == x14::el::cfIcon)
        icons.icons.push_back(
            {icon->Get(x14::CfIcon::iconSet).value_or(icons.set), icon->Get(x14::CfIcon::iconId).value_or(0)});
    // The separate icons count if the node is marked custom and there is one for each limit.
    // Otherwise the list is emptied, which means that the icons of the set apply.
    if (!node.Get(x14::IconSet::custom).value_or(false) || icons.icons.size() != icons.limits.size())
      icons.icons.clear();
    return icons;
  }

  const Node& m_sheet;
  CellSource& m_source;
  RunInfo& m_info;
  std::vector<SheetRule> m_rules;
  std::map<std::string, std::deque<size_t>> m_bars;  // by their ranges; those that no extension belongs to yet
};

}  // namespace

std::vector<SheetRule> ReadSheetRules(const Node& sheet, CellSource& source, RunInfo& info) {
  return RuleReader(sheet, source, info).Read();
}

}  // namespace qox::Sheets
