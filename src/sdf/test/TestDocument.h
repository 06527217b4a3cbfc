// A writer of small documents, for tests that let other programs read the result.
#pragma once

#include <string>

#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"

namespace qox::SDF {

// All objects, a cross-reference table and the trailer.
inline void WriteDocument(Document& doc, Filters::Filter& file, SaveJournal* journal) {
  Document& impl = doc;
  WriteContext context;
  context.journal = journal;
  Filters::FilterWriter out(file);
  out.WriteString("%PDF-1.7\n%\xE2\xE3\xCF\xD3\n");
  // Done before the loop, so the dictionary is filled in by the time the objects are written.
  const Obj* encrypt = impl.crypt.writing ? impl.crypt.writing->FillEncryptDict(doc) : nullptr;
  for (uint32_t number = 1; number < impl.xref.GetSize(); ++number) {
    Indirect& object = *impl.GetObj(number);
    const Obj& value = *object.GetDirect();
    // The position is noted before the object is written. The table below is made from it.
    object.SetLocation(out.Tell());
    out.WriteUInt32(number);
    out.WriteString(" 0 obj\r");
    // Strings in the encryption dictionary stay plain, as a reader needs them to work out the key.
    context.encrypts_strings = &object != encrypt;
    value.Write(out, &context);
    out.WriteString("\rendobj\r");
  }
  const uint64_t table = out.Tell();
  out.WriteString("xref\n0 ");
  out.WriteUInt64(impl.xref.GetSize());
  out.WriteUChar('\n');
  for (const Indirect* entry : impl.xref)
    Indirect::WriteXRefEntry(out, entry->GetLocation(), entry->GetGeneration(), !entry->IsFree());
  out.WriteString("trailer\n");
  Obj& trailer = *impl.GetObj(0)->GetDirect();
  trailer.PutNumber("Size", impl.xref.GetSize());
  // Strings in the trailer are not encrypted either, so the handler is taken away while it is
  // written and put back afterwards for CommitSecurityHandler and later saves.
  auto encryption = std::move(impl.crypt.writing);
  trailer.Write(out);
  impl.crypt.writing = std::move(encryption);
  out.WriteString("\nstartxref\n");
  out.WriteUInt64(table);
  out.WriteString("\n%%EOF\n");
  // Callers let other programs read the file while it is still open.
  out.Flush();
}

}  // namespace qox::SDF
