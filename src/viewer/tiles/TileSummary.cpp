/*
 * Adds up how many pixels the tile stores of all viewers hold and writes the sums as JSON text.
 * Each registered store gets a running number and is held by a weak reference only; a summary
 * drops those that have gone. Sums are made per store from its pages, then over all stores. One
 * lock guards the list, for registering as well as for writing.
 */
#include "viewer/tiles/TileSummary.h"

#include <cstdio>

namespace qox::View {

namespace {

struct Viewers {
  std::mutex lock;
  uint32_t count = 0;
  std::map<uint32_t, std::weak_ptr<TileStore>> stores;

  static Viewers& Get() {
    static Viewers viewers;
    return viewers;
  }
};

struct Totals {
  uint64_t count = 0, area = 0, allowed = 0;
};

std::string Field(const std::string& indent, const char* name, uint64_t value) {
  return indent + "\"" + name + "\" : " + std::to_string(value);
}

// The layout is that of the tools that read it.
std::string Write(const Totals& totals, const std::string& indent) {
  constexpr double kBytesInMegabyte = 1 << 20;
  // Enough for the longest indent passed here, a line break and three tabs: names and numbers stay
  // below 70 characters. What goes beyond the buffer is cut off by snprintf.
  char numbers[100];
  // One full tile has 65536 pixels of 4 bytes: total_mb is 0.25, and with 2097152 pixels allowed,
  // used_capacity is 0.03125. Without any store left nothing is allowed, and 0 is written instead
  // of dividing.
  std::snprintf(numbers, sizeof numbers, ",%s\"total_mb\" : %g,%s\"used_capacity\" : %g", indent.c_str(),
                static_cast<double>(totals.area) * 4 / kBytesInMegabyte, indent.c_str(),
                totals.allowed ? static_cast<double>(totals.area) / static_cast<double>(totals.allowed) : 0);
  return Field(indent, "total_count", totals.count) + "," + Field(indent, "total_area", totals.area) + "," +
         Field(indent, "allowed_area", totals.allowed) + numbers;
}

}  // namespace

void AddToTileSummary(const std::shared_ptr<TileStore>& tiles) {
  Viewers& viewers = Viewers::Get();
  const std::lock_guard lock(viewers.lock);
  // The count never goes down, so no number is given twice.
  viewers.stores[viewers.count++] = tiles;
}

std::string WriteTileSummary() {
  Viewers& viewers = Viewers::Get();
  const std::lock_guard lock(viewers.lock);
  if (viewers.count == 0) return {};
  Totals all;
  std::string instances;
  for (auto at = viewers.stores.begin(); at != viewers.stores.end();) {
    const std::shared_ptr<TileStore> tiles = at->second.lock();
    if (!tiles) {
      at = viewers.stores.erase(at);
      continue;
    }
    Totals own{.allowed = tiles->GetCapacity()};
    std::string pages;
    for (const TileStore::PageSummary& page : tiles->Summarize()) {
      own.count += page.num_tiles;
      own.area += page.area;
      const std::string indent = "\n\t\t\t\t";
      pages += (pages.empty() ? "{" : ",{") + Field(indent, "page_num", page.page) + "," +
               Field(indent, "area", page.area) + "," + Field(indent, "count", page.num_tiles) + "\n\t\t\t}";
    }
    all.count += own.count;
    all.area += own.area;
    all.allowed += own.allowed;
    const std::string indent = "\n\t\t\t";
    instances += (instances.empty() ? "{" : ",{") + Field(indent, "id", at->first) + "," + Write(own, indent) + "," +
                 indent + "\"pages\" : [" + pages + indent + "]\n\t\t}";
    ++at;
  }
  return "{" + Write(all, "\n\t") + ",\n\t\"instances\" : [" + instances + "\n\t]\n}\n";
}

}  // namespace qox::View
