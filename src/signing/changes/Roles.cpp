/*
 * Tells what an object is used as, from the role of its container and the key or index it lies
 * under, and how a difference under a key is to be treated. A comparison that starts at the
 * trailer can so hand each role down to the next level through GetRole. Nothing is stored here:
 * the same object can get several roles when it is reached on several ways. Pairs of role and key
 * that settle the matter alone are in a table, and the functions for single roles look at the
 * value as well. What none of them knows becomes `other`, which ends the descent.
 */
#include "signing/changes/Roles.h"

#include <algorithm>

#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::Obj;

namespace {

// Where the value under a key has the same role whatever it is.
struct KeyRole {
  Role container;
  const char* key;
  Role value;
};
// GetRole searches this before its switch, so an entry here overrides whatever the switch would
// say for the same pair. A key whose role depends on the value or the container, such as /K of a
// structure element or /Parent of an annotation, must stay out. Some of the keys lead back up, as
// /Parent and /Prev of a bookmark do, so whoever follows these roles has to remember where it has
// been.
constexpr KeyRole kKeyRoles[] = {
    {Role::annotation, "P", Role::page},
    {Role::annotation, "A", Role::action},
    {Role::annotation, "Popup", Role::annotation},
    {Role::annotation, "Dest", Role::destination},
    {Role::annotation, "Kids", Role::fields_array},
    {Role::field, "P", Role::page},
    {Role::field, "Parent", Role::field},
    {Role::field, "A", Role::action},
    {Role::field, "Kids", Role::fields_array},
    {Role::pages_node, "Kids", Role::pages_kids},
    {Role::pages_node, "Parent", Role::pages_node},
    {Role::pages_node, "Resources", Role::resources},
    {Role::page, "Annots", Role::annots_array},
    {Role::page, "Resources", Role::resources},
    {Role::page, "Parent", Role::pages_node},
    {Role::catalog, "Metadata", Role::metadata},
    {Role::catalog, "Perms", Role::permissions},
    {Role::catalog, "Outlines", Role::outline_item},
    {Role::catalog, "Names", Role::names},
    {Role::trailer, "Root", Role::catalog},
    {Role::trailer, "Info", Role::info},
    {Role::action, "D", Role::destination},
    {Role::security_store, "CRLs", Role::crls},
    {Role::security_store, "Certs", Role::certificates},
    {Role::security_store, "OCSPs", Role::ocsp_responses},
    {Role::security_store, "VRI", Role::vri},
    {Role::vri_entry, "CRL", Role::crls},
    {Role::vri_entry, "Cert", Role::certificates},
    {Role::permissions, "DocMDP", Role::certifying_signature},
    {Role::permissions, "UR3", Role::usage_rights},
    {Role::certifying_signature, "Reference", Role::references},
    {Role::reference, "Data", Role::catalog},
    {Role::outline_item, "First", Role::outline_item},
    {Role::outline_item, "Last", Role::outline_item},
    {Role::outline_item, "Next", Role::outline_item},
    {Role::outline_item, "Parent", Role::outline_item},
    {Role::outline_item, "Prev", Role::outline_item},
    {Role::outline_item, "A", Role::action},
    {Role::outline_item, "Dest", Role::destination},
    {Role::outline_item, "SE", Role::structure_element},
    {Role::names, "Dests", Role::destinations},
    {Role::names_node, "Names", Role::names_array},
    {Role::names_node, "Kids", Role::names_kids},
    {Role::destinations, "Names", Role::names_array},
    {Role::destinations, "Kids", Role::names_kids},
    {Role::structure_root, "ParentTree", Role::parent_tree},
    {Role::structure_element, "Pg", Role::page},
    {Role::structure_element, "ParentTree", Role::parent_tree},
    {Role::parent_tree, "Nums", Role::parent_numbers},
};

// /Type decides if it says Page. Otherwise a dictionary counts as a page if it has /Contents or
// /Resources but no /Kids. An empty page without /Type is therefore not recognized.
bool IsPage(const Obj& value) {
  if (!value.IsDict()) return false;
  if (SDF::HasName(&value, SDF::N::Type, SDF::N::Page)) return true;
  return !value.FindObj(SDF::N::Kids) && (value.FindObj(SDF::N::Contents) || value.FindObj(SDF::N::Resources));
}

bool IsAnnotation(const Obj& value) { return Annot(const_cast<Obj*>(&value)).GetType() != Annot::e_unknown; }

Role GetRoleOfElement(Role role, const Obj& value, int64_t index) {
  // In [(a) X (b) Y] the names are at 0 and 2, the values at 1 and 3.
  const bool is_second = index % 2 == 1;  // of the pairs that trees have in their arrays
  switch (role) {
    case Role::annots_array:
      return Role::annotation;
    case Role::fields_array:
    case Role::calculated_fields:
      return Role::field;
    case Role::pages_kids:
      // What isn't recognized as a page is taken for a node, so there is no third outcome that
      // would end the descent.
      return IsPage(value) ? Role::page : Role::pages_node;
    case Role::destination:
      // Only the first element can be the page, as in [page /XYZ 0 700 1]. A destination in
      // another file has a number there, which is no page and becomes `other`.
      return index == 0 && IsPage(value) ? Role::page : Role::other;
    case Role::certificates:
      return Role::certificate;
    case Role::ocsp_responses:
      return Role::ocsp_response;
    case Role::crls:
      return Role::crl;
    case Role::references:
      return Role::reference;
    case Role::names_kids:
      return Role::names_node;
    case Role::names_array:
      // A value can also be a dictionary with the destination in it. That one is compared as a
      // whole.
      return is_second && value.IsArray() ? Role::destination : Role::other;
    case Role::structure_kids:
      return Role::structure_element;
    case Role::parent_numbers:
      // A number in the tree belongs either to one object, with its element as the value, or to a
      // page, with an array of elements. So [0 array 1 dictionary] gives `other`, structure_kids,
      // `other`, structure_element.
      return !is_second        ? Role::other
             : value.IsDict()  ? Role::structure_element
             : value.IsArray() ? Role::structure_kids
                               : Role::other;
    default:
      return Role::other;
  }
}

// Gets only the keys that kKeyRoles lacks for the catalog. /OpenAction has to come before the test
// for a dictionary, as it may be an array.
Role GetRoleInCatalog(StringRef key, const Obj& value) {
  if (key == "OpenAction") return value.IsArray() ? Role::destination : Role::action;
  if (!value.IsDict()) return Role::other;
  if (key == "AcroForm") return Role::form;
  if (key == "Pages") return Role::pages_node;
  if (key == "StructTreeRoot") return Role::structure_root;
  if (key == "DSS") return Role::security_store;
  return Role::other;
}

Role GetRoleInStructure(Role role, StringRef key, const Obj& value) {
  if (key == "K") {
    if (value.IsArray()) return Role::structure_kids;
    // Under an element, a single kid can be a number for marked content, which has nothing to
    // descend into.
    return value.IsDict() || role == Role::structure_root ? Role::structure_element : Role::other;
  }
  // /ParentTree of the root doesn't get here, since the table has it.
  if (role == Role::structure_root) return Role::other;
  // The way up ends at the root, which has its own role. Without telling them apart, the root
  // would be compared as an element.
  if (key == "P")
    return SDF::HasName(&value, SDF::N::Type, "StructTreeRoot") ? Role::structure_root : Role::structure_element;
  // Pictures and forms drawn on a page can be such objects, too. They are neither annotations nor
  // pages, though their /Resources could make them look like a page.
  if (key != "Obj" || !value.IsDict() || SDF::HasName(&value, SDF::N::Type, "XObject")) return Role::other;
  // Annotations are tested first, as the test for pages is content with a few keys.
  return IsAnnotation(value) ? Role::annotation : IsPage(value) ? Role::page : Role::other;
}

bool IsOneOf(StringRef key, std::initializer_list<const char*> keys) {
  return std::any_of(keys.begin(), keys.end(), [key](const char* each) { return key == each; });
}

}  // namespace

// The names are in the order of the enum, which is the index: certificate is 16, and so is its
// name. The assertion below compares only the counts, so it catches a forgotten name but not two
// that were swapped. It also relies on `other` being the last role.
const char* GetName(Role role) {
  constexpr const char* kNames[] = {"annotation",
                                    "annotations",
                                    "field",
                                    "fields",
                                    "calculated fields",
                                    "form",
                                    "node of pages",
                                    "page",
                                    "pages",
                                    "catalog",
                                    "trailer",
                                    "metadata",
                                    "information",
                                    "action",
                                    "destination",
                                    "security store",
                                    "certificate",
                                    "certificates",
                                    "OCSP response",
                                    "OCSP responses",
                                    "CRL",
                                    "CRLs",
                                    "evidence of a signature",
                                    "evidence of signatures",
                                    "permissions",
                                    "certifying signature",
                                    "references",
                                    "reference",
                                    "usage rights",
                                    "bookmark",
                                    "names",
                                    "nodes of names",
                                    "node of names",
                                    "named destinations",
                                    "list of names",
                                    "structure",
                                    "structure elements",
                                    "structure element",
                                    "parent tree",
                                    "numbers of the parent tree",
                                    "resources",
                                    "other object"};
  static_assert(std::size(kNames) == static_cast<size_t>(Role::other) + 1);
  return kNames[static_cast<size_t>(role)];
}

// In the order of the enum as well, with `rewritten` last. "changed" is the name of `judged`, not
// of `modified`.
const char* GetName(ChangeKind kind) {
  constexpr const char* kNames[] = {"added",     "removed",  "changed",  "in a list now",
                                    "reordered", "modified", "rewritten"};
  static_assert(std::size(kNames) == static_cast<size_t>(ChangeKind::rewritten) + 1);
  return kNames[static_cast<size_t>(kind)];
}

Role GetRole(const Obj& container, Role role, StringRef key, const Obj& value, int64_t index) {
  // Elements have no key, so only the role of the array, the value and the index count.
  if (container.IsArray()) return GetRoleOfElement(role, value, index);
  for (const KeyRole& each : kKeyRoles)
    if (each.container == role && key == each.key) return each.value;
  switch (role) {
    case Role::annotation:
      if (key != "Parent") return Role::other;
      // The parent of a widget is a field, but that of a popup is the annotation it belongs to.
      return Annot(const_cast<Obj*>(&container)).Is(Annot::e_widget) ? Role::field : Role::annotation;
    case Role::form:
      if (!value.IsArray()) return Role::other;
      return key == "Fields" ? Role::fields_array : key == "CO" ? Role::calculated_fields : Role::other;
    case Role::catalog:
      return GetRoleInCatalog(key, value);
    case Role::vri:
      // The keys are made from the signatures and can't be listed, so each one leads to an entry.
      return Role::vri_entry;
    case Role::structure_root:
    case Role::structure_element:
      return GetRoleInStructure(role, key, value);
    default:
      return Role::other;
  }
}

// RevisionSearch asks this before IsWatchedKey, so a key in both would be a link. Under a link the
// references themselves are compared: if /P of an annotation goes from page 5 to page 8, that is
// recorded as judged, even where other changes of the same object count as modified.
bool IsLinkKey(Role role, StringRef key) {
  switch (role) {
    case Role::annotation:
      return IsOneOf(key, {"Parent", "P", "Popup"});
    case Role::field:
      return IsOneOf(key, {"Parent", "P"});
    case Role::pages_node:
    case Role::page:
      return key == "Parent";
    case Role::reference:
      return key == "Data";
    case Role::structure_element:
      return IsOneOf(key, {"P", "Pg", "Obj"});
    default:
      return false;
  }
}

// For these keys, an entry without a value isn't the same as no entry. A page that gets /Rotate
// null has a change recorded, while one that gets /Tabs null has none.
bool IsInheritedKey(Role role, StringRef key) {
  switch (role) {
    case Role::page:
    case Role::pages_node:
      return IsOneOf(key, {"Resources", "MediaBox", "CropBox", "Rotate"});
    case Role::annotation:
    case Role::field:
      return IsOneOf(key, {"FT", "Ff", "V", "DA", "Q", "MaxLen"});
    default:
      return false;
  }
}

// RevisionSearch doesn't walk into a watched value but compares it as a whole and records a
// difference as judged. This outweighs a role from kKeyRoles: /A of an annotation has one, yet it
// isn't followed. The role matters as well: /MediaBox is watched in a page but not in a node above
// it.
bool IsWatchedKey(Role role, StringRef key) {
  switch (role) {
    case Role::annotation:
    case Role::field:
      return IsOneOf(key, {"V", "AP", "Lock", "Ff", "F", "Rect", "A"});
    case Role::form:
      return IsOneOf(key, {"DA", "DR", "SigFlags"});
    case Role::page:
      return IsOneOf(key, {"Contents", "CropBox", "MediaBox"});
    case Role::metadata:
    case Role::info:
      // Whatever the key, as these hold descriptions that programs extend with keys of their own.
      return true;
    default:
      return false;
  }
}

}  // namespace qox::PDF
