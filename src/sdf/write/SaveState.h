// What a document has to remember from one save to the next, and what follows for the next one.
#pragma once

#include <vector>

#include "sdf/doc/DocPart.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

struct SaveState : DocPart {
  explicit SaveState(Document&) {}

  bool has_removed_content = false;     // a redaction took it out, and no update may leave it in the file
  std::vector<uint32_t> final_numbers;  // by the number before the last save; empty when that changed none
};

bool IsModified(const Document& doc);  // since the last save
bool IsFullSaveRequired(const Document& doc);

// What the last save made of an object number: linearized files have an order of their own. 0 when the object isn't in
// the file any more.
ObjId GetFinalId(const Document& doc, ObjId before_save);

// Does the work that waited for the save, and puts in what a saved file needs and takes out what it must not have.
void PrepareForSave(Document& doc);

}  // namespace qox::SDF
