// What all pages of a conversion share, and where an element of a page is drawn.
#pragma once

#include "base/sys/RunInfo.h"
#include "convert/xps/brushes/BrushPictures.h"
#include "convert/xps/brushes/XpsColors.h"
#include "convert/xps/paths/XpsOutput.h"
#include "convert/xps/text/PackageFonts.h"
#include "convert/xps/text/XpsNavigation.h"

namespace qox::XPS {

struct XpsRun {
  XpsRun(const PDF::PDFDoc& doc, XpsPackage& package, RunInfo& info)
      : doc(doc.GetDocument()), package(package), info(info), navigation(doc) {}

  SDF::Document& doc;
  XpsPackage& package;
  RunInfo& info;
  XpsColors colors{doc, package};
  BrushPictures pictures{doc, package};
  PackageFonts fonts{doc, package};
  XpsNavigation navigation;
  std::unordered_map<const SDF::Obj*, double> weights{};  // of the forms that show visuals
};

struct XpsPlace {
  XpsOutput& out;
  Matrix2D matrix;  // from the element's space to that of the output
  const XpsResources* resources;
  double opacity = 1;  // of all that is painted here
  int level = 0;       // elements and visuals that this one lies in
};

}  // namespace qox::XPS
