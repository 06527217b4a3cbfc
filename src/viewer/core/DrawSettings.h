// How a viewer draws pages, and whom it tells. A viewer changes its own copy; its threads get copies that nobody
// changes.
#pragma once

#include <functional>
#include <memory>

#include "pdf/doc/PDFDoc.h"
#include "pdf/ocg/Context.h"
#include "render/draw/PDFRasterizer.h"

namespace qox::View {

struct DrawSettings {
  PDF::PDFRasterizer::Options options = MakeOptions();
  std::shared_ptr<const PDF::OCG::Context> layers;  // which of them show; null: all
  PDF::PDFRasterizer::HiddenAnnots hidden;
  bool annots_float = false;  // they don't belong to the pictures of pages, see FloatingAnnots
  bool has_border = false;    // a black line around each page
  bool has_grid = false;      // of light squares, where a page paints nothing

  // Any of the viewer's threads may call these. They hold none of the viewer's locks then.
  std::function<void()> on_begin;  // of a pass, with the document's lock for readers
  std::function<void(bool is_cancelled)> on_end;
  std::function<void(const char* message)> on_error;
  std::function<void(uint32_t page)> on_drawn;                              // with the document's lock for readers
  std::function<void(const PDF::Page& page, uint32_t number)> while_drawn;  // the same

  // For a thread of the viewer, which keeps the result as long as it draws so: layers can't be shared.
  std::unique_ptr<PDF::OCG::Context> Prepare(PDF::PDFRasterizer& rasterizer) const {
    auto own_layers = layers ? std::make_unique<PDF::OCG::Context>(*layers) : nullptr;
    rasterizer.GetOptions() = options;
    rasterizer.GetOptions().draw_annotations &= !annots_float;
    rasterizer.GetOptions().post_process = {};  // it changes the paper, too
    rasterizer.SetOCGContext(own_layers.get());
    rasterizer.SetErrorReportProc(on_error);
    rasterizer.SetHiddenAnnots(hidden);
    return own_layers;
  }

  // What others have written beside a page, and lies over it; invalid when there is nothing.
  PDF::Page FindComments(uint32_t page) const {
    return options.comments ? options.comments->FindPage(page) : PDF::Page();
  }

private:
  static PDF::PDFRasterizer::Options MakeOptions() {
    PDF::PDFRasterizer::Options options;
    options.draw_ui_elements = true;
    return options;
  }
};

}  // namespace qox::View
