// Colours of fixed pages as content has them:
//
//   #RRGGBB, #AARRGGBB               sRGB
//   sc#1,0.5,0.2 or sc#0.8,1,0.5,0.2 light, behind an opacity; becomes sRGB
//   ContextColor profile.icc 0.8,0,1,1,0   an opacity and the inks of a profile: those of printers stay, others become
//   sRGB
#pragma once

#include <array>

#include "convert/xps/package/XpsPackage.h"
#include "graphics/cms/CMS.h"

namespace qox::XPS {

struct XpsColor {
  SDF::Obj* space = nullptr;  // null: shades of grey
  int count = 1;
  std::array<double, 4> values{};
  double opacity = 1;
};

class XpsColors {
public:
  XpsColors(SDF::Document& doc, const XpsPackage& package) : m_doc(doc), m_package(package) {}

  // The part is the one that has the colour. What is no colour is white, as it is to other readers.
  XpsColor Read(StringRef text, StringRef part, bool keeps_inks);
  SDF::Obj& GetScreenSpace();

private:
  struct Profile {
    int count = 0;
    bool is_of_inks = false;
    std::vector<unsigned char> file;  // of such a one
    CMS::TransformRef to_screen;
  };
  const Profile& GetProfile(opc::Part& part);
  XpsColor ReadOfProfile(StringRef text, StringRef part, bool keeps_inks);
  XpsColor MakeScreenColor(double red, double green, double blue, double opacity);

  SDF::Document& m_doc;
  const XpsPackage& m_package;
  CMS::CMSBase m_engine{CMS::e_lcms};
  std::map<const opc::Part*, Profile> m_profiles;
  MadeObjects m_spaces;
};

}  // namespace qox::XPS
