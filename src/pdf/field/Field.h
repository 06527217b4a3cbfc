// A field of the document's form: a node of the tree that /AcroForm /Fields begins.
//
// A node with a partial name, /T, is a field. One without it is a widget, the place on a page where the field above it
// shows; a field with one widget may be one dictionary with it. What a node doesn't say itself it has from above.
#pragma once

#include <vector>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "base/values/Rect.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class FieldTypeException : public Common::Exception {
public:
  using Exception::Exception;
  const char* GetName() const noexcept override { return "FieldTypeException"; }
};

class Field {
public:
  enum Type : uint32_t { e_button, e_check, e_radio, e_text, e_choice, e_signature, e_null };
  enum Flag : uint32_t {
    e_read_only,
    e_required,
    e_no_export,
    e_pushbutton_flag,
    e_radio_flag,
    e_toggle_to_off,
    e_radios_in_unison,
    e_multiline,
    e_password,
    e_file_select,
    e_no_spellcheck,
    e_no_scroll,
    e_comb,
    e_rich_text,
    e_combo,
    e_edit,
    e_sort,
    e_multiselect,
    e_commit_on_sel_change
  };

  enum Justification : uint32_t { e_left_justified, e_centered, e_right_justified };

  explicit Field(SDF::Obj* node = nullptr) noexcept : mp_leaf_node(node) {}
  SDF::Obj* GetSDFObj() const noexcept { return mp_leaf_node; }
  bool IsValid() const;
  bool IsAnnot() const;

  Type GetType() const;  // raises a FieldTypeException when the field has none
  Type GetTypeFromFT(const SDF::Obj& type) const;
  bool GetFlag(Flag flag) const;
  void SetFlag(Flag flag, bool on);
  UString GetName() const;         // with those of the fields above it, "form.person.name"
  UString GetPartialName() const;  // its own or the nearest one above
  Field ResolveFieldDict() const;  // the field of a widget, or itself
  std::vector<SDF::Obj*> GetWidgets() const;
  void EraseAppearance();
  Rect GetUpdateRect() const;  // covers all widgets

  Justification GetJustification() const;
  void SetJustification(Justification justification);
  int32_t GetMaxLen() const;  // of its text; -1: any length
  void SetMaxLen(int32_t length);
  SDF::Obj* GetTriggerAction(uint32_t event) const;  // its own or the nearest one above, see pdf/doc/Action.h
  SDF::Obj* GetForm() const;                         // that of its document, /AcroForm; null when there is none
  SDF::Obj* GetDefaultAppearance() const;  // /DA, how its text looks: its own, an inherited one or that of the form
  // What the field says, or one above it; null when it is no valid field.
  SDF::Obj* FindAttribute(SDF::Key key) const;
  // The node with the name, from this one upwards: what belongs to the field stands there. Null when there is none.
  SDF::Obj* FindNamedNode() const;
  // The same for a change: the entry goes from the widgets below it, and the error comes before any change.
  SDF::Obj& TakeFromWidgets(SDF::Key key);

private:
  Field RequireField(const char* message) const;

  SDF::Obj* mp_leaf_node;
};

namespace acroforms {

// The node's value or the nearest one above it; `node` becomes the one that has it. Null when there is none.
SDF::Obj* FindInheritableAttribute(SDF::Obj*& node, SDF::Key key);

}  // namespace acroforms
}  // namespace qox::PDF
