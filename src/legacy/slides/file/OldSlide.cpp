/*
 * Opens the record of one slide, master or notes page and finds the pieces that writing its part
 * needs. The constructor parses the object that the deck gives for the sheet and reads the slide's
 * own settings. It also fills m_source, through which drawing code gets colours, picture
 * relationships and picture marks. These callbacks hold a reference to the deck, which therefore
 * has to outlive the slide.
 */
#include "legacy/slides/file/OldSlide.h"

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::Legacy {

namespace {

namespace tok = XML::tok;

const OfficeRecord* FindDrawing(const OfficeRecord& slide) {
  const OfficeRecord* drawing = slide.Child(SlideRecord::drawing);
  return drawing ? drawing->Child(RecordType::drawing) : nullptr;
}

}  // namespace

// Pictures without an ending, and those with "pict", get no relationship; number 7 otherwise gives
// "rIdP7".
std::string GetPictureId(const OldDeck& deck, uint32_t number) {
  const StringRef ending = deck.DescribePicture(number).ending;
  return ending.empty() || ending == "pict" ? std::string() : "rIdP" + std::to_string(number);
}

uint16_t OldSlide::FindKind(const OldDeck& deck, const OldDeck::Sheet& sheet) {
  const auto type = ByteFields(deck.GetObject(sheet.object)).Get<uint16_t>(2);
  constexpr uint16_t kKinds[] = {SlideRecord::slide, SlideRecord::main_master, SlideRecord::notes};
  return std::ranges::find(kKinds, type) == std::end(kKinds) ? 0 : type;
}

OldSlide::OldSlide(const OldDeck& deck, const OldDeck::Sheet& sheet)
    : m_deck(deck),
      m_sheet(sheet),
      m_tree(deck.GetObject(sheet.object)),
      m_record(m_tree.GetRoot().first_child),
      m_source{WriteSlideColour, [&deck](uint32_t number) { return GetPictureId(deck, number); },
               [&deck](uint32_t number) { return deck.DescribePicture(number).mark; }} {
  // m_record may be null until this check has passed, so nothing may use it earlier.
  QOX_REQUIRE(IsThere(deck, sheet), "Its record can't be read");
  const OfficeRecord* data = m_record->Child(SlideRecord::slide_data);
  // Masters and notes keep the defaults: master and notes 0, no title layout, and flags 7, which
  // sets all three flags.
  if (!data || m_record->type != SlideRecord::slide) return;
  const ByteFields fields(data->body);
  m_layout = fields.Get<uint32_t>(0);
  m_master = fields.Get<uint32_t>(12);
  m_notes = fields.Get<uint32_t>(16);
  m_flags = fields.Get<uint16_t>(20);
}

const OfficeRecord* OldSlide::FindShapes() const noexcept {
  const OfficeRecord* drawing = FindDrawing(*m_record);
  return drawing ? drawing->Child(RecordType::group_container) : nullptr;
}

// The background is a shape directly in the drawing, beside the group that FindShapes returns.
const OfficeRecord* OldSlide::FindBackground() const noexcept {
  const OfficeRecord* drawing = FindDrawing(*m_record);
  return drawing ? drawing->Child(RecordType::shape_container) : nullptr;
}

const OfficeRecord* OldSlide::FindColours() const noexcept {
  constexpr uint16_t kCurrent = 1;  // others are offers for users
  const OfficeRecord* found = nullptr;
  for (const OfficeRecord& scheme : m_record->Children(SlideRecord::colour_scheme))
    if (scheme.instance == kCurrent) found = &scheme;
  // If several schemes are current, the last one wins.
  return found;
}

const XML::Node& WriteSlideColour(XML::Tree& tree, const XML::Node& parent, uint32_t colour) {
  constexpr XML::Token kScheme[] = {tok::bg1,     tok::tx1,     tok::bg2,   tok::tx2,
                                    tok::accent1, tok::accent2, tok::hlink, tok::folHlink};
  // A flagged colour whose low byte is 8 or more has no scheme entry and is written as plain RGB
  // below.
  if (const uint32_t number = colour & 0xFF; colour & e_colour_by_number && number < std::size(kScheme)) {
    const XML::Node& node = tree.Insert(parent, XML::a::el::schemeClr);
    tree.Set(node, XML::a::SchemeColor::val, kScheme[number]);
    return node;
  }
  const XML::Node& node = tree.Insert(parent, XML::a::el::srgbClr);
  // Red is the lowest byte in the file but the highest in the attribute: 0x00332211 becomes
  // 0x112233. The top byte is dropped.
  tree.Set(node, XML::a::SRgbColor::val, (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF));
  return node;
}

}  // namespace qox::Legacy
