// What earlier edits have made, and later ones don't need any more: plain saves would keep it in the file. It is known
// by a mark in its streams, which stored files have.
#pragma once

#include <set>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor {

void MarkOwn(SDF::Obj& stream);

class OwnObjects {
public:
  void Add(const Page& page);  // before it is written anew
  void FreeUnused(const PDFDoc& doc);

private:
  void AddResources(SDF::Obj* resources);

  std::set<SDF::Indirect*> m_contents;  // of pages, whoever made them
  std::set<SDF::Indirect*> m_others;
};

}  // namespace qox::PDF::Editor
