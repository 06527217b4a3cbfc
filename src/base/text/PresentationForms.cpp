/*
 * Turns presentation forms into plain letters and letters back into ligatures. Latin ligatures are
 * answered from a small constant table; the others come from Forms, which is filled from ICU once,
 * when first needed, and only read after that. SlotOf places a unit in that table both when it is
 * filled and when it is read. A unit without a decomposition is returned as a view of the caller's
 * own variable, which has to outlive the view.
 */
#include "base/text/PresentationForms.h"

#include <unicode/unorm2.h>

#include <algorithm>
#include <array>
#include <string>
#include <unordered_map>

#include "base/core/Exception.h"

namespace qox::Uni {
namespace {

constexpr char16_t kFirst = 0xFB00, kLast = 0xFEFC;  // the block that holds nearly all of them
constexpr char16_t kOthers[] = {0x0132, 0x0133, 0x0587, 0xA7F9};
constexpr char16_t kModifierOE = 0xA7F9, kRialSign = 0xFDFC;
constexpr size_t kNoSlot = SIZE_MAX;

// The block comes first, then kOthers: 0xFB00 has slot 0, 0xFEFC has 0x3FC, 0x0132 has 0x3FD and
// 0xA7F9 has 0x400, the last one.
constexpr size_t SlotOf(char16_t unit) {
  if (unit >= kFirst && unit <= kLast) return unit - kFirst;
  for (size_t i = 0; i < std::size(kOthers); ++i)
    if (kOthers[i] == unit) return kLast - kFirst + 1 + i;
  return kNoSlot;
}

// Not: Hebrew letters with points, and characters that differ only in how they are set.
bool IsCovered(char16_t unit) {
  return unit < 0xFB1D || unit == 0xFB1F || (unit >= 0xFB4F && unit < 0xFE10) || unit >= 0xFE70;
}

// The number of letters decides, with three exceptions: vowel signs decompose into a carrier and
// the sign, the rial sign into a whole word, and U+A7F9 into a single letter although it counts as
// a ligature.
DecompositionGroup GroupOf(char16_t unit, size_t num_letters) {
  if (unit == kModifierOE) return e_ligatures;
  const bool is_vowel_sign = unit >= 0xFE70 && unit < 0xFE80;
  return num_letters == 1 || unit == kRialSign || is_vowel_sign ? e_single_forms : e_ligatures;
}

// Made from ICU's data on first use. Unicode never changes decompositions.
class Forms {
public:
  Forms() {
    UErrorCode error = U_ZERO_ERROR;
    const UNormalizer2* data = unorm2_getNFKCInstance(&error);
    QOX_REQUIRE(U_SUCCESS(error), "The Unicode data of ICU are missing");
    for (const char16_t unit : kOthers) Add(data, unit);
    // Codes rise here and Add keeps the first ligature for the same letters, so the lowest code
    // wins.
    for (char16_t unit = kFirst; unit <= kLast; ++unit)
      if (IsCovered(unit)) Add(data, unit);
  }

  // The unit must have a slot, which GetDecomposition checks beforehand. A slot that was never
  // filled has group 0 and so gives the unit itself.
  UStringRef Find(const char16_t& unit, unsigned groups) const {
    const Form& form = m_forms[SlotOf(unit)];
    return form.group & groups ? UStringRef(form.letters) : UStringRef(&unit, 1);
  }
  char16_t Compose(UStringRef letters) const {
    const auto found = m_ligatures.find(letters.View());
    return found == m_ligatures.end() ? 0 : found->second;
  }

private:
  struct Form {
    std::u16string letters;
    unsigned group = 0;
  };

  void Add(const UNormalizer2* data, char16_t unit) {
    // The longest decomposition, that of U+FDFA, has 18 units.
    char16_t letters[18];
    UErrorCode error = U_ZERO_ERROR;
    // The raw mapping is a single step, so U+FEF5 gives U+0644 U+0622, with the second letter
    // still in one piece.
    const int32_t length = unorm2_getRawDecomposition(data, unit, letters, std::size(letters), &error);
    if (length <= 0 || U_FAILURE(error)) return;
    Form& form = m_forms[SlotOf(unit)];
    form = {{letters, static_cast<size_t>(length)}, GroupOf(unit, length)};
    if (form.group == e_ligatures && length > 1) m_ligatures.try_emplace(form.letters, unit);  // the first one stays
  }

  std::array<Form, kLast - kFirst + 1 + std::size(kOthers)> m_forms;
  // The keys are views of the strings in m_forms, so a copied Forms would have keys that point
  // into the old one.
  std::unordered_map<std::u16string_view, char16_t> m_ligatures;
};

const Forms& GetForms() {
  static const Forms forms;
  return forms;
}

// Latin text needs no ICU, which takes time to load.
struct LatinLigature {
  std::u16string_view letters;
  char16_t unit;
};
constexpr LatinLigature kLatin[] = {{u"ff", 0xFB00},  {u"fi", 0xFB01},  {u"fl", 0xFB02},
                                    {u"ffi", 0xFB03}, {u"ffl", 0xFB04}, {u"\u017Ft", 0xFB05},
                                    {u"st", 0xFB06},  {u"IJ", 0x0132},  {u"ij", 0x0133}};

}  // namespace

UStringRef GetDecomposition(const char16_t& unit, unsigned groups) {
  if (SlotOf(unit) == kNoSlot) return {&unit, 1};
  const LatinLigature* const latin = std::ranges::find(kLatin, unit, &LatinLigature::unit);
  if (latin == std::end(kLatin)) return GetForms().Find(unit, groups);
  return groups & e_ligatures ? UStringRef(latin->letters.data(), latin->letters.size()) : UStringRef(&unit, 1);
}

UString DecomposeString(UStringRef text) {
  std::u16string plain;
  for (const char16_t& unit : text) plain += GetDecomposition(unit, e_ligatures | e_single_forms).View();
  return UString(UStringRef(plain));
}

char16_t ComposeLigature(UStringRef letters) {
  constexpr char16_t kFirstOther = 0x0530;  // Armenian
  // Letters below Armenian can only form a ligature of kLatin, so "ab" gives 0 without loading
  // ICU.
  if (!std::ranges::all_of(letters.View(), [](char16_t unit) { return unit < kFirstOther; }))
    return GetForms().Compose(letters);
  const LatinLigature* const latin = std::ranges::find(kLatin, letters.View(), &LatinLigature::letters);
  return latin == std::end(kLatin) ? 0 : latin->unit;
}

}  // namespace qox::Uni
