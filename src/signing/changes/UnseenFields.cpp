#include "signing/changes/UnseenFields.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/Annot.h"
#include "pdf/field/Field.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/CharClass.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Nodes that only gather fields may have no type.
bool IsForSignatures(const Obj* node) {
  if (!node->IsDict()) return false;
  const Obj* const type = Field(const_cast<Obj*>(node)).FindAttribute(N::FT);
  return type ? type->IsName("Sig") : SDF::FindArray(node, N::Kids) != nullptr;
}

// Of all states, also those under the mouse.
std::vector<Obj*> ListAppearances(const Obj& widget) {
  std::vector<Obj*> appearances;
  const Obj* const kinds = SDF::FindDict(&widget, N::AP);
  if (!kinds) return appearances;
  for (const SDF::DictEntry kind : kinds->Entries()) {
    if (kind.value->IsStream()) appearances.push_back(kind.value);
    if (!kind.value->IsDict()) continue;
    for (const SDF::DictEntry state : kind.value->Entries())
      if (state.value->IsStream()) appearances.push_back(state.value);
  }
  return appearances;
}

// Whether the appearance has nothing but comments and saved states. Programs read what is damaged in different ways, so
// anything else may paint.
bool IsBlank(const Obj& appearance) {
  bool is_comment = false;
  for (const unsigned char byte : Filters::ReadAll(*appearance.GetDecodedStream())) {
    if (byte == '%') is_comment = true;
    if (byte == '\r' || byte == '\n') is_comment = false;
    if (!is_comment && !SDF::kWhiteSpace(byte) && byte != 'q' && byte != 'Q') return false;
  }
  return true;
}

// Viewers scale an appearance to the place of its widget. Where it has no size itself, some leave it as large as it is.
bool HasSize(const Obj& appearance) {
  const SDF::RectArray box(SDF::FindArray(&appearance, N::BBox));
  return std::abs(box.x2 - box.x1) >= 1 && std::abs(box.y2 - box.y1) >= 1 && !appearance.FindObj(N::Matrix);
}

// Some viewers pass over flags that are no integer, such as "2.0".
bool IsHidden(const Obj& widget) {
  const Obj* const flags = SDF::FindNumber(&widget, "F");
  return flags && !flags->GetDirect()->HasOriginalText() && Annot(const_cast<Obj*>(&widget)).GetFlag(Annot::e_hidden);
}

bool IsUnseen(const Obj& node) {
  if (!SDF::FindLive(&node, N::Subtype)) return !SDF::FindLive(&node, N::AP);
  const Annot annot(const_cast<Obj*>(&node));
  // Some viewers draw a frame where there is no appearance, and scripts could bring up what is hidden.
  if (!annot.Is(Annot::e_widget) || node.FindObj("MK") || node.FindObj("A") || node.FindObj("AA")) return false;
  const Rect place = annot.GetRect();
  const bool has_area = place.x1 != place.x2 || place.y1 != place.y2;
  return IsHidden(node) || std::ranges::all_of(ListAppearances(node), [&](Obj* appearance) {
           return (!has_area && HasSize(*appearance)) || IsBlank(*appearance);
         });
}

}  // namespace

std::vector<const Obj*> ListNodes(const Obj& top) {
  std::vector<const Obj*> nodes = {&top};
  std::unordered_set<const Obj*> seen = {&top};
  for (size_t i = 0; i < nodes.size(); ++i) {
    const Obj* const kids = SDF::FindArray(nodes[i], N::Kids);
    for (size_t k = 0; kids && k < kids->Size(); ++k)
      if (seen.insert(kids->GetAt(k)->GetDirect()).second) nodes.push_back(kids->GetAt(k));
  }
  return nodes;
}

bool HoldsSignaturesOnly(const Obj& top) { return std::ranges::all_of(ListNodes(top), IsForSignatures); }

bool IsUnseenSignatureField(const Obj& top) {
  return HoldsSignaturesOnly(top) &&
         std::ranges::all_of(ListNodes(top), [](const Obj* node) { return IsUnseen(*node); });
}

}  // namespace qox::PDF
