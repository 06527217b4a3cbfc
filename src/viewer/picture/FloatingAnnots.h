// Annotations as pictures of their own, which the program lays over the pages: it can move them at once, and pages
// needn't be drawn again. The program is told what is new, what has moved and what is gone.
//
//   place     pixels from the upper left corner of the page, as it is shown
//   picture   may be larger than the annotation, or only a part of it: a large one is drawn as far as it shows, and a
//             little farther
//
// A thread of its own compares what shows with what the program has.
#pragma once

#include <map>

#include "graphics/vector/PixelBox.h"
#include "viewer/core/DrawSettings.h"
#include "viewer/core/ShownDocument.h"
#include "viewer/layout/Viewport.h"
#include "viewer/tiles/TileStore.h"

namespace qox::PDF {
class AnnotPainter;
}

namespace qox::View {

// Programs know the numbers of the kinds.
struct AnnotNews {
  enum Kind : int32_t {
    e_picture = 1,     // blue, green, red and alpha
    e_multiplied = 2,  // the same, white where there is nothing: to be multiplied with the page
    e_outline = 3,     // a text, see PathTextWriter.h, filled up with zeros to whole pixels
    e_moved = 128,     // the picture that it has goes to another place, or gets another size
    e_removed = 129,
    e_all_removed = 130,
    e_complete = 131,   // for now
    e_renumbered = 132  // `width` is the new index
  };
  Kind kind;
  const uint8_t* data = nullptr;
  int32_t width = 0, height = 0, stride = 0;  // of the picture; of an outline: its bytes as one row of pixels
  uint32_t page = 0, index = 0;               // in the list of the page
  const SDF::Obj* annot = nullptr;
  int64_t x = 0, y = 0;                // of the annotation
  int32_t offset_x = 0, offset_y = 0;  // of the picture, seen from there; of an outline: its size in pixels
  int32_t num_left = 0, stamp = 0;     // how many others are still to come, and which pass this is
  int32_t page_width = 0, page_height = 0;
};

class FloatingAnnots : public std::enable_shared_from_this<FloatingAnnots> {
public:
  enum Option : uint32_t { e_outlines = 1, e_keep_renumbered = 32 };
  using Report = std::function<void(const AnnotNews& news)>;  // on the thread that draws, without any lock

  FloatingAnnots(Report report, uint32_t options, std::shared_ptr<const TileStore> tiles)
      : m_report(std::move(report)), m_options(options), m_tiles(std::move(tiles)) {}

  void Start(ShownDocument& shown);
  void End();                                                                     // nothing more is drawn
  void Draw(const Viewport& view, std::shared_ptr<const DrawSettings> settings);  // what shows from now on
  void Invalidate(uint32_t page, const Rect& area);  // in the space of the page. A reset of the tiles counts, too.

private:
  struct Request {
    uint64_t number = 0;
    Viewport view;
    std::shared_ptr<const DrawSettings> settings;
    std::vector<std::pair<uint32_t, Rect>> changes;
  };
  struct Floating {
    enum State { e_none, e_has_picture, e_has_outline };  // with the program
    State state = e_none;
    bool waits = true;  // to be drawn
    bool paints_nothing = false;
    uint32_t index = 0;
    PixelBox place{}, picture{};
    int64_t page_width = 0, page_height = 0;  // for which it has this place
    int32_t seen = 0;                         // in which pass
  };
  using Known = std::map<std::pair<uint32_t, SDF::Obj*>, Floating>;  // by page
  using Item = Known::value_type;

  void Run(ShownDocument& shown);
  bool HasWork() const;
  void ShowAll(ShownDocument& shown, const Request& request);
  void MarkChanges(const Request& request);
  void Compare(const PDF::Page& page, const Request& request, const PlacedPage& placed);
  void Place(const PlacedPage& placed, const IntRect& visible, PDF::AnnotPainter& painter, Item& item);
  void Draw(const PDF::Page& page, const Request& request, const PlacedPage& placed, Item& item);
  bool DrawPixels(const PDF::Page& page, const Request& request, const PlacedPage& placed, Item& item);
  void Remove(Item& item);
  AnnotNews& AddNews(AnnotNews::Kind kind, const Item& item, std::vector<uint8_t> data = {});
  void TellAll();

  const Report m_report;
  const uint32_t m_options;
  const std::shared_ptr<const TileStore> m_tiles;

  // Of the thread that draws
  PDF::PDFRasterizer m_rasterizer;
  std::unique_ptr<PDF::OCG::Context> m_layers;
  Known m_known;
  std::vector<Item*> m_waiting;  // of those that show
  std::vector<std::pair<AnnotNews, std::vector<uint8_t>>> m_news;
  int32_t m_stamp = 0;
  uint64_t m_last_reset = 0, m_done = 0;
  double m_zoom = 0;

  std::weak_ptr<ShownDocument> m_shown;
  mutable std::mutex m_lock;  // guards the rest
  Request m_request;
  bool m_has_ended = false;
};

}  // namespace qox::View
