// Where each object of a linearized file goes, and under which number:
//
//   1 ...          the pages behind the first, each with what only it uses; the page object comes first
//                  what several of these pages use
//                  everything else: page tree, thumbnails, outlines, named destinations, the rest
//                  what is packed into object streams of this part
//   dictionary ... the linearization dictionary: it and all that follows lie at the start of the file
//                  the catalog and what it takes to open the document
//                  the first page with all that it uses
//                  the hint stream, which lies before the first page, and the cross-reference streams
//                  what is packed into object streams of this part
//
// An id is the number that an object has in the document; object streams get ids behind those.
#pragma once

#include <cstdint>
#include <vector>

#include "sdf/linear/ObjectUses.h"

namespace qox::SDF {

struct FilePlan {
  struct Run {
    uint32_t first = 0, count = 0;  // numbers in the file
    bool Contains(uint32_t number) const noexcept { return number - first < count; }
  };

  FilePlan(ObjectGraph& graph, const std::vector<Indirect*>& pages, bool packs);
  bool IsObjStream(uint32_t id) const noexcept { return id >= first_stream; }

  std::vector<uint32_t> numbers;     // in the file, by id; 0: it is not there
  std::vector<uint32_t> ids;         // by number in the file; 0: the document has no such object
  std::vector<uint32_t> containers;  // by id: its object stream, or itself

  uint32_t first_stream;                                                    // the id of the first object stream
  std::vector<std::vector<uint32_t>> packed;                                // the ids in each
  uint32_t dictionary = 0, hint_stream = 0, first_xref = 0, main_xref = 0;  // numbers
  Run opening, first_page, others;  // all that lies in the file on its own, in this order
  Run shared, thumbnails, outlines, dests;
  uint32_t outline_objects = 0;           // with those that the first page uses, which lie before it
  std::vector<uint32_t> page_sizes;       // how many numbers each page has
  std::vector<uint32_t> thumbnail_sizes;  // the same for thumbnails

private:
  using SortKey = uint64_t;
  SortKey KeyOf(const ObjectGraph& graph, uint32_t id) const;
  void Sort(const ObjectGraph& graph, std::vector<uint32_t>& order) const;
  std::vector<uint32_t> Pack(const ObjectGraph& graph, const std::vector<uint32_t>& order);
  void Number(const std::vector<uint32_t>& units, bool with_streams);
  void FindRuns(const std::vector<uint32_t>& units, size_t page_count);
  void CountThumbnails(ObjectGraph& graph, const std::vector<Indirect*>& pages);

  std::vector<ObjectUse> m_uses;  // by id
  bool m_opens_with_outlines;
};

}  // namespace qox::SDF
