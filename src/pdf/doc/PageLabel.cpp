#include "pdf/doc/PageLabel.h"

#include <string>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr const char* kStyles[] = {"D", "R", "r", "A", "a"};

// A file may ask for any number. Written out, large ones would fill the memory.
constexpr int64_t kMostSpelledOut = 100000;

std::string ToRoman(int64_t number) {
  struct Numeral {
    int value;
    const char* text;
  };
  constexpr Numeral kNumerals[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
                                   {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
  std::string text;
  for (const Numeral& numeral : kNumerals)
    for (; number >= numeral.value; number -= numeral.value) text += numeral.text;
  return text;
}

// A to Z, AA to ZZ, AAA and so on.
std::string ToLetters(int64_t number) {
  if (number == 0) return {};
  return std::string((number - 1) / 26 + 1, static_cast<char>('A' + (number - 1) % 26));
}

std::string Spell(int64_t number, uint32_t style) {
  if (style == PageLabel::e_none) return {};
  if (style == PageLabel::e_decimal || number < 0 || number > kMostSpelledOut) return std::to_string(number);
  const bool is_roman = style == PageLabel::e_roman_uppercase || style == PageLabel::e_roman_lowercase;
  std::string text = is_roman ? ToRoman(number) : ToLetters(number);
  if (style == PageLabel::e_roman_lowercase || style == PageLabel::e_alphabetic_lowercase)
    for (char& letter : text) letter = static_cast<char>(letter + ('a' - 'A'));
  return text;
}

}  // namespace

PageLabel::PageLabel(SDF::Document& doc, uint32_t style, const UString& prefix, int32_t start)
    : PageLabel(doc.CreateIndirectDict()) {
  SetStyle(style);
  SetPrefix(prefix);
  SetStart(start);
}

bool PageLabel::IsValid() const { return mp_obj && !mp_obj->IsFree() && mp_obj->IsDict(); }

uint32_t PageLabel::GetStyle() const {
  const Obj* name = mp_obj ? mp_obj->FindObj(N::S) : nullptr;
  if (name && name->IsName())
    for (uint32_t style = e_decimal; style < e_none; ++style)
      if (name->IsName(kStyles[style])) return style;
  return e_none;
}

void PageLabel::SetStyle(uint32_t style) {
  if (!mp_obj) return;
  if (style < e_none)
    mp_obj->PutName(N::S, kStyles[style]);
  else
    mp_obj->Erase(N::S);
}

UString PageLabel::GetPrefix() const { return SDF::FindText(mp_obj, N::P); }

void PageLabel::SetPrefix(const UString& prefix) {
  if (!mp_obj) return;
  if (prefix.Empty())
    mp_obj->Erase(N::P);
  else
    mp_obj->PutText(N::P, prefix);
}

int32_t PageLabel::GetStart() const {
  const Obj* start = mp_obj ? mp_obj->FindObj(N::St) : nullptr;
  return start && start->IsNumber() ? static_cast<int32_t>(start->GetNumber()) : 1;
}

void PageLabel::SetStart(int32_t start) {
  if (!mp_obj) return;
  if (start > 1)
    mp_obj->PutNumber(N::St, start);
  else
    mp_obj->Erase(N::St);
}

UString PageLabel::GetLabelTitle(int32_t page_number) const {
  if (!IsValid() || m_first_page < 1) return {};
  const int64_t number = int64_t{GetStart()} + page_number - m_first_page;
  return GetPrefix() + UString(Spell(number, GetStyle()));
}

bool operator==(const PageLabel& a, const PageLabel& b) {
  return a.mp_obj == b.mp_obj ||
         (a.GetStyle() == b.GetStyle() && a.GetStart() == b.GetStart() && a.GetPrefix() == b.GetPrefix());
}

}  // namespace qox::PDF
