// The changes of format in old Word files: a list of modifiers, each a code and its operand.
//
//   code      16 bits: 9 bits number, 10 to 12 what it changes (1 paragraph, 2 text, 3 picture, 4 section, 5 table), 13
//             to 15 the size of the operand. Files before Word 97
//             have codes of 8 bits; these are translated on the way
//   operand   1, 2, 3 or 4 bytes, or as many as its first byte says
//
//   Modifier modifier;
//   for (Modifiers list(run.own, form); list.Next(modifier);)
//     if (modifier.code == 0x0835) is_bold = modifier.Get<uint8_t>();
#pragma once

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

enum class ModifierForm : uint8_t {
  word_97,
  older,
  older_far_east,  // gives a few codes another meaning
};

struct Modifier {
  uint16_t code = 0;
  Bytes operand{};  // without its size

  template <class Number>
  Number Get(size_t offset = 0) const noexcept {
    return ByteFields(operand).Get<Number>(offset);
  }
  bool IsOfTable() const noexcept { return (code >> 10 & 7) == 5; }
};

class Modifiers {
public:
  Modifiers(Bytes list, ModifierForm form) noexcept : m_reader(list), m_form(form) {}
  bool Next(Modifier& modifier) noexcept;  // false at the end, also where the last one is cut

private:
  ByteReader m_reader;
  ModifierForm m_form;
};

// Today's code of one that has 8 bits; 0: there is none, and it has no operand.
uint16_t TranslateOldCode(uint8_t code, ModifierForm form) noexcept;

}  // namespace qox::Legacy
