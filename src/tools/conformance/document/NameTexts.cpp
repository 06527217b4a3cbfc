/*
 * Rewrites names of fonts and inks that aren't valid UTF-8, in one object and the containers
 * directly inside it. References aren't followed, so indirect objects need a call of their own,
 * and cycles can't arise.
 */
#include "tools/conformance/document/NameTexts.h"

#include <vector>

#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

void Mend(Obj* name) {
  if (!name || name->IsIndirect() || !name->IsName() || Uni::IsStrictUTF8(name->GetName())) return;
  std::u16string text;
  // Each Latin-1 byte equals its Unicode number: 0xFC becomes U+00FC, written as C3 BC.
  for (const unsigned char byte : std::string(name->GetName())) text += static_cast<char16_t>(byte);
  name->SetName(Uni::FromUTF16Native(text));
}

}  // namespace

// Names that something else is called by, such as resources and states, must stay.
void WriteNamesAsUTF8(Obj& object) {
  std::vector<Obj*> open = {&object};
  while (!open.empty()) {
    Obj& next = *open.back();
    open.pop_back();
    if (next.IsArray()) {
      // The ink's name is the second element, right after /Separation.
      const bool is_ink = next.Size() > 1 && next.GetAt(0)->IsName(N::Separation);
      if (is_ink) Mend(next.GetAt(1));
      for (size_t i = 0; i < next.Size(); ++i)
        if (Obj* const element = next.GetAt(i); !element->IsIndirect() && element->IsContainer())
          open.push_back(element);
    } else if (next.IsDict() || next.IsStream()) {
      for (const N key : {N::BaseFont, N::FontName, N::FontFamily}) Mend(next.FindObj(key));
      for (const SDF::DictEntry entry : next.Entries())
        if (!entry.value->IsIndirect() && entry.value->IsContainer()) open.push_back(entry.value);
    }
  }
}

}  // namespace qox::PDF::PDFA
