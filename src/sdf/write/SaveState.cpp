/*
 * Tells whether a document has changes to save and whether they need a whole new file, and
 * translates object numbers from before the last save.
 */
#include "sdf/write/SaveState.h"

#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"

namespace qox::SDF {

static bool ChangesAllObjects(const Document& doc) {
  const CryptState& crypt = doc.crypt;
  const SaveState* state = doc.FindPart<SaveState>();
  // Encryption that was added or taken away counts like changed settings.
  return (crypt.writing && crypt.writing->IsModified()) || !crypt.writing != !crypt.loaded ||
         (state && state->has_removed_content);
}

bool IsFullSaveRequired(const Document& doc) {
  return (doc.has_moved_table && !doc.misplaced.empty()) || ChangesAllObjects(doc);
}

bool IsModified(const Document& doc) { return doc.xref.IsModified() || ChangesAllObjects(doc); }

ObjId GetFinalId(const Document& doc, ObjId before_save) {
  const SaveState* state = doc.FindPart<SaveState>();
  // Numbers beyond the list, such as those of objects added after that save, stay as they are.
  if (!state || before_save.number >= state->final_numbers.size()) return before_save;
  return {state->final_numbers[before_save.number], 0};
}

}  // namespace qox::SDF
