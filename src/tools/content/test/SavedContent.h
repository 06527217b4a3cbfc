// What a saved file has in it: tests look there for what was removed from the document.
#pragma once

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/save/Save.h"

namespace qox::PDF {

inline PDFDoc SaveAndOpen(PDFDoc& doc) {
  const std::span<const unsigned char> file = SDF::SaveToBuffer(doc.GetDocument(), 0, "%PDF-1.7");
  return PDFDoc::CreateFromBuffer(file.data(), file.size());
}

// All objects of the document with their data decoded
inline std::string WriteDecoded(const PDFDoc& doc) {
  Filters::MemoryFilter memory(4096, false);
  Filters::FilterWriter out(memory);
  for (uint32_t i = 1; i < doc.GetDocument().xref.GetSize(); ++i) {
    const SDF::Obj* const object = doc.GetDocument().GetObj(i)->GetDirect();
    object->Write(out);
    if (!object->IsStream()) continue;
    const std::unique_ptr<Filters::Filter> data = object->GetDecodedStream();
    Filters::FilterReader reader(*data);
    out.WriteFilter(reader);
  }
  out.Flush();
  return {reinterpret_cast<char*>(memory.GetBuffer()), memory.Count()};
}

}  // namespace qox::PDF
