// Small pictures of pages, made in the background: those that the document brings along, or drawn.
//
// Each request is answered once, also when it is cancelled or the document closes. Answers come on the thread that
// draws, which holds no lock then.
//
// Those on the disk have no annotations, as these change without the page: they are drawn over them each time.
#pragma once

#include <deque>
#include <list>

#include "sdf/doc/CacheIdentifier.h"
#include "viewer/core/DrawSettings.h"
#include "viewer/core/ShownDocument.h"

namespace qox::View {

struct Thumbnail {
  int32_t width = 0, height = 0;
  std::vector<uint8_t> pixels;  // blue, green, red and alpha, rows from above
};

struct ThumbOptions {
  bool uses_embedded = false;       // those that the document brings along
  bool draws = true;                // all others
  int32_t longest_side = 250;       // in pixels
  bool uses_disk = false;           // keeps them for the next time, too
  uint64_t most_bytes = 200 << 20;  // on the disk, and which part of its room
  double disk_part = 0.4;
};

class ThumbQueue : public std::enable_shared_from_this<ThumbQueue> {
public:
  using Report = std::function<void(uint32_t page, const Thumbnail* thumbnail)>;  // null: there is none

  void Start(ShownDocument& shown);
  void Change(const ThumbOptions& options, std::shared_ptr<const DrawSettings> settings);  // others than before: anew
  void SetSettings(std::shared_ptr<const DrawSettings> settings);  // for the next ones; those that are known stay
  void Request(uint32_t page, Report report);
  // For the list of documents that were used last: the one of the first page is made even if nobody asks for it.
  // The caller has the document's lock.
  void MakeFirst();
  void CancelAll();
  std::shared_ptr<const Thumbnail> Find(uint32_t page) const;                // one that is in memory
  std::shared_ptr<const Thumbnail> FindStored(const PDF::Page& page) const;  // on the disk, without its annotations
  void Forget(uint32_t page);                                                // its look has changed
  void ForgetAll();

private:
  struct Order {
    uint32_t page;
    Report report;
  };
  struct Known {
    uint32_t page;
    std::shared_ptr<const Thumbnail> thumbnail;
    std::unique_ptr<SDF::ThumbCacheIdentifier> source;  // what it was made of
  };

  void Run(ShownDocument& shown);
  std::optional<Order> TakeOrder();
  void PutBack(const Order& order);  // it is the next one
  std::shared_ptr<const Thumbnail> Make(ShownDocument& shown, uint32_t page);
  // Null when `cancel` is set.
  static std::shared_ptr<Thumbnail> Draw(const PDF::Page& page, const ThumbOptions& options,
                                         const DrawSettings& settings, const std::atomic<bool>& cancel);

  std::weak_ptr<ShownDocument> m_shown;
  mutable std::mutex m_lock;  // guards the rest
  std::deque<Order> m_orders;
  std::list<Known> m_known;  // the last one that was asked for comes first
  ThumbOptions m_options;
  std::shared_ptr<const DrawSettings> m_settings;
  uint64_t m_last_change = 0;
  bool m_has_ended = false;
};

}  // namespace qox::View
