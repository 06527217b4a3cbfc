// What a form must say when its document is signed.
#include <set>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/save/SignatureManager.h"

namespace qox::SDF {
namespace {

// Readies a form for signing: `UpdateAcroFormForSigs` sets the signature flags and hands a lock
// dictionary, if there is one, to `LockFields`. That turns the dictionary's action into a mode and
// a set of names, and one `FieldLocker` then walks the field tree from each root. The walks share
// one set of visited nodes, and the read-only bit goes to the last fields only, not to those above
// them.
enum class Locked { kAll, kNamed, kOthers };

class FieldLocker {
public:
  FieldLocker(Locked locked, std::set<std::string> names) : m_locked(locked), m_names(std::move(names)) {}

  // A field is a node with fields below it, or one of the last ones with its widgets. `flags` are inherited.
  void Visit(Obj& node, const std::string& parent, uint32_t flags, int depth = 0) {
    QOX_REQUIRE(depth < 1000, "The form has too many levels to be locked");
    // A node counts once, by its direct object, so a cycle or a field listed twice ends here; the
    // first path to it decides its name and inherited flags.
    if (node.IsFree() || !node.IsDict() || !m_seen.insert(node.GetDirect()).second) return;
    std::string name = parent;
    if (const Obj* own = node.FindObj(N::T); own && own->IsString())
      name += (name.empty() ? "" : ".") + own->GetAsPDFText().ConvertToUtf8();
    if (const Obj* own = node.FindObj("Ff"); own && own->IsNumber()) flags = static_cast<uint32_t>(own->GetNumber());
    Obj* kids = node.FindObj(N::Kids);
    const size_t count = kids && kids->IsArray() ? kids->Size() : 0;
    bool has_fields = false;
    for (size_t i = 0; i < count; ++i) {
      Obj& kid = *kids->GetAt(i);
      // Kids without a name of their own are widgets of this field and don't make it a parent.
      if (kid.IsFree() || !kid.IsDict() || !kid.FindObj(N::T)) continue;
      has_fields = true;
      Visit(kid, name, flags, depth + 1);
    }
    if (has_fields || (flags & kReadOnly)) return;
    // With the names {a.b}, kNamed locks a.b (true == true) and passes a.c, while kOthers locks
    // a.c (false == false) and passes a.b. Inherited bits are written too, as a field's own entry
    // replaces them: 2 from the parent becomes 3.
    if (m_locked == Locked::kAll || m_names.contains(name) == (m_locked == Locked::kNamed))
      node.PutNumber("Ff", flags | kReadOnly);
  }

private:
  static constexpr uint32_t kReadOnly = 1;

  Locked m_locked;
  std::set<std::string> m_names;
  std::set<const Obj*> m_seen;
};

void LockFields(const Obj& form, const Obj& lock) {
  const Obj* action = lock.FindObj("Action");
  Obj* fields = form.FindObj("Fields");
  if (!action || !action->IsName() || !fields || !fields->IsArray()) return;
  const StringRef kind = action->GetName();
  if (kind != "All" && kind != "Include" && kind != "Exclude") return;
  std::set<std::string> names;
  if (kind != "All") {
    const Obj* given = lock.FindObj("Fields");
    if (!given || !given->IsArray()) return;
    for (size_t i = 0; i < given->Size(); ++i) names.insert(given->GetAt(i)->GetAsPDFText().ConvertToUtf8());
  }
  FieldLocker locker(kind == "All"       ? Locked::kAll
                     : kind == "Include" ? Locked::kNamed
                                         : Locked::kOthers,
                     std::move(names));
  for (size_t i = 0; i < fields->Size(); ++i) locker.Visit(*fields->GetAt(i), "", 0);
}

}  // namespace

void UpdateAcroFormForSigs(Document& doc, const Obj* lock) {
  constexpr int kSignedAndAppendOnly = 3;
  Obj* form = doc.GetRoot()->FindObj("AcroForm");
  QOX_REQUIRE_AS("acro_form", form && form->IsDict(), "Bad state. No AcroForm dictionary, but signatures pending.");
  const Obj* flags = form->FindObj("SigFlags");
  if (!flags || !flags->IsNumber() || flags->GetNumber() != kSignedAndAppendOnly)
    form->PutNumber("SigFlags", kSignedAndAppendOnly);
  if (lock && !lock->IsFree() && lock->IsDict()) LockFields(*form, *lock);
}

}  // namespace qox::SDF
