// The colours of a document's text, which callers name by their numbers, and those that they have chosen since. Red is
// always among them.
#pragma once

#include <memory>
#include <vector>

#include "pdf/colour/ColorSpace.h"
#include "sdf/doc/DocPart.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Editor {

struct Swatch {
  ColorSpace space;
  ColorPt color;
  std::shared_ptr<SDF::Obj> definition = {};  // of the space, where a page may lose its own
};

class Swatches : public SDF::DocPart {
public:
  explicit Swatches(SDF::Document& doc) : m_doc(doc) {}

  void Add(const Swatch& swatch);
  int GetNumber(const Swatch& swatch);  // else that of the first dark one, else 0
  int Count();
  Swatch Get(int number);  // -1: the first. Black when there is no such one

  void Reopened() override { m_swatches.clear(); }  // colour spaces may be gone
  void Restored() override { m_swatches.clear(); }

private:
  void Read();
  void Keep(const Swatch& swatch);  // unless there is an equal one

  SDF::Document& m_doc;
  std::vector<Swatch> m_swatches;  // read at the first question
};

}  // namespace qox::PDF::Editor
