// The records of a text, read into lists by the places of its letters.
#pragma once

#include "legacy/slides/file/OldSlide.h"
#include "legacy/slides/text/OldTextStyles.h"

namespace qox::Legacy {

template <class Format>
struct SlideTextRun {
  uint64_t end;  // the first letter behind it
  Format format;
  uint16_t level = 0;
};

struct SlideTextField {
  uint32_t place;
  uint16_t record;      // its type
  uint8_t date_format;  // of dates
};

struct SlideTextLink {
  uint32_t begin, end, id;
};

struct SlideRuler {
  std::array<SlideParagraphFormat, OldTextStyles::kLevels> levels;  // margins and tabs alone
};

struct SlideTextRecords {
  SlideTextType type = SlideTextType::other;
  std::u16string text;
  std::vector<SlideTextRun<SlideParagraphFormat>> paragraphs;
  std::vector<SlideTextRun<SlideRunFormat>> runs;
  std::vector<SlideTextField> fields;  // as they follow each other, as the next ones
  std::vector<SlideTextLink> links;
  SlideRuler ruler;
  bool is_chinese = false;
  std::vector<uint32_t> numbering;  // what runs name by GetExtra; kNotNumbered: nothing

  static constexpr uint32_t kNotNumbered = UINT32_MAX;

  // `shape` holds the text box, and in its data what later programs added.
  SlideTextRecords(const OfficeRecord& text_box, const OldSlide& slide);

private:
  void Read(const OfficeRecord& record);
  void ReadFormats(ByteReader reader);
  void ReadLevels(ByteReader reader);
  void ReadRuler(ByteReader reader);
  void ReadNumbering(const OfficeRecord& shape);

  std::vector<uint32_t> m_actions;  // the links that ranges lead to; 0: none
  size_t m_range_count = 0;
};

}  // namespace qox::Legacy
