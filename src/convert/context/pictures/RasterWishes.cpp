/*
 * Carries a client's drawing wishes over into the options of a rasterizer, before a page picture
 * or tiles are drawn. An absent wish leaves its option as it was, except "renderAnnots", which is
 * assigned on each call.
 */
#include "convert/context/pictures/RasterWishes.h"

namespace qox::PDF {

void ReadRasterWishes(const JSONValue& wishes, PDFRasterizer::Options& options) {
  const auto read_flag = [&](const char* name, bool& flag) {
    if (wishes.Contains(name)) flag = wishes.Get(name).GetBool();
  };
  RenderOptions& render = options.render;
  read_flag("antiAliasing", render.anti_aliasing);
  read_flag("thinLineStrokeAdjust", render.stroke_adjust);
  read_flag("thinLinePixelGridFit", render.pixel_grid_fit);
  read_flag("pathHinting", render.path_hinting);
  read_flag("imageSmoothing", render.images.is_smooth);
  read_flag("hqImageResampling", render.images.is_high_quality);
  read_flag("highlightFields", options.highlight_fields);
  if (wishes.Contains("expGamma")) options.gamma = wishes.Get("expGamma").GetDouble();
  const JSONValue overprint = wishes.Get("overprintMode"), process = wishes.Get("colorPostProcessMode");
  // The cast turns a negative number into a large one, -1 into 4294967295, so one comparison
  // rejects both ends. A rejected mode leaves the option unchanged.
  if (overprint.IsNumber() && static_cast<uint32_t>(overprint.GetInt()) <= PDFRasterizer::e_op_pdfx_on)
    options.overprint = static_cast<uint32_t>(overprint.GetInt());
  if (process.IsNumber() && static_cast<uint32_t>(process.GetInt()) <= ColorPostProcess::e_night_mode)
    options.post_process.mode = static_cast<ColorPostProcess::Mode>(process.GetInt());
  options.draw_annotations = wishes.Get("renderAnnots").GetBool();
}

}  // namespace qox::PDF
