/*
 * Reads the named styles of the catalog into lists by kind, finds or adds styles there, and writes
 * back those in use. Styles made by Derive don't enter the lists: they reach Save through the
 * caller's set, where they keep their parents in use. Frames go another way, as only their highest
 * number is remembered. The lists are read once, on construction, so later changes to the
 * catalog's lists aren't seen and Save replaces them.
 */
#include "editor/styles/StyleStore.h"

#include <algorithm>
#include <cmath>

#include "editor/formats/EditorData.h"
#include "editor/styles/StyleEntries.h"
#include "pdf/doc/Date.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

constexpr char kNamedStyles[] = "NamedStyles", kLastFrame[] = "MaxGID", kPara[] = "Para", kFrame[] = "Galley";

uint32_t GetId(const Obj& style) {
  const Obj* const id = SDF::FindNumber(&style, "ID");
  // The range is checked before the cast, which is undefined for a double that doesn't fit. 0
  // means that there is no usable number.
  return id && id->GetNumber() > 0 && id->GetNumber() < UINT32_MAX ? static_cast<uint32_t>(id->GetNumber()) : 0;
}

// The styles that others inherit from are in use, too.
void AddParents(const Obj* style, std::set<const Obj*>& used) {
  while (style && used.insert(style->GetDirect()).second) style = SDF::FindDict(style, "Parent");
}

}  // namespace

StyleStore::StyleStore(SDF::Document& doc) : m_doc(doc) {
  const Obj* const ulvex = SDF::FindDict(doc.GetRoot(), kEditorData);
  const Obj* const kinds = SDF::FindDict(ulvex, kNamedStyles);
  if (const Obj* const last = SDF::FindNumber(ulvex, kLastFrame)) {
    constexpr double kMost = 1e9;
    // Clamped before the cast for the same reason: -5 becomes 0 and 5e12 becomes 1e9.
    NoteFrameId(static_cast<uint32_t>(std::clamp(last->GetNumber(), 0., kMost)));
  }
  if (!kinds) return;
  for (const SDF::DictEntry kind : kinds->Entries()) {
    if (!kind.value->IsArray()) continue;
    const bool are_frames = kind.key->IsName(kFrame);  // their pages have them; only their numbers count here
    for (size_t i = 0; i < kind.value->Size(); ++i) {
      Obj* const style = kind.value->GetAt(i);
      if (!style->IsDict()) continue;
      if (are_frames)
        NoteFrameId(GetId(*style));
      else
        m_styles[kind.key->GetName()].push_back(style);
    }
  }
}

Obj* StyleStore::Find(const std::string& kind, const std::string& key, const Obj& value) const {
  const auto styles = m_styles.find(kind);
  if (styles == m_styles.end()) return nullptr;
  // Add appends, so the first match from the back is the newest.
  for (auto style = styles->second.rbegin(); style != styles->second.rend(); ++style) {
    const Obj* const own = SDF::FindLive(*style, key);
    SDF::EqualityOptions options;
    if (own && own->GetType() == value.GetType() && own->IsEqualValue(&value, false, options)) return *style;
  }
  return nullptr;
}

uint32_t StyleStore::GetNextId(const std::string& kind) const {
  const auto styles = m_styles.find(kind);
  if (styles == m_styles.end()) return 1;
  uint32_t last = 0;
  for (const Obj* const style : styles->second) last = std::max(last, GetId(*style));
  // IDs 3 and 7 give 8. Two styles without any ID give 3, by their count.
  return last > 0 ? last + 1 : static_cast<uint32_t>(styles->second.size()) + 1;
}

Obj& StyleStore::Add(const std::string& kind) {
  std::vector<Obj*>& styles = m_styles[kind];
  const SDF::ObjHolder name(new SDF::Name(""));
  uint32_t number = GetNextId(kind);
  // Names don't depend on IDs, so the first number may be taken. With a single style that is
  // called Para2 and has no ID, counting starts at 2 and the new one becomes Para3.
  do {
    name->SetName(kind + std::to_string(number++));
  } while (Find(kind, "Name", *name));
  Obj& style = *m_doc.CreateIndirectDict();
  style.PutName("Name", name->GetName());
  style.PutName("Type", kind);
  styles.push_back(&style);
  return style;
}

Obj* StyleStore::FindParagraphStyle(const std::string& font_name, double size) const {
  constexpr double kTolerance = 0.0005;
  const auto styles = m_styles.find(kPara);
  if (styles == m_styles.end()) return nullptr;
  const auto found = std::find_if(styles->second.rbegin(), styles->second.rend(), [&](Obj* style) {
    // A style with a parent may inherit more than font and size, so only those without one
    // qualify. The font is compared first, so sizes are read only from styles that have it.
    return !HasParentStyle(*style) && SDF::HasName(style, "FontName", font_name) &&
           std::fabs(GetStyleNumber(style, "FontSize") - size) < kTolerance;
  });
  return found == styles->second.rend() ? nullptr : *found;
}

Obj& StyleStore::GetParagraphStyle(const std::string& font_name, double size) {
  if (Obj* const known = FindParagraphStyle(font_name, size)) return *known;
  Obj& style = Add(kPara);
  style.PutName("FontName", font_name);
  style.PutNumber("FontSize", size);
  style.PutNumber("FontSizeRatio", size);
  style.PutName("LeadingMode", "Auto");
  style.PutNumber("Leading", 1.2);
  return style;
}

// The chain doesn't grow with each change. Deriving from a style without a parent gives a
// dictionary that holds only /Parent; deriving from that one copies its entries, so both have the
// same parent. The caller must pass the result to Save, or the parent may be dropped from the
// list.
Obj& StyleStore::Derive(Obj& style) {
  Obj& derived = *m_doc.CreateIndirectDict();
  if (HasParentStyle(style))
    for (const SDF::DictEntry entry : style.Entries()) derived.PutCopy(*entry.key, *entry.value);
  else
    derived.PutCopy("Parent", style);
  return derived;
}

void StyleStore::SaveFrameId() {
  if (m_last_frame > 0) SDF::GetOrCreateDict(*m_doc.GetRoot(), kEditorData).PutNumber(kLastFrame, m_last_frame);
}

void StyleStore::Save(const std::set<const Obj*>& used) {
  std::set<const Obj*> kept;
  // AddParents stops at a style that is already in the set, which also ends circles of parents.
  for (const Obj* const style : used) AddParents(style, kept);
  const SDF::ObjHolder kinds(new SDF::Dict);
  for (const auto& [kind, styles] : m_styles) {
    Obj* list = nullptr;
    const Obj* last = nullptr;
    for (const Obj* const style : styles) {
      // The set holds direct objects, so the listed style is resolved before the search. Looks are
      // compared only with the last style written: of A, A, B, A the second is left out, but the
      // fourth stays.
      if (!kept.contains(style->GetDirect()) || (last && LooksLike(*last, *style))) continue;
      // Made for the first style that stays, so a kind without any leaves no empty array and the
      // size below tells whether there is anything to write.
      if (!list) list = kinds->PutArray(kind);
      list->PushBackCopy(*style);
      last = style;
    }
  }
  Obj* const root = m_doc.GetRoot();
  // Editor data that is already there is still updated, even when no style is left.
  if (kinds->Size() == 0 && m_last_frame == 0 && !SDF::FindDict(root, kEditorData)) return;
  Obj& ulvex = SDF::GetOrCreateDict(*root, kEditorData);
  ulvex.PutCopy(kNamedStyles, *kinds);
  ulvex.PutNumber(kLastFrame, m_last_frame);
  Date now;
  now.SetCurrentTime();
  ulvex.PutString("ModDate", now.ToString());
}

}  // namespace qox::PDF::Editor
