// What stands at the edges of slides: date, number and footer. The settings of a slide replace those of the
// presentation.
//
//   settings   16 bits format of the date; flags: 1 date, 2 today's, 4 a fixed one, 8 number, 16 header, 32 footer
//   texts      instance 0 the fixed date, 1 header, 2 footer
#pragma once

#include <string>

#include "legacy/slides/file/OldSlide.h"

namespace qox::Legacy {

struct SlideFooters {
  bool has_date = false, has_number = false, has_footer = false;
  std::string date, header, footer;

  static SlideFooters Read(const OldSlide& slide);
};

std::string FormatToday(uint32_t format);  // as one of the 13 that programs offer

}  // namespace qox::Legacy
