// The pictures of a page that readers of its text want to see, too.
#pragma once

#include <vector>

#include "convert/html/reflow/ReflowOptions.h"
#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"

namespace qox::HTML {

// Their places on the page, from top to bottom
std::vector<Rect> FindFigures(const PDF::Page& page, PDF::OCG::Context* layers, const ReflowOptions& options);

}  // namespace qox::HTML
