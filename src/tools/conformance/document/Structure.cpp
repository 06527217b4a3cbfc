/*
 * Checks the logical structure and the language of a document, and mends both when the run
 * converts. CheckStructure reports on the catalog's marks first, then finds or creates the tree
 * root, and only then hands it to StructureCheck, which walks the elements before it looks at the
 * role map. The walk may add roles to that map, so both steps share it. CheckDocumentLanguage
 * stands apart and gives the catalog a language if it has none.
 */
#include "tools/conformance/document/Structure.h"

#include <algorithm>
#include <set>

#include "pdf/doc/Bookmark.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/run/TextMeaning.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

class StructureCheck {
public:
  // The role map may be absent here. CheckElement creates it with the first unknown type that it
  // maps.
  StructureCheck(ConformanceRun& run, Obj& root) : m_run(run), m_root(root), m_roles(SDF::FindDict(&root, "RoleMap")) {}

  // Trees of damaged files may lead back to where they came from.
  void CheckElements() {
    // A stack of its own instead of recursion, so deep nesting can't use up the call stack. Kids
    // go on last first and so come off in document order.
    std::vector<Struct::SElement> open;
    const Struct::STree tree(&m_root);
    for (uint32_t i = tree.GetNumKids(); i-- > 0;) open.push_back(tree.GetKid(i));
    std::set<const Obj*> seen;
    while (!open.empty()) {
      const Struct::SElement element = open.back();
      open.pop_back();
      // The direct object is the key, so an element reached by two paths is checked once and a
      // loop ends.
      if (!element.IsValid() || !seen.insert(element.GetSDFObj()->GetDirect()).second) continue;
      bool has_content = false;
      for (uint32_t i = element.GetNumKids(); i-- > 0;) {
        if (element.IsContentItem(i))
          has_content = true;
        else
          open.push_back(element.GetAsStructElem(i));
      }
      if (m_run.NeedsStructure() || m_run.IsPDFUA()) CheckElement(*element.GetSDFObj());
      // Only an element that itself holds content items gets here. One with nothing but child
      // elements keeps its ActualText unchecked.
      if (has_content && (m_run.IsPart4() || m_run.IsPDFUA())) CheckReplacement(element);
    }
  }

  void CheckRoles() {
    // Roles that CheckElement has added can't be reported here: LeadsToStandard accepts a standard
    // type at once, so none becomes a key.
    if (!m_run.IsPDFUA() || !m_roles) return;
    for (const SDF::DictEntry entry : m_roles->Entries())
      if (IsStandard(entry.key->GetName())) m_run.Report(Finding::standard_role_mapped);
  }

private:
  bool IsStandard(StringRef type) const {
    static constexpr const char* kTypes[] = {
        "Document",  "Part",    "Art",   "Sect",  "Div",       "BlockQuote", "Caption", "TOC", "TOCI",   "Index",
        "NonStruct", "Private", "P",     "H",     "H1",        "H2",         "H3",      "H4",  "H5",     "H6",
        "L",         "LI",      "Lbl",   "LBody", "Table",     "TR",         "TH",      "TD",  "Figure", "Formula",
        "Form",      "Span",    "Quote", "Note",  "Reference", "BibEntry",   "Code",    "Link"};
    static constexpr const char* kLaterTypes[] = {"THead", "TBody", "TFoot", "Annot", "Ruby", "Warichu",
                                                  "RB",    "RT",    "RP",    "WT",    "WP"};
    return std::ranges::find(kTypes, type) != std::end(kTypes) ||
           (!m_run.IsPart1() && std::ranges::find(kLaterTypes, type) != std::end(kLaterTypes));
  }

  void CheckElement(Obj& element) {
    CheckLanguage(m_run, element);
    if (m_run.IsPDFA() && !SDF::HasName(&element, N::Type, N::StructElem) &&
        m_run.Report(Finding::element_without_type, &element))
      element.PutName(N::Type, N::StructElem);
    Obj* const type = SDF::FindLive(&element, N::S);
    // Must come before the lookup of a name below, or a type written as a string would count as
    // absent.
    if (type && type->IsString() && m_run.Converts()) element.PutName(N::S, type->GetUTF8String());
    const Obj* const name = SDF::FindName(&element, N::S);
    if (!name) {
      if (m_run.Report(Finding::unknown_structure_type)) element.PutName(N::S, "Private");
      return;
    }
    // Each type name is judged once, however many elements bear it.
    if (!m_checked_types.insert(name->GetName()).second || LeadsToStandard(name->GetName())) return;
    if (!m_run.Report(Finding::unknown_structure_type)) return;
    const std::string unknown = name->GetName();
    if (!m_roles) m_roles = m_root.PutDict("RoleMap");
    // Both targets are standard in each part, so one step is enough. In part 1 "TBody" isn't
    // standard and becomes NonStruct, while "Box" becomes Private.
    m_roles->PutName(unknown, m_run.IsPart1() && unknown.starts_with('T') ? "NonStruct" : "Private");
  }

  // One step in PDF/A, any number in PDF/UA
  bool LeadsToStandard(std::string type) {
    std::set<std::string> seen;
    while (!IsStandard(type)) {
      const Obj* const next = SDF::FindName(m_roles, type);
      // With Foo to Bar to P, PDF/A stops in the second round, as `seen` already holds Foo. PDF/UA
      // goes on to P. A loop from A to B to A is found in the third round, when A can't be
      // inserted again.
      if (!next || (m_run.IsPDFA() && !seen.empty())) return false;
      if (!seen.insert(type).second) {
        m_run.Report(Finding::circular_roles);
        return false;
      }
      type = next->GetName();
    }
    return true;
  }

  void CheckReplacement(const Struct::SElement& element) {
    if (!element.HasActualText()) return;
    const UString text = element.GetActualText();
    // One private character is enough to drop the whole replacement text.
    if (std::ranges::any_of(text.View().View(), IsPrivate) && m_run.Report(Finding::private_actual_text))
      element.GetSDFObj()->Erase(N::ActualText);
  }

  ConformanceRun& m_run;
  Obj& m_root;
  Obj* m_roles;
  std::set<std::string> m_checked_types;
};

void CheckMarks(ConformanceRun& run, Obj& catalog) {
  if (run.NeedsStructure() && !run.doc.IsTagged()) run.Report(Finding::not_tagged);
  Obj* const info = SDF::FindDict(&catalog, N::MarkInfo);
  const Obj* const suspects = SDF::FindLive(info, "Suspects");
  if (!run.IsPDFUA() || !suspects) return;
  if (suspects->IsBool() && suspects->GetBool()) run.Report(Finding::suspects, info);
  // Also replaces a value that isn't a boolean, which the line above doesn't report.
  if (run.Converts()) info->PutBool("Suspects", false);
}

}  // namespace

void CheckStructure(ConformanceRun& run) {
  Obj& catalog = *run.doc.GetRoot();
  const bool needs_structure = run.NeedsStructure() || run.IsPDFUA();
  CheckMarks(run, catalog);
  Obj* root = SDF::FindDict(&catalog, N::StructTreeRoot);
  if (needs_structure) {
    CheckLanguage(run, catalog);
    if (!root) run.Report(Finding::no_structure);
    if (run.Converts()) {
      SDF::GetOrCreateDict(catalog, N::MarkInfo).PutBool("Marked", true);
      // From here on the root can't be the null that was reported above. StructureCheck keeps a
      // reference to it, so this has to come first.
      root = Struct::STree::CreateFromPDFDoc(run.doc, true).GetSDFObj();
      root->PutName(N::Type, N::StructTreeRoot);
    }
  }
  if (!root || !(needs_structure || run.IsPart4())) return;
  StructureCheck check(run, *root);
  check.CheckElements();
  check.CheckRoles();
}

void CheckDocumentLanguage(ConformanceRun& run, const std::string& title_language) {
  Obj& catalog = *run.doc.GetRoot();
  if (!SDF::FindText(&catalog, N::Lang).Empty()) return;
  if (title_language.empty()) run.Report(Finding::no_metadata_language);
  if (run.Converts()) {
    const std::string& wish = run.settings.language;
    // The setting wins over the title's language: with no setting and a title in "de", the
    // document gets "de".
    catalog.PutString(N::Lang, !wish.empty() ? wish : !title_language.empty() ? title_language : "en");
  }
  // Reached only if the catalog came without a language, even when one was just written.
  if (Bookmark(run.doc.GetFirstBookmark()).IsValid()) run.Report(Finding::no_outline_language);
}

}  // namespace qox::PDF::PDFA
