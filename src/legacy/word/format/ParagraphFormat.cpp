/*
 * Writes the modifiers of a paragraph or a style as children of its properties node.
 * PutParagraphFormat walks through the same modifiers twice with one writer. LookAhead first notes
 * the facts that change the meaning of others, then Add writes elements with these facts at hand.
 * Finish comes last, for an indent that only became known through an addition. Numbers of older
 * lists are looked up in FormatSource, which must be filled before.
 */
#include "legacy/word/format/ParagraphFormat.h"

#include <algorithm>

#include "legacy/word/format/BorderAndShading.h"
#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;

// A property that is on or off, told by the first byte of the operand.
struct Flag {
  uint16_t code;
  Name element;
};
constexpr Flag kFlags[] = {
    {0x2405, el::keepLines},
    {0x2406, el::keepNext},
    {0x2407, el::pageBreakBefore},
    {0x240C, el::suppressLineNumbers},
    {0x242A, el::suppressAutoHyphens},
    {0x2431, el::widowControl},
    {0x2433, el::kinsoku},
    {0x2434, el::wordWrap},
    {0x2435, el::overflowPunct},
    {0x2436, el::topLinePunct},
    {0x2437, el::autoSpaceDE},
    {0x2438, el::autoSpaceDN},
    {0x2441, el::bidi},
    {0x2447, el::snapToGrid},
    {0x2462, el::suppressOverlap},
    {0x246D, el::contextualSpacing},
};

// Numbers of 16 bits that are attributes of an element
struct Attribute {
  uint16_t code;
  Name element, attribute;
};
constexpr Attribute kAttributes[] = {
    {0x4455, el::ind, w::Ind::rightChars.name},     {0x4456, el::ind, w::Ind::leftChars.name},
    {0x4457, el::ind, w::Ind::firstLineChars.name}, {0x840E, el::ind, w::Ind::right.name},
    {0x845D, el::ind, w::Ind::right.name},          {0xA413, el::spacing, w::Spacing::before.name},
    {0xA414, el::spacing, w::Spacing::after.name},  {0x841A, el::framePr, w::FramePr::w.name},
    {0x842E, el::framePr, w::FramePr::vSpace.name}, {0x842F, el::framePr, w::FramePr::hSpace.name},
};

// Both codes of a side lead to the same element under w:pBdr.
struct Border {
  uint16_t code, older_code;
  Name element;
};
constexpr Border kBorders[] = {{0xC64E, 0x6424, el::top},   {0xC64F, 0x6425, el::left},    {0xC650, 0x6426, el::bottom},
                               {0xC651, 0x6427, el::right}, {0xC652, 0x6428, el::between}, {0xC653, 0x6629, el::bar}};

// Serves one paragraph or style: the facts that it gathers would be wrong for the next.
class ParagraphFormatWriter {
public:
  ParagraphFormatWriter(XML::Tree& tree, const Node& properties, const FormatSource& source)
      : m_tree(tree), m_properties(properties), m_source(source) {}

  // Some modifiers mean something else when others are there, wherever these stand.
  void LookAhead(const Modifier& modifier) {
    // A later modifier replaces an earlier one here, so the last one decides. The same goes for
    // the added indent, whose amounts aren't summed.
    if (modifier.code == 0x2441) m_is_right_to_left = modifier.Get<uint8_t>() != 0;
    if (modifier.code == 0x8419) m_has_frame_height = true;
    if (modifier.code == 0x4610 || modifier.code == 0x465F) m_more_indent = modifier.Get<int16_t>();
  }

  // Tries flags, plain attributes and borders in turn, and leaves the rest to AddOther.
  void Add(const Modifier& modifier) {
    const int byte = modifier.Get<uint8_t>(), value = modifier.Get<int16_t>();
    if (const auto* flag = std::ranges::find(kFlags, modifier.code, &Flag::code); flag != std::end(kFlags)) {
      const Node& node = m_tree.Put(m_properties, flag->element);
      if (byte == 0) SetText(m_tree, node, kVal, "false");
      return;
    }
    const auto* row = std::ranges::find(kAttributes, modifier.code, &Attribute::code);
    if (row != std::end(kAttributes)) {
      // Spacing can't be negative, so its 16 bits count as unsigned: 40000 was read as -25536 and
      // becomes 40000 again. Indents and frame sizes keep their sign.
      const bool is_unsigned = row->element == el::spacing;
      return Set(row->element, row->attribute, is_unsigned ? value & 0xFFFF : value);
    }
    for (const Border& border : kBorders)
      if (modifier.code == border.code || modifier.code == border.older_code)
        return WriteBorder(m_tree, m_tree.Put(Gather(m_tree, m_properties, el::pBdr), border.element),
                           modifier.operand);
    AddOther(modifier, byte, value);
  }

  void Finish() {
    // With an indent of its own, the addition is already in the number that AddOther wrote.
    // Without one, it is the whole indent.
    if (m_more_indent && !m_has_indent) Set(el::ind, w::Ind::left.name, m_more_indent);
  }

private:
  void Set(Name element, Name attribute, int value) {
    SetNumber(m_tree, Gather(m_tree, m_properties, element), attribute, value);
  }
  // An empty name, as unknown codes give, writes neither the attribute nor its element.
  void Set(Name element, Name attribute, StringRef value) {
    if (!value.empty()) SetText(m_tree, Gather(m_tree, m_properties, element), attribute, value);
  }

  void AddOther(const Modifier& modifier, int byte, int value) {
    switch (modifier.code) {
      case 0x2403:  // left and right as one sees them
        // Swaps 0 and 2, left and right, in paragraphs that run from right to left. Centred and
        // the others stay. Code 0x2461 joins below the swap and is taken as it stands.
        if (m_is_right_to_left && (byte == 0 || byte == 2)) byte = 2 - byte;
        [[fallthrough]];
      case 0x2461:
        if (const StringRef name = GetJustification(byte); !name.empty()) PutValue(m_tree, m_properties, el::jc, name);
        break;
      case 0x840F:
      case 0x845E:
        m_has_indent = true;
        // An indent of 720 with an addition of 360 gives 1080, even if the addition stands later
        // in the list. That is why LookAhead has to run first.
        Set(el::ind, w::Ind::left.name, value + m_more_indent);
        break;
      case 0x8411:
      case 0x8460:
        // The sign chooses the attribute: -360 becomes a hanging indent of 360, and 360 a first
        // line indent of 360.
        Set(el::ind, value < 0 ? w::Ind::hanging.name : w::Ind::firstLine.name, std::abs(value));
        break;
      case 0x245B:
        Set(el::spacing, w::Spacing::beforeAutospacing.name, byte);
        break;
      case 0x245C:
        Set(el::spacing, w::Spacing::afterAutospacing.name, byte);
        break;
      case 0x6412:
        // The operand holds two numbers, the height and, at byte 2, whether it is a multiple.
        AddLineHeight(value, modifier.Get<uint16_t>(2) != 0);
        break;
      case 0x260A:
      case 0xFFFF:
        PutNumber(m_tree, Gather(m_tree, m_properties, el::numPr), el::ilvl, byte);
        break;
      case 0x460B:
        PutNumber(m_tree, Gather(m_tree, m_properties, el::numPr), el::numId, value & 0xFFFF);
        break;
      case kOlderList:
        // The key must be built just as FormatSource builds it. A description that isn't there
        // gives no list number.
        if (const auto list = m_source.older_lists.find(AsText(modifier.operand).ToStdString());
            list != m_source.older_lists.end())
          PutNumber(m_tree, Gather(m_tree, m_properties, el::numPr), el::numId, list->second);
        break;
      case 0x2640:
        PutNumber(m_tree, m_properties, el::outlineLvl, byte);
        break;
      case 0x442D:
      case 0xC64D:
        PutShading(m_tree, m_properties, modifier.operand);
        break;
      case 0xC60D:
      case 0xC615:
        AddTabs(modifier);
        break;
      default:
        AddFrame(modifier.code, byte, value);
    }
  }

  // The sign of the height holds the rule: -240 is exactly 240, and 240 is at least 240. A
  // multiple is "auto" whatever its sign. Height 0 writes the rule "auto" without a number.
  void AddLineHeight(int height, bool is_multiple) {
    if (height != 0) Set(el::spacing, w::Spacing::line.name, std::abs(height));
    Set(el::spacing, w::Spacing::lineRule.name, is_multiple || height == 0 ? "auto" : height < 0 ? "exact" : "atLeast");
  }

  void AddFrame(uint16_t code, int byte, int value) {
    switch (code) {
      case 0x2423:
        return Set(el::framePr, w::FramePr::wrap.name, GetFrameWrap(byte));
      case 0x261B:
        // The two top bits are the horizontal anchor and the next two the vertical one: 0x60 gives
        // 1, "margin", and 2, "text".
        Set(el::framePr, w::FramePr::hAnchor.name, GetHorizontalAnchor(byte >> 6));
        // A frame that nobody sets at a height stands beside its text, whatever else the anchor says.
        return Set(el::framePr, w::FramePr::vAnchor.name,
                   m_has_frame_height ? GetVerticalAnchor(byte >> 4 & 3) : StringRef("text"));
      case 0x442B:
        // The low 15 bits are the height and the top bit makes it a minimum: 0x81E0 is at least
        // 480, 0x01E0 exactly 480. A height of 0 gets no rule.
        Set(el::framePr, w::FramePr::h.name, value & 0x7FFF);
        if (value & 0x7FFF) Set(el::framePr, w::FramePr::hRule.name, value & 0x8000 ? "atLeast" : "exact");
        return;
      case 0x442C:
        // The low three bits are the kind and the rest the lines: 0x19 is a dropped letter over
        // three lines.
        Set(el::framePr, w::FramePr::dropCap.name, (byte & 7) == 1 ? "drop" : (byte & 7) == 2 ? "margin" : "none");
        return Set(el::framePr, w::FramePr::lines.name, byte >> 3);
      case 0x8418:
        // -8 is the place "right", while 300 has no name and is written as a distance.
        if (const StringRef name = GetHorizontalPlace(value); !name.empty())
          return Set(el::framePr, w::FramePr::xAlign.name, name);
        return Set(el::framePr, w::FramePr::x.name, value);
      case 0x8419:
        if (const StringRef name = GetVerticalPlace(value); !name.empty())
          return Set(el::framePr, w::FramePr::yAlign.name, name);
        return Set(el::framePr, w::FramePr::y.name, value);
      default:
        return;
    }
  }

  // First those that go, then those that come; their kinds stand behind their places.
  void AddTabs(const Modifier& modifier) {
    ByteReader reader(modifier.operand);
    const Node& tabs = Gather(m_tree, m_properties, el::tabs);
    const auto add = [&](StringRef kind, int place) -> const Node& {
      const Node& tab = m_tree.Insert(tabs, el::tab);
      SetText(m_tree, tab, kVal, kind);
      SetNumber(m_tree, tab, w::TabStop::pos.name, place);
      return tab;
    };
    // Each entry here is a place of two bytes.
    const size_t gone = reader.ReadCount<uint8_t>(2);
    for (size_t i = 0; i < gone; ++i) add("clear", reader.Read<int16_t>());
    // Code 0xC615 has two more bytes for each stop that goes. They must be passed over, or they
    // would be read as the count of new stops.
    if (modifier.code == 0xC615) reader.Skip(2 * gone);  // how near a stop must be
    const size_t count = reader.ReadCount<uint8_t>(3);
    // All places come first and then all kinds, so a second reader starts behind the places. With
    // two stops it begins four bytes further on, and both then move in step.
    ByteReader kinds(modifier.operand, reader.Tell() + 2 * count);
    for (size_t i = 0; i < count; ++i) {
      const int place = reader.Read<int16_t>(), kind = kinds.Read<uint8_t>();
      // The low three bits are the alignment and the rest the leader: 0x0A is "right" with "dot".
      const StringRef alignment = GetTabAlignment(kind & 7), leader = GetTabLeader(kind >> 3);
      const Node& tab = add(alignment.empty() ? StringRef("left") : alignment, place);
      if (!leader.empty()) SetText(m_tree, tab, w::TabStop::leader.name, leader);
    }
    // A modifier without stops would otherwise leave an empty w:tabs behind.
    if (!tabs.First()) m_tree.Remove(tabs);
  }

  XML::Tree& m_tree;
  const Node& m_properties;
  const FormatSource& m_source;
  // The first and the last are set by LookAhead, the middle one by Add.
  bool m_is_right_to_left = false, m_has_indent = false, m_has_frame_height = false;
  int m_more_indent = 0;
};

}  // namespace

// A style doesn't name itself as its own style, hence is_style. The paragraph's own modifiers go
// before those of its piece, in both passes.
void PutParagraphFormat(XML::Tree& tree, const Node& properties, const FormatSource& source,
                        const ModifierLists& modifiers, size_t style, bool is_style) {
  if (const std::string id = source.styles.GetId(style); !id.empty() && !is_style)
    PutValue(tree, properties, el::pStyle, id);
  ParagraphFormatWriter writer(tree, properties, source);
  Modifier modifier;
  // The whole first pass, over both lists, must end before anything is written, since a fact in
  // the second list can change a modifier in the first.
  for (const bool looks_ahead : {true, false})
    for (const Bytes part : {modifiers.own, modifiers.piece})
      for (Modifiers list(part, source.file.GetForm()); list.Next(modifier);)
        looks_ahead ? writer.LookAhead(modifier) : writer.Add(modifier);
  writer.Finish();
}

}  // namespace qox::Legacy
