// How annotations look, as a package of its own: each appearance is a page, whose identifier tells what it is.
//
//   "12-0"  "12-0_Down-On"    object 12, generation 0, under the pressed mouse, when it is on
#pragma once

#include <span>

#include "base/values/Rect.h"
#include "convert/wvp/WvpSettings.h"
#include "convert/wvp/data/AnnotChunks.h"
#include "io/streams/Filter.h"

namespace qox::WVP {

// An appearance dictionary as XFDF has it, and a name in place of the object's numbers
struct CustomAppearance {
  std::string text, name;
  Rect rect;  // of the annotation
};

// The package, which is made while it is read. An error when none of the annotations is there.
std::unique_ptr<Filters::Filter> WriteAppearances(const PDF::PDFDoc& doc, const WantedAppearances& wanted,
                                                  const WvpSettings& settings,
                                                  std::span<const CustomAppearance> more = {});

}  // namespace qox::WVP
