// Pictures that stand in lines of text, as VML.
#pragma once

#include <array>

#include "io/opc/OfficePackage.h"

namespace qox::Legacy {

struct InlinePicture {
  const opc::Part& file;
  double width, height;            // in points, without what is cut off
  std::array<int32_t, 4> crops{};  // top, bottom, left, right: shares of the whole picture in 1/65536
};

std::string GetVmlSize(double width, double height);  // in points, as the style of a shape

// Into a run of the part. Returns the v:shape.
const XML::Node& PutInlinePicture(XML::Tree& tree, const XML::Node& run, opc::Part& part, const InlinePicture& picture);

}  // namespace qox::Legacy
