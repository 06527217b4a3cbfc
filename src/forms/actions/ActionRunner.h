// Carries out the actions that change the document: they hide, reset and fill fields, switch layers, run scripts.
// Where others lead to, as a link does, is for the program to see.
#pragma once

#include "forms/script/KeyStroke.h"
#include "pdf/doc/Action.h"
#include "pdf/field/ViewChangeCollection.h"

namespace qox::PDF {

namespace OCG {
class Context;
}

// An action and what it runs for.
struct ActionParameter {
  enum Kind : uint32_t { e_annot, e_page, e_field, e_none };

  Action action;
  Kind kind = e_none;
  SDF::Obj* target = nullptr;

  ActionParameter GetNext() const;  // for the same target; empty when nothing follows, or an array
};

// What follows the action doesn't run. States of layers are set in `layers`; without it, they stay.
void Execute(const ActionParameter& parameter, ViewChangeCollection& changes, OCG::Context* layers = nullptr);
KeyStrokeActionResult ExecuteKeyStrokeAction(const Action& action, const KeyStrokeEventData& data);

}  // namespace qox::PDF
