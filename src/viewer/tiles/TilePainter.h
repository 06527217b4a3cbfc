// Draws the pages that a window shows, on a thread of its own, into the tiles of a store. It goes on until all that
// shows is there and up to date, then with what may show soon.
#pragma once

#include <memory>
#include <mutex>
#include <thread>

#include "viewer/core/DrawSettings.h"
#include "viewer/core/ShownDocument.h"
#include "viewer/tiles/RegionOrder.h"
#include "viewer/tiles/TileStore.h"

namespace qox::PDF {
class ChunkRenderer;
}

namespace qox::View {

// Whether all that a window shows is there and up to date
bool IsDrawn(const Viewport& view, const TileStore& tiles);

class TilePainter : public std::enable_shared_from_this<TilePainter> {
public:
  TilePainter(std::shared_ptr<ShownDocument> shown, std::shared_ptr<TileStore> tiles)
      : m_shown(std::move(shown)), m_tiles(std::move(tiles)) {}

  void Start();
  // What shows from now on, and how. A page that is being drawn is completed when it is still wanted.
  void Draw(const Viewport& view, std::shared_ptr<const DrawSettings> settings, uint64_t budget);
  void DrawAgain();  // the same, after pictures in the store went out of date
  bool Cancel();     // true when it had work to do
  void CancelAndWait();
  bool IsBusy() const;
  void ShowPart();  // puts what is drawn of the current page into the store

private:
  struct Request {
    Viewport view;
    std::shared_ptr<const DrawSettings> settings;
    uint64_t budget = 0;  // of pixels beside those that show
  };
  struct Job {  // a part of a page
    std::shared_ptr<const DrawSettings> settings;
    PageImage image{};
    PixelBox area{};
    Matrix2D to_pixels{};  // from the page to the whole of its image
  };

  void Run(ShownDocument& shown);
  bool DrawRegion(const Request& request, const CanvasRegion& region);  // false: there was nothing to draw
  bool FindJob(const CanvasRegion& region, Job& job);
  void DrawJob(const DrawSettings& settings, const Job& job);
  void ShowParts(PDF::ChunkRenderer& renderer, const Job& job, const PixelView& pixels, uint64_t begin);
  bool IsWanted(const Request& request, const Job& job) const;

  const std::shared_ptr<ShownDocument> m_shown;
  const std::shared_ptr<TileStore> m_tiles;

  // Of the thread that draws
  PDF::PDFRasterizer m_rasterizer;
  std::unique_ptr<PDF::OCG::Context> m_layers;
  std::vector<uint8_t> m_pixels;

  mutable std::mutex m_lock;  // guards the rest
  std::condition_variable m_changed;
  std::optional<Request> m_next, m_last;
  std::optional<Job> m_current;
  bool m_is_busy = false;
  uint64_t m_parts_wanted = 0, m_parts_shown = 0;
  std::thread::id m_thread;
  std::atomic<bool> m_cancel{false};
};

}  // namespace qox::View
