/*
 * Looks up what a style says, through its chain of parents, and compares two styles by their
 * entries. The number and name getters share one lookup, so an inherited value counts like an own
 * one. The comparison doesn't inherit: it reads only what stands in the two dictionaries
 * themselves.
 */
#include "editor/styles/StyleEntries.h"

#include <algorithm>
#include <cmath>

#include "editor/EditError.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

constexpr int kMostParents = 100;  // damaged files have styles that are their own ancestors

constexpr struct {
  const char* name;
  char align;
} kAligns[] = {{"Start", 'L'},   {"Center", 'C'},     {"End", 'R'},
               {"Justify", 'F'}, {"JustifyAll", 'A'}, {"JustifyRight", 'f'}};

bool IsWhole(const Obj& number) { return number.GetNumber() == std::floor(number.GetNumber()); }

// Subsets of one font have names such as ABCDEF+Arial.
StringRef GetWholeName(const Obj& name) {
  // Six letters and the plus sign. ABCDEF+Arial gives Arial, but a bare ABCDEF+ stays whole, so
  // the result isn't empty for it.
  constexpr size_t kTag = 7;
  const StringRef text(name.GetName());
  return text.size() > kTag && text[kTag - 1] == '+' ? text.SubView(kTag) : text;
}

// What the first style says and the other one doesn't
bool Differs(const Obj& style, const Obj& other) {
  for (const SDF::DictEntry entry : style.Entries()) {
    // Styles that differ only in these still look the same, and a null entry says nothing.
    if (entry.key->IsName("Name") || entry.key->IsName("Font") || entry.value->IsNull()) continue;
    const Obj* const value = SDF::FindLive(&other, *entry.key);
    if (!value || value->GetType() != entry.value->GetType()) return true;
    if (entry.key->IsName("FontName") && value->IsName()) {
      if (!GetWholeName(*entry.value).EqualsIgnoreCase(GetWholeName(*value))) return true;
    } else if (value->IsNumber() && !(IsWhole(*value) && IsWhole(*entry.value))) {
      // 12 and 12.4 pass as equal and 12 and 13.4 don't. 12 and 13 are both whole, so they go to
      // the exact comparison below.
      if (std::fabs(value->GetNumber() - entry.value->GetNumber()) >= 1) return true;
    } else {
      SDF::EqualityOptions options;
      if (!entry.value->IsEqualValue(value, false, options)) return true;
    }
  }
  return false;
}

}  // namespace

Obj* FindStyleEntry(Obj* style, const std::string& key) {
  const bool is_of_list = key.find("List") != key.npos;
  // The nearest one wins: the style itself, then its list style, then the same for its parent.
  for (int i = 0; style && i < kMostParents; ++i, style = SDF::FindDict(style, "Parent")) {
    if (Obj* const own = SDF::FindLive(style, key)) return own;
    if (!is_of_list) continue;
    if (Obj* const of_list = SDF::FindLive(SDF::FindDict(style, "ListStyle"), key)) return of_list;
  }
  return nullptr;
}

double GetStyleNumber(Obj* style, const std::string& key) {
  const Obj* const value = FindStyleEntry(style, key);
  if (!value) return 0;
  if (!value->IsNumber()) FailEdit(EditCode::type_check, "Cannot convert to real");
  return value->GetNumber();
}

std::string GetStyleName(Obj* style, const std::string& key) {
  const Obj* const value = FindStyleEntry(style, key);
  return value && value->IsName() ? value->GetName() : "";
}

bool HasParentStyle(const Obj& style) { return SDF::FindLive(&style, "Parent"); }

char AlignFromName(StringRef name) {
  for (const auto& row : kAligns)
    if (name.EqualsIgnoreCase(row.name)) return row.align;
  return 0;
}

// Case counts here, unlike in AlignFromName: F is Justify and f is JustifyRight.
const char* AlignToName(char align) {
  const auto* const found = std::ranges::find(kAligns, align, [](const auto& row) { return row.align; });
  return found == std::end(kAligns) ? nullptr : found->name;
}

// Differs sees only entries of its first style, so an entry that b alone has is found by the
// second call.
bool LooksLike(const Obj& a, const Obj& b) { return !Differs(a, b) && !Differs(b, a); }

void SetListStyle(Obj& style, const Obj* list_style) {
  if (!list_style) return style.Erase("ListStyle");
  style.PutCopy("ListStyle", *list_style);
  // The alignment may be inherited. /Start is then written into this style, where the lookup finds
  // it first, and the parent stays unchanged.
  const char align = AlignFromName(GetStyleName(&style, "TextAlign"));
  if (align == 'R' || align == 'C') style.PutName("TextAlign", "Start");
}

}  // namespace qox::PDF::Editor
