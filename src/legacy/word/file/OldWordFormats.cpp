// The formats of an old Word file: from places in the file to positions in the text.
//
//   page        512 bytes, 511 number of entries; the places where they begin, and the end of the last one. Then for
//               each the word where its modifiers stand, 0: none; for
//               paragraphs with 12 more bytes, before Word 97 with 6
//   modifiers   of text: 8 bits size. Of paragraphs: 8 bits number of words, or 0 and 8 bits; 16 bits style first
#include <algorithm>

#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

namespace {

constexpr size_t kPage = 512;
constexpr uint16_t kInData[] = {0x6645, 0x6646};  // the true modifiers stand in the stream "Data", at this place

// In pages that Word 6 has touched, the upper bits of a place may hold something else: it can't lie behind the next
// one.
uint32_t MendPlace(uint32_t place, uint32_t next) {
  if (static_cast<int32_t>(place) <= static_cast<int32_t>(next)) return place;
  auto mask = static_cast<int32_t>(next - 1);
  for (const int shift : {1, 2, 4, 8, 16}) mask |= mask >> shift;
  return place & static_cast<uint32_t>(mask);
}

template <class Part>
void Append(std::vector<Part>& parts, const Part& part) {
  if (!parts.empty() && parts.back().modifiers == part.modifiers) parts.pop_back();
  parts.push_back(part);
}

}  // namespace

Bytes OldWordFile::FollowToData(Bytes modifiers) const {
  for (const uint16_t code : kInData) {
    Modifier modifier;
    for (Modifiers list(modifiers, m_info.form); list.Next(modifier);) {
      if (modifier.code != code || m_data.bytes.empty()) continue;
      ByteReader data(m_data.bytes, modifier.Get<uint32_t>());
      modifiers = data.ReadBytes(data.Read<uint16_t>());
      break;
    }
  }
  return modifiers;
}

void OldWordFile::ReadPage(Bytes page, bool of_paragraphs, std::vector<Format>& formats) const {
  if (page.size() < kPage) return;
  const size_t count = std::min<size_t>(page[kPage - 1], kPage / 4 - 1);
  const size_t row = !of_paragraphs ? 1 : m_info.IsWord97() ? 13 : 7;
  const ByteFields fields(page);
  for (size_t i = 0; i < count && 4 * (count + 1) + row * (i + 1) < kPage; ++i) {
    const auto end = fields.Get<uint32_t>(4 * i + 4);
    Format format{fields.Get<uint32_t>(4 * i), end, 0, {}};
    if (!of_paragraphs) format.begin = MendPlace(format.begin, end);
    if (const size_t word = page[4 * (count + 1) + row * i]) {
      ByteReader reader(page.first(kPage - 1), 2 * word);
      size_t size = reader.Read<uint8_t>();
      if (of_paragraphs) {
        size = 2 * (size ? size : reader.Read<uint8_t>());
        format.style = reader.Read<uint16_t>();
        size = std::max<size_t>(size, 2) - 2;
      }
      format.modifiers = reader.ReadBytes(size);
      if (of_paragraphs) format.modifiers = FollowToData(format.modifiers);
    }
    if (format.begin < format.end) formats.push_back(format);
  }
}

// In the order of their places
std::vector<OldWordFile::Format> OldWordFile::ReadFormats(OldWordTable table, bool of_paragraphs) const {
  std::vector<Format> formats;
  const auto read = [&](uint64_t number) {
    ReadPage(ByteFields(m_main.bytes).GetPart(number * kPage, kPage), of_paragraphs, formats);
  };
  const Plex pages(GetTable(table), m_info.IsWord97() ? 4 : 2);
  const auto& known = of_paragraphs ? m_info.paragraph_pages : m_info.text_pages;
  if (!m_info.IsWord97() && pages.GetCount() + 1 < known.count) {
    for (uint32_t i = 0; i < known.count; ++i) read(known.first + i);
  } else {
    for (size_t i = 0; i < pages.GetCount(); ++i)
      read(m_info.IsWord97() ? ByteFields(pages[i]).Get<uint32_t>(0) : ByteFields(pages[i]).Get<uint16_t>(0));
  }
  std::ranges::stable_sort(formats, {}, &Format::begin);
  return formats;
}

void OldWordFile::PlaceRuns(const std::vector<Format>& formats) {
  for (const Piece& piece : m_pieces) {
    const auto get_position = [&piece](uint64_t place) {
      return static_cast<uint32_t>(std::min<uint64_t>(piece.begin + (place - piece.place) / piece.width, piece.end));
    };
    const uint64_t last = piece.place + uint64_t{piece.end - piece.begin} * piece.width;
    auto format = std::ranges::upper_bound(formats, piece.place, {}, &Format::begin);
    if (format != formats.begin() && std::prev(format)->end > piece.place) --format;
    uint32_t at = piece.begin;
    for (; format != formats.end() && format->begin < last && at < piece.end; ++format) {
      if (format->begin > piece.place && get_position(format->begin) > at)
        Append(m_runs, Run{at = get_position(format->begin), {{}, piece.modifiers}});
      const uint32_t end = get_position(format->end);
      if (end > at) Append(m_runs, Run{at = end, {format->modifiers, piece.modifiers}});
    }
    if (at < piece.end) Append(m_runs, Run{piece.end, {{}, piece.modifiers}});
  }
  const auto size = static_cast<uint32_t>(m_text.size());
  if (m_runs.empty() || m_runs.back().end < size) m_runs.push_back({size, {}});
}

// A paragraph ends with its mark, that of a cell or row, or the end of a section. The format is that of the mark.
void OldWordFile::PlaceParagraphs(const std::vector<Format>& formats) {
  constexpr char16_t kMark = 0x0D, kCell = 0x07, kBreak = 0x0C;
  size_t section = 0;
  FormatBudget budget(*this);
  for (const Piece& piece : m_pieces) {
    auto format = std::ranges::upper_bound(formats, piece.place, {}, &Format::begin);
    if (format != formats.begin()) --format;
    for (uint32_t at = piece.begin; at < piece.end; ++at) {
      const char16_t unit = m_text[at];
      if (unit != kMark && unit != kCell && unit != kBreak) continue;
      while (section < m_sections.size() && m_sections[section].end <= at) ++section;
      if (unit == kBreak && (section == m_sections.size() || m_sections[section].end != at + 1)) continue;
      const uint64_t place = piece.place + uint64_t{at - piece.begin} * piece.width;
      while (format != formats.end() && format->end <= place) ++format;
      const bool is_there = format != formats.end() && format->begin <= place;
      m_paragraphs.push_back({at + 1,
                              is_there ? format->style : uint16_t{0},
                              {is_there ? budget.Take(format->modifiers) : Bytes(), piece.modifiers}});
    }
  }
  const auto size = static_cast<uint32_t>(m_text.size());
  if (m_paragraphs.empty() || m_paragraphs.back().end < size) m_paragraphs.push_back({size, 0, {}});
}

}  // namespace qox::Legacy
