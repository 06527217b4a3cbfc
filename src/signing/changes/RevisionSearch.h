// What differs between a document and an earlier state of it, and in which role each object is used.
//
// Both are walked from the trailer on, along references whose role is known. Values of other roles are compared as a
// whole. Keys that lead back or across are links: another target counts, what lies behind it is found elsewhere.
// Values that are judged as a whole are watched.
#pragma once

#include <string>
#include <vector>

#include "sdf/objects/Objects.h"
#include "signing/changes/References.h"

namespace qox::PDF {

enum class Role : uint8_t {
  annotation,
  annots_array,
  field,
  fields_array,       // /Fields of the form, and /Kids of a field
  calculated_fields,  // /CO of the form: the same fields once more, in an order that counts
  form,
  pages_node,
  page,
  pages_kids,
  catalog,
  trailer,
  metadata,
  info,
  action,
  destination,
  security_store,  // /DSS
  certificate,
  certificates,
  ocsp_response,
  ocsp_responses,
  crl,
  crls,
  vri_entry,
  vri,
  permissions,
  certifying_signature,
  references,
  reference,
  usage_rights,
  outline_item,
  names,
  names_kids,
  names_node,
  destinations,
  names_array,
  structure_root,
  structure_kids,
  structure_element,
  parent_tree,
  parent_numbers,
  resources,
  other  // compared as a whole
};

enum class ChangeKind : uint8_t {
  added,
  removed,
  judged,     // of a link, of a watched value, or of the data of a stream
  wrapped,    // a reference became an array that begins with it
  reordered,  // annotations cover each other in another way
  modified,   // in another way
  rewritten,  // stored again, without a difference
};

const char* GetName(Role role);
const char* GetName(ChangeKind kind);

constexpr char kStreamData[] = "DATA";

struct ChangeRecord {
  Role role;  // of the container
  ChangeKind kind;
  const SDF::Obj* container;
  const SDF::Obj* old_container;  // what it was
  const SDF::Obj* new_value;      // null when it is missing, as below
  const SDF::Obj* old_value;
  std::string key;  // kStreamData for that; empty for elements of arrays, and for changes of the container as such
};

// By number: whether the object lies elsewhere than in the earlier state, so that it may be another one. It needn't be
// behind the earlier end: a file may keep objects in store that a later table brings up.
std::vector<bool> FindMoved(SDF::Document& current, SDF::Document& earlier);

// Compares two states of a document, which must read from the same file. The references are those of the current one.
std::vector<ChangeRecord> FindChanges(SDF::Document& current, SDF::Document& earlier, const References& references);

}  // namespace qox::PDF
