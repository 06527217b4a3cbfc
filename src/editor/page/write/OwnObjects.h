// What earlier edits have made, and later ones don't need any more: plain saves would keep it in the file. It is known
// by a mark in its streams, which stored files have.
#pragma once

#include <set>
#include <utility>
#include <vector>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF::Editor {

void MarkOwn(SDF::Obj& stream);

class OwnObjects {
public:
  void Add(const Page& page);                          // before it is written anew
  void AddCopy(const SDF::Obj& form, SDF::Obj& copy);  // which takes the place of the form
  void Finish(const PDFDoc& doc);                      // once all pages are written
  void FreeUnused(const PDFDoc& doc);                  // the same for pages that nobody keeps

private:
  void AddResources(SDF::Obj* resources);

  std::set<SDF::Indirect*> m_contents;  // of pages, whoever made them
  std::set<SDF::Indirect*> m_others;
  std::vector<std::pair<const SDF::Obj*, SDF::Obj*>> m_copies;
};

}  // namespace qox::PDF::Editor
