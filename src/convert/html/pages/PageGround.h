// What lies below the text of a web page: all that the page shows, as pictures, but for the text that looks the same
// when it is drawn above all else.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "convert/html/pages/HtmlOptions.h"
#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"
#include "render/page/RenderPage.h"

namespace qox::HTML {

struct GroundPicture {
  std::string file;
  Rect area;  // in points from the upper left corner of the page
};

struct PageGround {
  std::set<std::string> texts;  // that aren't in the pictures, by their keys: see TextKey.h
  std::vector<GroundPicture> pictures;
};

PageGround DrawGround(const PDF::Page& page, PDF::OCG::Context* layers, PDF::RenderPage& renderer,
                      const HtmlOptions& options);

}  // namespace qox::HTML
