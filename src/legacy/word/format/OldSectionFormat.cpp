/*
 * Writes the modifiers of a section as children of a section node. PutSectionFormat gives them one
 * by one to Add, which puts most of them into the tree at once. What depends on several modifiers,
 * such as the start number and the column widths, waits in the writer's fields until Finish.
 * Finish also fills in usual paper and margins, and must run once, after the last modifier.
 */
#include "legacy/word/format/OldSectionFormat.h"

#include <algorithm>
#include <optional>

#include "legacy/parts/OldNumberFormats.h"
#include "legacy/word/format/BorderAndShading.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;

// Ties a modifier's code to the attribute that takes its 16-bit number unchanged.
struct Attribute {
  uint16_t code;
  Name element, attribute;
};
constexpr Attribute kAttributes[] = {
    {0x5007, el::paperSrc, w::PaperSource::first.name},
    {0x5008, el::paperSrc, w::PaperSource::other.name},
    {0x501B, el::lnNumType, w::LineNumber::start.name},
    {0x7030, el::docGrid, w::DocGrid::charSpace.name},
    {0x900C, el::cols, w::Columns::space.name},
    {0x9023, el::pgMar, w::PageMar::top.name},
    {0x9024, el::pgMar, w::PageMar::bottom.name},
    {0x9031, el::docGrid, w::DocGrid::linePitch.name},
    {0xB017, el::pgMar, w::PageMar::header.name},
    {0xB018, el::pgMar, w::PageMar::footer.name},
    {0xB01F, el::pgSz, w::PageSz::w.name},
    {0xB020, el::pgSz, w::PageSz::h.name},
    {0xB021, el::pgMar, w::PageMar::left.name},
    {0xB022, el::pgMar, w::PageMar::right.name},
    {0xB025, el::pgMar, w::PageMar::gutter.name},
};

// What sections have when they don't say it
constexpr std::pair<Name, int> kUsualMargins[] = {{w::PageMar::top.name, 1440},    {w::PageMar::right.name, 1800},
                                                  {w::PageMar::bottom.name, 1440}, {w::PageMar::left.name, 1800},
                                                  {w::PageMar::header.name, 720},  {w::PageMar::footer.name, 720},
                                                  {w::PageMar::gutter.name, 0}};
// 12240 by 15840 twentieths of a point are 8.5 by 11 inches, at 1440 to the inch. The margins
// above use the same unit.
constexpr std::pair<Name, int> kUsualPaper[] = {{w::PageSz::w.name, 12240}, {w::PageSz::h.name, 15840}};

// A side of the page border has two codes, and either leads to the same element.
struct Border {
  uint16_t code, older_code;
  Name element;
};
constexpr Border kBorders[] = {
    {0xD234, 0x702B, el::top}, {0xD235, 0x702C, el::left}, {0xD236, 0x702D, el::bottom}, {0xD237, 0x702E, el::right}};

// A code past the end gives the first name, so the list must not be empty. With three names, code
// 3 gives the same as 0.
StringRef Choose(std::initializer_list<StringRef> names, size_t code) {
  return code < names.size() ? names.begin()[code] : *names.begin();
}

// Holds what can't be written before all modifiers of one section are known.
class SectionFormatWriter {
public:
  SectionFormatWriter(XML::Tree& tree, const Node& section) : m_tree(tree), m_section(section) {}

  // Looks in the attribute table first, then among the borders, then in the two switches. Codes
  // that none of them knows are left out.
  void Add(const Modifier& modifier) {
    // The operand is read in both widths before the code tells which one counts. As the 16 bits
    // are signed, a margin of 0xFF00 arrives as -256.
    const int byte = modifier.Get<uint8_t>(), value = modifier.Get<int16_t>();
    const auto* row = std::ranges::find(kAttributes, modifier.code, &Attribute::code);
    if (row != std::end(kAttributes)) return Set(row->element, row->attribute, value);
    for (const Border& border : kBorders)
      if (modifier.code == border.code || modifier.code == border.older_code)
        return WriteBorder(m_tree, m_tree.Put(Gather(m_tree, m_section, el::pgBorders), border.element),
                           modifier.operand);
    switch (modifier.code) {
      case 0x3009:
        m_begin = Choose({"continuous", "nextColumn", "nextPage", "evenPage", "oddPage"}, byte);
        break;
      case 0x300A:
        return AddFlag(el::titlePg, byte);
      case 0x3228:
        return AddFlag(el::bidi, byte);
      case 0x322A:
        return AddFlag(el::rtlGutter, byte);
      case 0x301A:
        PutValue(m_tree, m_section, el::vAlign, Choose({"top", "center", "both", "bottom"}, byte));
        break;
      case 0x301D:
        // Other values than 1 and 2 leave the orientation unsaid.
        if (byte == 1 || byte == 2) Set(el::pgSz, w::PageSz::orient.name, byte == 2 ? "landscape" : "portrait");
        break;
      case 0x300E:
        SetToken(m_tree, Gather(m_tree, m_section, el::pgNumType), w::PageNumber::fmt.name, GetNumberFormat(byte));
        break;
      case 0x3011:
        // The wish to restart and the number to start from are separate modifiers and may come in
        // either order, so Finish joins them.
        m_restarts = byte != 0;
        break;
      case 0x501C:
      case 0x7044:
        m_first_number = modifier.Get<uint16_t>();
        break;
      default:
        AddLinesAndNotes(modifier, byte, value);
    }
  }

  // Paper and margins have to be complete before the columns, because AddColumns reads both back
  // from the tree and expects their nodes to exist.
  void Finish() {
    PutValue(m_tree, m_section, el::type, m_begin);
    if (m_restarts) Set(el::pgNumType, w::PageNumber::start.name, m_first_number);
    Complete(el::pgSz, kUsualPaper);
    Complete(el::pgMar, kUsualMargins);
    AddColumns();
  }

private:
  // A width of 0 means that no modifier gave one.
  struct Column {
    int width = 0, gap = 0;
  };

  void Set(Name element, Name attribute, int value) {
    SetNumber(m_tree, Gather(m_tree, m_section, element), attribute, value);
  }
  void Set(Name element, Name attribute, StringRef value) {
    SetText(m_tree, Gather(m_tree, m_section, element), attribute, value);
  }
  // The element alone means true, so only 0 needs a value.
  void AddFlag(Name element, int value) {
    const Node& node = m_tree.Put(m_section, element);
    if (value == 0) SetText(m_tree, node, kVal, "false");
  }

  // Takes the codes that Add's own switch doesn't know.
  void AddLinesAndNotes(const Modifier& modifier, int byte, int value) {
    const auto put_for_notes = [this](Name notes, Name element, StringRef text) {
      PutValue(m_tree, Gather(m_tree, m_section, notes), element, text);
    };
    switch (modifier.code) {
      case 0x3013:
        return Set(el::lnNumType, w::LineNumber::restart.name, Choose({"newPage", "newSection", "continuous"}, byte));
      case 0x5015:
        // A count of 0 or less is left out, and so is such a distance below.
        if (value > 0) Set(el::lnNumType, w::LineNumber::countBy.name, value);
        return;
      case 0x9016:
        if (value > 0) Set(el::lnNumType, w::LineNumber::distance.name, value);
        return;
      case 0x5032:
        return Set(el::docGrid, w::DocGrid::type.name,
                   Choose({"default", "lines", "linesAndChars", "snapToChars"}, byte));
      case 0x303B:
        if (byte == 2) put_for_notes(el::footnotePr, el::pos, "beneathText");
        return;
      case 0x303C:
        return put_for_notes(el::footnotePr, el::numRestart, Choose({"continuous", "eachSect", "eachPage"}, byte));
      case 0x503F:
        return put_for_notes(el::footnotePr, el::numStart, std::to_string(value));
      case 0x5040:
        return SetToken(m_tree, m_tree.Put(Gather(m_tree, m_section, el::footnotePr), el::numFmt), kVal,
                        GetNumberFormat(static_cast<uint16_t>(value)));
      case 0x500B:
        // The file counts the columns after the first: 0 gives 1 and 2 gives 3. The result stays
        // between 1 and 45.
        return Set(el::cols, w::Columns::num.name, std::clamp(value + 1, 1, 45));
      case 0xF203:
        // The first byte is the column's number from 0 on, and its width follows right behind, at
        // byte 1.
        GetColumn(byte).width = modifier.Get<int16_t>(1);
        return;
      case 0xF204:
        GetColumn(byte).gap = modifier.Get<int16_t>(1);
        return;
      default:
        return;
    }
  }

  // Columns may be named in any order, and those skipped stay at 0. A later call can move the
  // columns, so the reference is for use at once.
  Column& GetColumn(size_t number) {
    if (m_columns.size() <= number) m_columns.resize(number + 1);
    return m_columns[number];
  }

  // Only attributes that are absent get the usual value; what a modifier set stays.
  template <size_t n>
  void Complete(Name element, const std::pair<Name, int> (&usual)[n]) {
    const Node& node = Gather(m_tree, m_section, element);
    for (const auto& [attribute, value] : usual)
      if (!node.Find(attribute)) SetNumber(m_tree, node, attribute, value);
  }

  // The last one takes what the others leave, unless it says more.
  void AddColumns() {
    if (m_columns.empty()) return;
    const auto get = [this](Name element, Name attribute) {
      uint32_t value = 0;
      m_section.Child(element)->Find(attribute).value_or("0").ParseUInt32(&value);
      return static_cast<int>(value);
    };
    if (m_columns.back().width == 0) {
      // On usual paper 12240 - 1800 - 1800 leaves 8640. A first column of 3000 with a gap of 720
      // then leaves 4920 for the last. The last column's own gap isn't taken off, since no column
      // follows it.
      int left = get(el::pgSz, w::PageSz::w.name) - get(el::pgMar, w::PageMar::left.name) -
                 get(el::pgMar, w::PageMar::right.name);
      for (const Column& column : m_columns) left -= column.width + (&column == &m_columns.back() ? 0 : column.gap);
      m_columns.back().width = std::max(left, 0);
    }
    const Node& columns = Gather(m_tree, m_section, el::cols);
    // Says that the widths differ, so that readers go by the single columns.
    SetText(m_tree, columns, w::Columns::equalWidth.name, "0");
    for (const Column& column : m_columns) {
      const Node& node = m_tree.Insert(columns, el::col);
      SetNumber(m_tree, node, w::Column::w.name, column.width);
      SetNumber(m_tree, node, w::Column::space.name, column.gap);
    }
  }

  XML::Tree& m_tree;
  const Node& m_section;
  // Sections without a modifier for their start begin on a new page.
  StringRef m_begin = "nextPage";
  bool m_restarts = false;
  int m_first_number = 0;
  std::vector<Column> m_columns;
};

}  // namespace

// One pass is enough, as Finish settles what depends on order.
void PutSectionFormat(XML::Tree& tree, const Node& section, Bytes modifiers, ModifierForm form) {
  SectionFormatWriter writer(tree, section);
  Modifier modifier;
  for (Modifiers list(modifiers, form); list.Next(modifier);) writer.Add(modifier);
  writer.Finish();
}

}  // namespace qox::Legacy
