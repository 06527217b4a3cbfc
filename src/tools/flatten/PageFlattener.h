// Makes pages simple for programs that can't draw them: what is hard becomes a picture below the text, and the text
// stays text. Where that would look different, the text goes into the picture, too, and can still be found.
//
//   PageFlattener flattener(settings);
//   if (!flattener.IsSimple(page)) flattener.Flatten(page);
#pragma once

#include <map>

#include "pdf/doc/Page.h"
#include "pdf/ocg/Context.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {

struct FlattenSettings {
  double resolution = 96;
  uint64_t most_pixels = UINT64_MAX;  // of one picture; a larger one is cut into bands
  bool is_jpeg = false;
  int jpeg_quality = -1;      // below 0: the usual one
  bool packs_content = true;  // a waste for pages that are read at once and never saved
  bool path_hinting = true;
  bool overprints = false;        // see PagePicture
  bool keeps_hidden_text = true;  // of the picture, so that it can be found

  // How much of a text may look different when it is drawn above all else: a share of its ink, and pixels.
  double covered_share = 0.1, covered_pixels = 150;
  void SetThreshold(uint32_t level);  // 0, nothing, to 4, almost everything
  bool clips_text = true;             // above all else, too; not so on web pages

  // What makes a page hard, besides masks, groups, and more paths and pictures than its own picture would need: so many
  // pieces of paths count as one.
  uint64_t most_elements = 10'000, most_patterns = 80;
  double segments_of_picture = 10'000;
  bool has_hard_paths = false, has_hard_images = false, has_hard_glyphs = false;  // of Type 3 fonts
  bool has_hard_patterns = false;                                                 // that text is painted with
  bool has_hard_blending = false;
};

class PageFlattener {
public:
  explicit PageFlattener(const FlattenSettings& settings, OCG::Context* layers = nullptr);

  bool IsSimple(const Page& page);  // its answer is kept
  void Flatten(Page page);          // in its document; an error changes nothing

private:
  FlattenSettings m_settings;
  OCG::Context* m_layers;
  RenderPage m_renderer;
  std::map<const SDF::Obj*, bool> m_are_simple;
};

}  // namespace qox::PDF
