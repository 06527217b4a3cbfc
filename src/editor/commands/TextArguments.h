// Reads what commands say of text: how it looks, and what may change so that it fits its frame.
#pragma once

#include <optional>

#include "editor/commands/Command.h"
#include "editor/fonts/EditFonts.h"
#include "editor/page/edit/ItemEdits.h"
#include "editor/reflow/Reflow.h"

namespace qox::PDF::Editor {

template <class Value>
struct Keyword {
  const char* name;
  Value value;
};

// A text that is none of the keywords changes nothing.
template <class Value, size_t count>
void ReadKeyword(StringRef text, const Keyword<Value> (&keywords)[count], Value& value) {
  for (const Keyword<Value>& keyword : keywords)
    if (text.EqualsIgnoreCase(keyword.name)) value = keyword.value;
}

template <class Value, size_t count>
void ReadKeyword(pugi::xml_node node, const Keyword<Value> (&keywords)[count], Value& value) {
  ReadKeyword(StringRef(node.child_value()), keywords, value);
}

constexpr Keyword<std::optional<Alignment>> kAlignmentNames[] = {
    {"Left", Alignment::left},   {"Center", Alignment::centre}, {"Centre", Alignment::centre},
    {"Right", Alignment::right}, {"Full", Alignment::full},     {"None", std::nullopt}};
constexpr Keyword<ReflowMode> kReflowModes[] = {
    {"Text", ReflowMode::text}, {"Line", ReflowMode::line}, {"Para", ReflowMode::paragraph}};

Fitting ReadFitting(pugi::xml_node node);  // an element "Fitting", or one that holds the same

// Of letters that take the place of others. What is missing is as it was.
struct NewLook {
  FontWish font{};
  double size = 0;
  std::optional<Paint> fill{}, stroke{};
};

NewLook ReadLook(pugi::xml_node node);  // "FontName", "FontFamily", "FontWeight", "FontSize" and the colours
// "WebFontURL": where fonts are that no document and no folder has. It counts for the whole process.
void UseWebFonts(pugi::xml_node command);
void ReadWeight(pugi::xml_node node, std::optional<bool>& is_bold, std::optional<bool>& is_italic);
// One value is gray, three are RGB, four CMYK, each up to 255. None: nothing is painted.
std::optional<Paint> ReadPaint(pugi::xml_node node);

}  // namespace qox::PDF::Editor
