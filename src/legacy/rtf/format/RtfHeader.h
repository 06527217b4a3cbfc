// What an RTF document says before its text: fonts, colours, styles, lists, and what holds where nothing else is said.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "io/schema/Tree.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/rtf/format/RtfFormats.h"
#include "legacy/rtf/read/RtfReader.h"

namespace qox::Legacy {

struct RtfFont {
  std::string name, other_name;
  int32_t charset = 0, pitch = 0;
  uint32_t code_page = 0;  // 0: that of the document
  XML::Token family{};     // 0: unknown
};

struct RtfStyle {
  static constexpr int32_t kNone = 222;
  enum Kind : uint8_t { paragraph, character, table, section };

  int32_t number = 0, base = kNone, next = kNone, link = kNone, priority = 0;
  Kind kind = paragraph;
  bool is_locked = false;
  std::string name;
};

struct RtfLevel {
  int32_t start = 0, format = 0, alignment = 0, follow = 0;
  bool is_tentative = false, is_legal = false, never_restarts = false, has_previous = false;
  std::optional<std::string> text;  // "%1." for the number of the first level and a point
  RtfTextFormat text_format;
  RtfParagraphFormat paragraph_format;
};

struct RtfList {
  int32_t id = 0;
  bool is_simple = false, is_hybrid = false;
  std::string name;
  std::vector<RtfLevel> levels;
};

struct RtfListOverride {
  struct Level {
    std::optional<int32_t> start;
    std::optional<RtfLevel> level;
  };
  int32_t list = 0, number = 0;  // what paragraphs call it
  std::vector<Level> levels;
};

struct RtfHeader {
  // Each reads the rest of its group.
  void ReadFonts(RtfReader& reader);
  void ReadColours(RtfReader& reader);
  void ReadStyles(RtfReader& reader);
  void ReadLists(RtfReader& reader);
  void ReadListOverrides(RtfReader& reader);

  const RtfFont* FindFont(int32_t number) const;
  uint32_t GetCodePage(int32_t font) const;  // of texts in this font
  bool HasStyle(int32_t number) const;
  bool HasList(int32_t number) const;  // of an override
  // "FF0000"; empty for the usual colour. `unknown` is the colour of those that the table lacks.
  std::string GetColour(int32_t number, const char* unknown) const;

  uint32_t code_page = e_page_western;
  int32_t default_font = 0;
  std::map<int32_t, RtfFont> fonts;
  std::vector<std::optional<uint32_t>> colours;  // 0xRRGGBB; none: the usual one
  std::vector<RtfStyle> styles;
  std::vector<RtfList> lists;
  std::vector<RtfListOverride> overrides;
  RtfDocumentFormat format;
  RtfTextFormat default_text;
  RtfParagraphFormat default_paragraph;
};

}  // namespace qox::Legacy
