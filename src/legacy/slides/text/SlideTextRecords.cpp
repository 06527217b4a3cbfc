#include "legacy/slides/text/SlideTextRecords.h"

#include <algorithm>

#include "base/text/Unicode.h"
#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

// Zeros would end the text. Other control characters are left out when it is written.
std::u16string HideZeros(std::u16string text) {
  std::ranges::replace(text, u'\0', u'\1');
  return text;
}

std::u16string ReadUnits(Bytes bytes) {
  std::u16string text(bytes.size() / 2, u'\0');
  if (!text.empty()) std::memcpy(text.data(), bytes.data(), text.size() * 2);
  return HideZeros(std::move(text));
}

// One unit a byte, as places count them
std::u16string ReadBytes(Bytes bytes) {
  std::u16string text(bytes.begin(), bytes.end());
  for (char16_t& unit : text) {
    if (unit < 0x80 || unit > 0x9F) continue;
    const auto byte = static_cast<unsigned char>(unit);
    const std::u16string letter = Uni::ToUTF16Native(DecodeText({&byte, 1}, e_page_western));
    if (!letter.empty()) unit = letter[0];
  }
  return HideZeros(std::move(text));
}

// Only one language matters: its quotation marks have the font of its other letters. 32 bits length of the first run,
// 32 bits mask; 16 bits each: 0 spelling, 1 language
bool IsChinese(ByteReader reader) {
  constexpr uint16_t kChinese = 0x0804;
  reader.Skip(4);
  const auto mask = reader.Read<uint32_t>();
  if (mask & 1) reader.Skip(2);
  return mask & 2 && reader.Read<uint16_t>() == kChinese;
}

// The text of the outline that a text box refers to: what stands between two headers, behind the slide's entry
const OfficeRecord* FindOutlineText(const OldDeck::Sheet& sheet, uint32_t number) {
  int left = 5000;  // of records; slides have some 20
  for (const OfficeRecord* at = sheet.entry ? sheet.entry->next : nullptr; at && left > 0; at = at->next, --left) {
    if (at->type == SlideRecord::list_entry) return nullptr;
    if (at->type == SlideRecord::text_header && number-- == 0) return at;
  }
  return nullptr;
}

// An action of which we know where it leads; 0: none
uint32_t ReadLink(const OfficeRecord& action) {
  constexpr uint8_t kFollowsLink = 4, kToAddress = 8;
  const OfficeRecord* data = action.Child(SlideRecord::action_data);
  const ByteFields fields(data ? data->body : Bytes());
  return fields.Get<uint8_t>(8) == kFollowsLink && fields.Get<uint8_t>(12) == kToAddress ? fields.Get<uint32_t>(4) : 0;
}

// 32 bits mask, then what it says there is: 23 16 bits picture, 25 16 bits whether it is numbered, 24 32 bits how; the
// same for letters and languages
std::vector<uint32_t> ReadNumberings(ByteReader reader) {
  std::vector<uint32_t> all;
  while (!reader.AtEnd()) {
    const auto mask = reader.Read<uint32_t>();
    if (mask >> 23 & 1) reader.Skip(2);
    const bool is_numbered = mask >> 25 & 1 && reader.Read<int16_t>() == 1;
    constexpr uint32_t kUsual = 0x00010003;  // 1. 2. 3.
    const uint32_t numbering = mask >> 24 & 1 ? reader.Read<uint32_t>() : kUsual;
    all.push_back(is_numbered ? numbering : SlideTextRecords::kNotNumbered);
    const auto letters = reader.Read<uint32_t>();
    for (const int bit : {20, 26})
      if (letters >> bit & 1) reader.Skip(4);
    const auto languages = reader.Read<uint32_t>();
    for (const int bit : {0, 1, 2, 6})
      if (languages >> bit & 1) reader.Skip(2);
    if (languages >> 5 & 1) reader.Skip(4);
    if (languages >> 9 & 1) reader.Skip(4 * reader.ReadCount(4));
  }
  return all;
}

template <class Format>
void ReadRuns(ByteReader& reader, uint64_t length, bool has_levels, std::vector<SlideTextRun<Format>>& into) {
  into.clear();
  for (uint64_t end = 0; end < length && !reader.AtEnd();) {
    end += reader.Read<uint32_t>();
    const uint16_t level = has_levels ? reader.Read<uint16_t>() : 0;
    into.push_back({end, Format::Read(reader), level});
  }
}

}  // namespace

SlideTextRecords::SlideTextRecords(const OfficeRecord& text_box, const OldSlide& slide) {
  for (const OfficeRecord& record : text_box.Children()) {
    if (record.type != SlideRecord::outline_text) {
      Read(record);
      continue;
    }
    const OfficeRecord* at = FindOutlineText(slide.GetSheet(), ByteFields(record.body).Get<uint32_t>(0));
    if (at) {
      Read(*at);
      const Bytes data =
          slide.GetDeck().GetOutlineNumbering(slide.GetSheet().id, ByteFields(at->body).Get<uint32_t>(0));
      numbering = ReadNumberings(ByteReader(data));
    }
    for (at = at ? at->next : nullptr;
         at && at->type != SlideRecord::text_header && at->type != SlideRecord::list_entry; at = at->next)
      Read(*at);
  }
  std::ranges::stable_sort(fields, {}, &SlideTextField::place);
  std::ranges::stable_sort(links, {}, &SlideTextLink::begin);
  if (text_box.parent) ReadNumbering(*text_box.parent);
}

void SlideTextRecords::Read(const OfficeRecord& record) {
  const ByteFields data(record.body);
  switch (record.type) {
    case SlideRecord::text_header:
      type = GetSlideTextType(data.Get<uint32_t>(0));
      return;
    case SlideRecord::text_units:
      text = ReadUnits(record.body);
      return;
    case SlideRecord::text_bytes:
      text = ReadBytes(record.body);
      return;
    case SlideRecord::text_formats:
      return ReadFormats(record.Read());
    case SlideRecord::text_levels:
      return ReadLevels(record.Read());
    case SlideRecord::text_languages:
      is_chinese = IsChinese(record.Read());
      return;
    case SlideRecord::ruler:
      return ReadRuler(record.Read());
    case SlideRecord::number_field:
    case SlideRecord::date_field:
    case SlideRecord::usual_date_field:
    case SlideRecord::header_field:
    case SlideRecord::footer_field:
      fields.push_back({data.Get<uint32_t>(0), record.type, data.Get<uint8_t>(4)});
      return;
    case SlideRecord::action:
      if (record.instance == 0) m_actions.push_back(ReadLink(record));  // others wait for the mouse to pass
      return;
    case SlideRecord::link_range:
      if (record.instance != 0) return;
      if (const size_t number = m_range_count++; number < m_actions.size() && m_actions[number])
        links.push_back({data.Get<uint32_t>(0), data.Get<uint32_t>(4), m_actions[number]});
      return;
    default:
      return;
  }
}

void SlideTextRecords::ReadFormats(ByteReader reader) {
  ReadRuns(reader, text.size() + 1, true, paragraphs);
  ReadRuns(reader, text.size() + 1, false, runs);
}

// What texts without formats have instead: 32 bits number of letters, 16 bits level
void SlideTextRecords::ReadLevels(ByteReader reader) {
  if (!paragraphs.empty()) return;
  for (uint64_t end = 0; end <= text.size() && !reader.AtEnd();) {
    end += reader.Read<uint32_t>();
    paragraphs.push_back({end, {}, reader.Read<uint16_t>()});
  }
}

// 32 bits mask; 16 bits each: 1 number of levels, 0 distance of tabs; 2 tabs; for each level 3 + n margin, 8 + n where
// the first line begins
void SlideTextRecords::ReadRuler(ByteReader reader) {
  const auto mask = reader.Read<uint32_t>();
  SlideParagraphFormat common;
  if (mask >> 1 & 1) reader.Skip(2);
  if (mask & 1) common.tab_distance = reader.Read<int16_t>();
  if (mask >> 2 & 1) common.tabs = ReadSlideTabs(reader);
  for (size_t i = 0; i < ruler.levels.size(); ++i) {
    SlideParagraphFormat& level = ruler.levels[i] = common;
    if (mask >> (3 + i) & 1) level.margin = reader.Read<int16_t>();
    if (mask >> (8 + i) & 1) level.first_line = reader.Read<int16_t>();
  }
}

void SlideTextRecords::ReadNumbering(const OfficeRecord& shape) {
  const OfficeRecord* data = shape.Child(RecordType::client_data);
  if (!data) return;
  for (const OfficeRecord& tags : data->Children(SlideRecord::tags))
    for (const OfficeRecord& tag : tags.Children(SlideRecord::binary_tag))
      if (const OfficeRecord* blob = tag.Child(SlideRecord::binary_tag_data)) {
        const RecordTree records(blob->body);
        if (const OfficeRecord* found = records.GetRoot().Child(SlideRecord::text_numbering))
          numbering = ReadNumberings(found->Read());
      }
}

}  // namespace qox::Legacy
