// A format of a cell may be based on a named style, and both name a font, a fill and a border of lists. The first of
// each list is the normal one, which states nothing.
#include "ooxml/sheet/looks/CellStyles.h"

#include "io/schema/office/x.h"
#include "io/schema/office/xfpb.h"
#include "ooxml/sheet/looks/LookElements.h"
#include "ooxml/values/Extensions.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using XML::Node;

constexpr double kNormalSize = 11;

// Formats refer to entries by position, so the result keeps the order of the document and counts
// only elements of the given name. A missing list gives an empty one.
template <class Read>
auto ReadList(const Node* list, XML::Name name, const Read& read) {
  std::vector<decltype(read(*list))> all;
  if (!list) return all;
  for (XML::Walk walk(*list); const Node* node = walk.Next();)
    if (node->GetName() == name) all.push_back(read(*node));
  return all;
}

// The colour of usual text is written into each font, though nobody chose it.
bool HasUsualColor(const Node& font) {
  // Holds only for theme colour 1 without a tint or an rgb value next to it; either of those
  // counts as a choice.
  const Node* color = font.Child(x::el::color);
  return color && color->Get(x::Color::theme) == 1u && !color->Find(x::Color::tint.name) &&
         !color->Find(x::Color::rgb.name);
}

// Holds the lists while the formats are read. It keeps pointers to the nodes of the parent
// formats, so it mustn't outlive the XML tree; the constructor of CellStyles uses it as a local.
class FormatReader {
public:
  FormatReader(const Node& styles, const CellColors& colors)
      : m_fonts(ReadList(styles.Child(x::el::fonts), x::el::font,
                         [&](const Node& font) { return ReadTextLook(font, colors); })),
        m_have_usual_color(ReadList(styles.Child(x::el::fonts), x::el::font, HasUsualColor)),
        m_fills(ReadList(styles.Child(x::el::fills), x::el::fill,
                         [&](const Node& fill) { return ReadFill(fill, colors); })),
        m_borders(ReadList(styles.Child(x::el::borders), x::el::border,
                           [&](const Node& border) {
                             CellLook look;
                             ReadBorder(border, colors, look);
                             return look;
                           })),
        m_parents(ReadList(styles.Child(x::el::cellStyleXfs), x::el::xf, [](const Node& node) { return &node; })) {}

  std::optional<TextLook> GetNormalFont() const {
    return m_fonts.empty() ? std::nullopt : std::optional(m_fonts.front());
  }

  // Without an xfId the first parent format counts. A number past the list means no parent at all.
  CellLook Read(const Node& format) const {
    const uint32_t number = format.Get(x::Xf::xfId).value_or(0);
    return Read(format, number < m_parents.size() ? m_parents[number] : nullptr);
  }

  std::map<std::string, CellLook> ReadNamed(const Node* styles) const {
    std::map<std::string, CellLook> named;
    for (const Node* style = styles ? styles->First() : nullptr; style; style = style->Next()) {
      const uint32_t number = style->Get(x::CellStyle::xfId).value_or(0);
      const std::optional<StringRef> name = style->Get(x::CellStyle::name);
      // The first style of a name wins, as emplace doesn't replace. Styles that point past the
      // list are left out.
      if (name && number < m_parents.size()) named.emplace(name->ToStdString(), Read(*m_parents[number], nullptr));
    }
    return named;
  }

private:
  // What a format doesn't state comes from its parent, if that applies it.
  CellLook Read(const Node& format, const Node* parent) const {
    // The format's own number wins. Otherwise the parent's counts, unless its apply flag is false.
    // With no fontId of its own and a parent with fontId 3, the result is 3, or 0 if that parent
    // has applyFont="0". A 0 states nothing.
    const auto find = [&](auto id, auto applies) {
      const std::optional<uint32_t> own = format.Get(id);
      const bool is_inherited = parent && parent->Get(applies).value_or(true);
      return own || !is_inherited ? own.value_or(0) : parent->Get(id).value_or(0);
    };
    CellLook look;
    // Has to come first, because it replaces the whole look and would wipe out text or a fill set
    // before.
    if (const uint32_t border = find(x::Xf::borderId, x::Xf::applyBorder); border && border < m_borders.size())
      look = m_borders[border];
    const uint32_t font = find(x::Xf::fontId, x::Xf::applyFont);
    if (font && font < m_fonts.size()) {
      look.text = m_fonts[font];
      // The normal font has to have the usual colour as well. If it has another one, the usual
      // colour in this font is a real difference and is kept.
      look.has_usual_color = m_have_usual_color[font] && m_have_usual_color[0];
    }
    if (const uint32_t fill = find(x::Xf::fillId, x::Xf::applyFill); fill && fill < m_fills.size())
      look.fill = m_fills[fill];
    if (const uint32_t value = find(x::Xf::numFmtId, x::Xf::applyNumberFormat)) look.value_format = value;
    const Node* alignment = format.Child(x::el::alignment);
    // The alignment comes from the format alone. It is dropped only if the parent refuses
    // alignments outright and the format doesn't insist on its own.
    const bool is_ignored =
        !format.Get(x::Xf::applyAlignment).value_or(false) && parent && parent->Get(x::Xf::applyAlignment) == false;
    if (alignment && !is_ignored) look.alignment = ReadAlignment(*alignment);
    if (OOXML::FindExtension(format.Child(x::el::extLst), XML::xfpb::el::xfComplement)) look.is_checkbox = true;
    return look;
  }

  std::vector<TextLook> m_fonts;
  std::vector<bool> m_have_usual_color;  // of the fonts
  std::vector<std::optional<CellFill>> m_fills;
  std::vector<CellLook> m_borders;
  std::vector<const Node*> m_parents;
};

}  // namespace

// The defaults come before the check for null, so a workbook without styles still has a complete
// normal look, which Resolve copies as its base.
CellStyles::CellStyles(const Node* styles, const CellColors& colors) {
  m_normal.text.font = "Calibri";
  m_normal.text.size = kNormalSize;
  m_normal.text.color = 0xFF000000;
  if (!styles) return;
  const FormatReader reader(*styles, colors);
  if (const auto font = reader.GetNormalFont()) OOXML::Overlay(m_normal.text, *font);
  m_formats =
      ReadList(styles->Child(x::el::cellXfs), x::el::xf, [&](const Node& format) { return reader.Read(format); });
  m_named = reader.ReadNamed(styles->Child(x::el::cellStyles));
}

const CellLook* CellStyles::FindNamed(StringRef name) const {
  const auto found = m_named.find(name.ToStdString());
  return found == m_named.end() ? nullptr : &found->second;
}

// Numbers from kFirstAdded on belong to looks from AddFormat, the lower ones to the workbook. A
// reference to an added look holds only until the next AddFormat, which may move the vector.
const CellLook& CellStyles::GetFormat(uint32_t number) const {
  if (number < m_formats.size()) return m_formats[number];
  return number >= kFirstAdded && number - kFirstAdded < m_added.size() ? m_added[number - kFirstAdded] : m_none;
}

// The first look gets 2147483648, the next one 1 more. Equal looks aren't merged.
uint32_t CellStyles::AddFormat(const CellLook& look) {
  m_added.push_back(look);
  return kFirstAdded + static_cast<uint32_t>(m_added.size() - 1);
}

// Results are kept by the exact list of numbers, and a map doesn't move its entries. As a kept
// result isn't worked out again, a format has to be added before its number is resolved.
const CellLook& CellStyles::Resolve(const std::vector<uint32_t>& formats) {
  const auto [place, is_new] = m_resolved.try_emplace(formats, m_normal);
  if (!is_new) return place->second;
  CellLook& look = place->second;
  bool is_in_table = false;
  for (const uint32_t format : formats) {
    const std::optional<uint32_t> color = look.text.color;
    look.Add(GetFormat(format));
    // Puts back the colour from before this format. If a table sets white text and the cell's own
    // font has the usual colour, the text stays white.
    if (is_in_table && GetFormat(format).has_usual_color) look.text.color = color;
    is_in_table |= format >= kFirstAdded;
  }
  return look;
}

}  // namespace qox::Sheets
