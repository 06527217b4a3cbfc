// Fonts that lie in presentations.
#pragma once

#include "io/opc/OfficePackage.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"

namespace qox::Slides {

std::shared_ptr<const Layout::EmbeddedFonts> ReadFonts(const XML::Node& presentation, const opc::Part& part);

}  // namespace qox::Slides
