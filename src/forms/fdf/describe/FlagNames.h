// The names that the description of a form has for the flags of fields and widgets.
#pragma once

#include <string_view>

#include "sdf/objects/Objects.h"

namespace qox::FDF {

// The values are single bits so that one entry can hold for more than one kind: e_any_field is 1 |
// 2 | 4 = 7, and DoNotSpellCheck has 2 | 4 = 6.
enum FieldKind : uint8_t { e_any_field = 7, e_button_field = 1, e_text_field = 2, e_choice_field = 4 };

struct FieldFlagName {
  uint32_t bit;
  const char* name;
  FieldKind kind;  // a bit may mean different things
};
// Bit 25 stands here twice, as RadiosInUnison for buttons and as RichText for text, so the number
// needs the kind to find its name. The way back needs none, as both names give the same bit.
inline constexpr FieldFlagName kFieldFlagNames[] = {
    {1u << 0, "ReadOnly", e_any_field},
    {1u << 1, "Required", e_any_field},
    {1u << 2, "NoExport", e_any_field},
    {1u << 12, "Multiline", e_text_field},
    {1u << 13, "Password", e_text_field},
    {1u << 14, "NoToggleToOff", e_button_field},
    {1u << 15, "Radio", e_button_field},
    {1u << 16, "PushButton", e_button_field},
    {1u << 17, "Combo", e_choice_field},
    {1u << 18, "Edit", e_choice_field},
    {1u << 19, "Sort", e_choice_field},
    {1u << 20, "FileSelect", e_text_field},
    {1u << 21, "MultiSelect", e_choice_field},
    {1u << 22, "DoNotSpellCheck", FieldKind(e_text_field | e_choice_field)},
    {1u << 23, "DoNotScroll", e_text_field},
    {1u << 24, "Comb", e_text_field},
    {1u << 25, "RadiosInUnison", e_button_field},
    {1u << 25, "RichText", e_text_field},
    {1u << 26, "CommitOnSelChange", e_choice_field},
};

struct WidgetFlagName {
  uint32_t bit;
  const char* name;
  // True when the name tells that the bit is not set: flags of 0 have "NoPrint", flags of 4 don't.
  bool when_clear = false;
};
inline constexpr WidgetFlagName kWidgetFlagNames[] = {
    {1u << 0, "Invisible"}, {1u << 1, "Hidden"},       {1u << 2, "NoPrint", true},
    {1u << 3, "NoZoom"},    {1u << 4, "NoRotate"},     {1u << 5, "NoView"},
    {1u << 7, "Locked"},    {1u << 8, "ToggleNoView"}, {1u << 9, "LockedContents"}};

// The loop condition tests for null and for an array first, so anything else has no flags.
inline bool HasNamedFlag(const SDF::Obj* names, const char* name) {  // in an array of names, or null
  for (size_t i = 0; names && names->IsArray() && i < names->Size(); ++i)
    if (names->GetAt(i)->IsName(name)) return true;
  return false;
}

}  // namespace qox::FDF
