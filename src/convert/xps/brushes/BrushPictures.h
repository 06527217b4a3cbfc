// The images that brushes name: "/a.png", or "{ColorConvertedBitmap /a.jpg /profile.icc}".
#pragma once

#include "convert/xps/package/XpsPackage.h"

namespace qox::XPS {

class BrushPictures {
public:
  BrushPictures(SDF::Document& doc, const XpsPackage& package) : m_doc(doc), m_package(package) {}

  SDF::Obj& Get(StringRef source, StringRef part);  // the part is the one that has the brush

private:
  SDF::Document& m_doc;
  const XpsPackage& m_package;
  MadeObjects m_images;
};

}  // namespace qox::XPS
