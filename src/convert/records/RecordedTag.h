// The tags of recorded drawings.
#pragma once

#include <vector>

#include "convert/records/DrawingRecords.h"

namespace qox::PDF {

// What tags may say, and which type of the logical structure that is. Others are groups without a meaning.
struct TagType {
  const char *name, *type;
};
constexpr TagType kTagTypes[] = {
    {"P", "P"},        {"H1", "H1"},         {"H2", "H2"},        {"H3", "H3"},         {"H4", "H4"},
    {"H5", "H5"},      {"H6", "H6"},         {"Table", "Table"},  {"TR", "TR"},         {"TH", "TH"},
    {"TD", "TD"},      {"L", "L"},           {"UL", "L"},         {"OL", "L"},          {"LI", "LI"},
    {"Lbl", "Lbl"},    {"LBody", "LBody"},   {"Link", "Link"},    {"Figure", "Figure"}, {"Diagram", "Figure"},
    {"Note", "Note"},  {"Footnote", "Note"}, {"EndNote", "Note"}, {"Span", "Span"},     {"Caption", "Caption"},
    {"Sect", "Sect"},  {"Header", "Sect"},   {"Footer", "Sect"},  {"Textbox", "Sect"},  {"Chart", "Sect"},
    {"Slide", "Part"}, {"Worksheet", "Part"}};

// A tag is written as <<*name:second:third>>title: one of *, &, # and @ may stand in front, and all but the name may be
// missing.
struct RecordedTag {
  explicit RecordedTag(StringRef text) {
    if (!text.ConsumePrefix("<<")) throw BadRecord();
    const auto [inside, behind] =
        text.View().find(">>") == text.View().npos ? std::pair(text, StringRef()) : text.After(">>");
    StringRef parts = inside.Trim(" ");
    if (!parts.empty() && StringRef("*&#@").View().find(parts[0]) != std::string_view::npos)
      marker = parts.TakeFront(1)[0];
    key = parts;
    const std::vector<StringRef> fields = parts.Split(':');
    name = fields.empty() ? StringRef() : fields[0];
    if (fields.size() > 2) third = fields[2];
    title = behind;
  }

  char marker = '\0';
  StringRef key, name, third, title;
};

}  // namespace qox::PDF
