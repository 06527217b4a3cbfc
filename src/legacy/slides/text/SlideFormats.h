// How text of old presentations looks, as masters, runs and paragraphs state it. What a format leaves open comes from
// the one below it.
//
//   run         32 bits mask; 16 bits flags, if it has any of bits 0 to 15; then, each if its bit is set, 16 bits: 16
//               font, 21 Asian font, 22 old font, 23 font of signs, 17 size in points; 32 bits: 18 colour; 16 bits: 19
//               how far it is raised, in percent; then what nobody reads: 20, 26 4 bytes, 24, 25 2 bytes
//   paragraph   32 bits mask; 16 bits flags of the bullet, if it has any of bits 0 to 3; then 16 bits each: 7 bullet, 4
//               its font, 6 its size; 32 bits: 5 its colour; 16 bits: 11 alignment, 12 line spacing, 13 and 14 space
//               before and behind, 8 margin, 10 where the first line begins, 15 distance of tabs; 20 tabs, behind their
//               number; 16 alignment of letters; 17 to 19 line breaks; 21 direction
//   colour      red, green, blue, and below 8 a number in the colour scheme instead, 254: none of these
//   lengths     576 to the inch. Spacing above 0 counts percents of a line
#pragma once

#include <optional>

#include "io/schema/Tree.h"
#include "legacy/cfb/ByteReader.h"
#include "legacy/slides/file/OldDeck.h"

namespace qox::Legacy {

struct SlideRunFormat {
  enum Flag : uint16_t { bold = 1, italic = 2, underlined = 4 };

  uint16_t known_flags = 0, flags = 0;
  std::optional<uint16_t> font, asian_font, symbol_font, size;
  std::optional<uint32_t> colour;
  std::optional<int16_t> raise;

  static SlideRunFormat Read(ByteReader& reader);
  void LayOver(const SlideRunFormat& top);
  // The number of the run in the list of what later programs added
  size_t GetExtra() const noexcept { return flags >> 10 & 15; }
};

struct SlideTab {
  uint16_t position, kind;
};

struct SlideParagraphFormat {
  enum Flag : uint16_t { has_bullet = 1, has_bullet_font = 2, has_bullet_colour = 4, has_bullet_size = 8 };

  uint16_t known_flags = 0, flags = 0;
  std::optional<uint16_t> bullet, bullet_font;
  std::optional<int16_t> bullet_size;
  std::optional<uint32_t> bullet_colour;
  std::optional<int16_t> alignment, line, before, behind, margin, first_line, tab_distance;
  std::optional<std::vector<SlideTab>> tabs;
  std::optional<uint16_t> direction;
  std::optional<uint32_t> numbering;  // 16 bits kind, 16 bits first number

  static SlideParagraphFormat Read(ByteReader& reader);
  void LayOver(const SlideParagraphFormat& top);
  bool SaysAnythingOfBullets() const noexcept {
    return known_flags || bullet || bullet_font || bullet_size || bullet_colour || numbering;
  }
};

std::vector<SlideTab> ReadSlideTabs(ByteReader& reader);

// The attributes and elements for what `own` states, into a:rPr, a:pPr and their kin. `whole` has what bullets and
// margins need besides, as these are written as one.
void WriteRunFormat(XML::Tree& tree, const XML::Node& properties, const SlideRunFormat& own, const OldDeck& deck);
void WriteParagraphFormat(XML::Tree& tree, const XML::Node& properties, const SlideParagraphFormat& own,
                          const SlideParagraphFormat& whole, const OldDeck& deck);

}  // namespace qox::Legacy
