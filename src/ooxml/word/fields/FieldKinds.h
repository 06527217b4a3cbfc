// What each kind of field shows.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

struct FieldPlace {
  WordBuild& build;
  const Story& story;
  const OpenField& field;
  const RunProperties& run;  // that its instruction ends in
  const Layout::Paragraph& paragraph;
  uint32_t paper;  // the colour below the text
};

// Called once for each field, in their order, as some are counted. Unknown kinds keep their results.
FieldContent ShowField(const FieldPlace& place);

// What the functions for single kinds of fields are told

struct FieldCall : FieldPlace {
  const FieldInstruction& instruction;
};
FieldContent ShowPage(const FieldCall& call);
FieldContent ShowFormula(const FieldCall& call);     // "="
FieldContent ShowListNumber(const FieldCall& call);  // LISTNUM
FieldContent ShowAutoNumber(const FieldCall& call);  // AUTONUM
FieldContent ShowChoice(const FieldCall& call);      // IF
FieldContent ShowCheckBox(const FieldCall& call);    // FORMCHECKBOX
FieldContent ShowSelection(const FieldCall& call);   // FORMDROPDOWN
FieldContent ShowBarcode(const FieldCall& call);     // DISPLAYBARCODE
FieldContent ShowEquation(const FieldCall& call);    // EQ

}  // namespace qox::OOXML
