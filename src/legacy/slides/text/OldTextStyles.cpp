/*
 * Builds a table of looks for the types of text, with five levels each, and writes a row of it as
 * a list style. The constructor lays three sources over one another: the fixed defaults, the usual
 * formats of the document's environment, and the style records of the master or, for plain boxes,
 * of the environment. Its order matters, as derived types begin as copies of rows that must be
 * finished by then. After construction the table is just read.
 */
#include "legacy/slides/text/OldTextStyles.h"

#include "io/schema/office/a.h"
#include "legacy/slides/file/OldSlideRecords.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;

constexpr uint16_t kFirstWithNumbers = 5;

// A base has a lower number than the types that derive from it: 5, 7 and 8 lead to body (1), 6 to
// title (0). The loop of the constructor relies on this. Other types are their own base.
SlideTextType FindBase(SlideTextType type) {
  if (type == SlideTextType::centred_title) return SlideTextType::title;
  return type > SlideTextType::centred_title || type == SlideTextType::centred_body ? SlideTextType::body : type;
}

// What programs use where nothing is stated
OldTextStyles::Level ReadUsualLevel(const OfficeRecord* environment) {
  OldTextStyles::Level level;
  level.run.size = 18;
  level.run.colour = 0x01000000;  // of text, in the scheme
  if (!environment) return level;
  if (const OfficeRecord* record = environment->Child(SlideRecord::usual_text)) {
    ByteReader reader = record->Read();
    level.run.LayOver(SlideRunFormat::Read(reader));
  }
  if (const OfficeRecord* record = environment->Child(SlideRecord::usual_paragraph)) {
    ByteReader reader(record->body, 2);
    level.paragraph.LayOver(SlideParagraphFormat::Read(reader));
  }
  return level;
}

}  // namespace

// Code 3 lies in the range but has no enumerator, so it becomes `other`, as do codes from 9 on.
SlideTextType GetSlideTextType(uint32_t code) {
  return code < OldTextStyles::kTypes && code != 3 ? static_cast<SlideTextType>(code) : SlideTextType::other;
}

OldTextStyles::OldTextStyles(const OldDeck& deck, const OfficeRecord* master) {
  const OfficeRecord* environment = deck.GetDocument().Child(SlideRecord::environment);
  const Level usual = ReadUsualLevel(environment);
  for (Style& style : m_styles) style.fill(usual);
  constexpr auto kOther = static_cast<uint16_t>(SlideTextType::other);
  for (uint16_t type = 0; type < kTypes; ++type) {
    const SlideTextType base = FindBase(static_cast<SlideTextType>(type));
    // For types from 5 on this copies the finished row of the base; for the others it changes
    // nothing.
    m_styles[type] = Get(base);
    const OfficeRecord* owner = type == kOther ? environment : master;
    // Without a master, the types that depend on it keep the usual look.
    if (!owner) continue;
    for (const OfficeRecord& record : owner->Children(SlideRecord::master_style))
      if (record.instance == type) ReadStyle(record);
  }
  constexpr uint16_t kWithWrongAlignments = 0x415B;
  // Has to come last, as it replaces alignments that the loop has read.
  if (deck.GetEditVersion() == kWithWrongAlignments) MendAlignments(usual.paragraph.alignment);
}

// One program wrote alignments for plain boxes that it doesn't follow itself.
void OldTextStyles::MendAlignments(const std::optional<int16_t>& usual) {
  const Style& body = Get(SlideTextType::body);
  Style& other = m_styles[static_cast<size_t>(SlideTextType::other)];
  // The usual alignment wins over that of the body's level; if neither is stated, what was read
  // stays.
  for (size_t i = 0; i < kLevels; ++i)
    if (const auto right = usual ? usual : body[i].paragraph.alignment) other[i].paragraph.alignment = right;
}

// The caller has matched the instance with a type, so it is a valid index. Up to type 4 a level
// starts from the one before it; from 5 on it starts from the same level of the base.
void OldTextStyles::ReadStyle(const OfficeRecord& record) {
  Style& style = m_styles[record.instance];
  const bool follows_base = record.instance >= kFirstWithNumbers;
  ByteReader reader = record.Read();
  const size_t count = std::min<size_t>(reader.Read<uint16_t>(), kLevels);
  for (size_t i = 0; i < count && !reader.AtEnd(); ++i) {
    if (follows_base) reader.Skip(2);
    if (i > 0 && !follows_base) style[i] = style[i - 1];
    style[i].paragraph.LayOver(SlideParagraphFormat::Read(reader));
    style[i].run.LayOver(SlideRunFormat::Read(reader));
  }
  if (follows_base || count == 0) return;
  // With a count of 2, the third to fifth levels become copies of the second.
  for (size_t i = count; i < kLevels; ++i) style[i] = style[count - 1];
}

void OldTextStyles::Write(XML::Tree& tree, const XML::Node& list, SlideTextType type, const OldDeck& deck) const {
  constexpr XML::Name kNames[] = {a::el::lvl1pPr, a::el::lvl2pPr, a::el::lvl3pPr, a::el::lvl4pPr, a::el::lvl5pPr,
                                  a::el::lvl6pPr, a::el::lvl7pPr, a::el::lvl8pPr, a::el::lvl9pPr};
  // Nine levels are written from five: `Get` limits the index, so lvl6pPr to lvl9pPr repeat the
  // fifth level.
  for (size_t i = 0; i < std::size(kNames); ++i) {
    const Level& level = Get(type, i);
    const XML::Node& node = tree.Insert(list, kNames[i]);
    WriteParagraphFormat(tree, node, level.paragraph, level.paragraph, deck);
    // The schema wants defRPr behind the spacing, bullets and tabs that the line above inserts.
    WriteRunFormat(tree, tree.Insert(node, a::el::defRPr), level.run, deck);
  }
}

}  // namespace qox::Legacy
