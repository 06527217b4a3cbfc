/*
 * Finds a table style by its name and fills a look and a stripe size for each region that the
 * style describes. The styles of the workbook are searched first, so one of them hides a built-in
 * style of the same name. ReadStyle takes these from XML, whereas BuiltInStyle parses a compact
 * text and mixes its colours from the theme. Both turn the name of a region into an index through
 * kRegions.
 */
#include "ooxml/sheet/tables/TableStyles.h"

#include "base/core/BuiltinData.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace tok = XML::tok;
using Layout::Border;
using Layout::LineKind;
using XML::Node;

struct RegionName {
  XML::Token token;
  StringRef text;
};
// The position in this table is the index into TableStyle::elements, so the order has to agree
// with TableRegion. The assertion below checks the number of entries, not their order.
constexpr RegionName kRegions[] = {{tok::wholeTable, "wholeTable"},
                                   {tok::firstColumnStripe, "firstColumnStripe"},
                                   {tok::secondColumnStripe, "secondColumnStripe"},
                                   {tok::firstRowStripe, "firstRowStripe"},
                                   {tok::secondRowStripe, "secondRowStripe"},
                                   {tok::firstColumn, "firstColumn"},
                                   {tok::lastColumn, "lastColumn"},
                                   {tok::headerRow, "headerRow"},
                                   {tok::totalRow, "totalRow"},
                                   {tok::firstHeaderCell, "firstHeaderCell"},
                                   {tok::lastHeaderCell, "lastHeaderCell"},
                                   {tok::firstTotalCell, "firstTotalCell"},
                                   {tok::lastTotalCell, "lastTotalCell"}};
static_assert(std::size(kRegions) == kTableRegions);

TableStyle ReadStyle(const Node& node, const std::vector<PartialLook>& looks) {
  TableStyle style;
  for (const Node* element = node.First(); element; element = element->Next()) {
    const auto type = element->Get(x::TableStyleElement::type);
    const auto* region = std::ranges::find_if(kRegions, [&](const RegionName& one) { return one.token == type; });
    // Elements of a type that isn't in the table are skipped, and so are those without one.
    if (region == std::end(kRegions)) continue;
    TableStyle::Element& into = style.elements[static_cast<size_t>(region - std::begin(kRegions))];
    // A number past the end of the list leaves the look unset, and TableLooks then adds no layer
    // for the region.
    if (const auto look = element->Get(x::TableStyleElement::dxfId); look && *look < looks.size())
      into.look = looks[*look];
    // At least 1, because two stripes of 0 would make a period of 0, which TableLooks reads as no
    // stripes at all.
    if (const auto size = element->Get(x::TableStyleElement::size)) into.size = std::clamp(*size, 1u, kMostRows);
  }
  return style;
}

// Builds one style from lines such as "headerRow bold text=0 fill=C left,right=medium:4": first
// the region, then what its look consists of. The colours must outlive it.
class BuiltInStyle {
public:
  BuiltInStyle(const CellColors& colors, uint32_t accent) : m_colors(colors), m_accent(accent) {}

  void Add(StringRef line) {
    const std::vector<StringRef> words = line.Split(' ');
    // The first word has to be one of the names in kRegions, as the position found is used as an
    // index directly.
    const auto* region = std::ranges::find(kRegions, words[0], &RegionName::text);
    PartialLook& look = m_style.elements[static_cast<size_t>(region - std::begin(kRegions))].look.emplace();
    for (size_t i = 1; i < words.size(); ++i) AddWord(words[i], look);
  }
  TableStyle Take() { return std::move(m_style); }

private:
  void AddWord(StringRef word, PartialLook& into) const {
    const auto [names, value] = word.SplitAtChar('=');
    CellLook& look = into.look;
    if (names == "bold") {
      look.text.is_bold = true;
    } else if (names == "text") {
      look.text.color = ReadColor(value);
    } else if (names == "fill") {
      look.fill = CellFill{ReadColor(value)};
    } else {
      // Whatever isn't bold, text or fill is a list of sides that share a line.
      // "left,right=medium:4" gives both sides 1 point in theme colour 4.
      const Border line = ReadLine(value);
      for (const StringRef side : names.Split(',')) FindSide(side, into) = line;
    }
  }

  static std::optional<Border>& FindSide(StringRef name, PartialLook& into) {
    if (name == "left") return into.look.left;
    if (name == "right") return into.look.right;
    if (name == "top") return into.look.top;
    if (name == "bottom") return into.look.bottom;
    // Names other than the four sides and vertical mean the line between rows.
    return name == "vertical" ? into.between_columns : into.between_rows;
  }

  Border ReadLine(StringRef text) const {
    const auto [style, color] = text.SplitAtChar(':');
    // Other kinds get half a point. This includes "double", which differs from a plain line in its
    // kind.
    const double thickness = style == "thick" ? 1.5 : style == "medium" ? 1 : 0.5;
    return {.thickness = Layout::ToUnits({thickness}),
            .color = ReadColor(color),
            .kind = style == "double" ? LineKind::two : LineKind::plain};
  }

  // Tints are stored in 1/32767.
  uint32_t ReadColor(StringRef text) const {
    // One digit names the theme colour, or a C the accent of this style. For a C the number
    // computed here goes unused.
    const auto theme = static_cast<uint32_t>(text[0] - '0');
    int32_t percent = 0;
    StringRef amount = text.SubView(1);
    amount.ConsumePrefix("+");
    amount.ParseInt32(&percent);
    constexpr int kWhole = 32767;
    // For "C+40", 32767 * 40 / 100 is cut to 13106, and the tint becomes 13106 / 32767, slightly
    // below 0.4. The whole-number division is on purpose: it gives the same steps as a stored
    // tint.
    return m_colors.GetThemeColor(text[0] == 'C' ? m_accent : theme, double(kWhole * percent / 100) / kWhole);
  }

  const CellColors& m_colors;
  const uint32_t m_accent;
  TableStyle m_style;
};

// "TableStyleLight12" has the kind "TableStyleLight" and the number 12.
std::optional<TableStyle> FindBuiltIn(StringRef name, const CellColors& colors) {
  uint32_t digits = 0, wanted = 0;
  while (digits < name.size() && name[name.size() - 1 - digits] >= '0' && name[name.size() - 1 - digits] <= '9')
    ++digits;
  const uint32_t end = name.size() - digits;
  // Names without a number at the end, with a leading zero in it, or with one too large for 32
  // bits can't be built in.
  if (!digits || name[end] == '0' || !StringRef(name.SubView(static_cast<int32_t>(end))).ParseUInt32(&wanted))
    return std::nullopt;
  constexpr uint32_t kFirstAccent = 4;
  std::optional<BuiltInStyle> style;
  // The data consists of blocks: a head line with a kind and its numbers, then a line for each
  // region, then an empty line. Until the right head is found, lines are compared as heads; after
  // it they belong to the style, up to the empty line.
  for (const StringRef line : BuiltinSheetTableStyles().Split('\n')) {
    if (style && line.empty()) break;
    if (style) {
      style->Add(line);
      continue;
    }
    const auto [kind, numbers] = line.SplitAtChar(' ');
    if (kind != name.SubView(0, end)) continue;
    const auto [first_text, last_text] = numbers.SplitAtChar('-');
    uint32_t first = 0, last = 0;
    StringRef(first_text).ParseUInt32(&first);
    // A head with a single number covers just that one.
    if (!StringRef(last_text).ParseUInt32(&last)) last = first;
    // Styles in one block differ by their accent. If the head says 2-7, number 3 gets theme colour
    // 4 + 3 - 2 = 5.
    if (wanted >= first && wanted <= last) style.emplace(colors, kFirstAccent + wanted - first);
  }
  return style ? std::optional(style->Take()) : std::nullopt;
}

}  // namespace

std::optional<TableStyle> FindTableStyle(Workbook& workbook, StringRef name) {
  const CellSource& source = workbook.GetSource();
  const Node* styles = Descend(workbook.GetStyleSheet(), x::el::tableStyles);
  // The first style with the name wins. A workbook without a list of styles goes straight to the
  // built-in ones.
  for (const Node* style = styles ? styles->First() : nullptr; style; style = style->Next())
    if (style->Get(x::TableStyle::name) == name) return ReadStyle(*style, source.partial_looks);
  return FindBuiltIn(name, source.colors);
}

}  // namespace qox::Sheets
