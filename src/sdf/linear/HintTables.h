// The tables that tell a reader where the objects of each page lie, before it has the file's cross-references. They are
// runs of unsigned numbers, most significant bit first; each array fills up its last byte.
//
//   page offsets     the first page's position, then for every page its number of objects and bytes and the shared
//                    objects that it needs
//   shared objects   the objects of the first page, then those that other pages share: the bytes of each
//   thumbnails       for every page that has one
//   outlines, dests  number and position of the first object, number of objects, bytes
#pragma once

#include <string>

#include "sdf/linear/FilePlan.h"

namespace qox::SDF {

// Where the objects lie, by number in the file. Positions count as if there were no hint stream.
struct ObjectPlaces {
  std::vector<uint64_t> positions;
  std::vector<uint64_t> sizes;

  // Objects that are numbered in a row also lie in one.
  uint64_t GetSize(FilePlan::Run run) const noexcept;
};

struct HintTables {
  HintTables(const FilePlan& plan, const ObjectPlaces& places, ObjectGraph& graph, const std::vector<Indirect*>& pages);

  std::string data;
  size_t shared = 0, thumbnails = 0, outlines = 0, dests = 0;  // where each table begins; 0: there is none

private:
  void AddPageOffsets(const FilePlan& plan, const ObjectPlaces& places, ObjectGraph& graph,
                      const std::vector<Indirect*>& pages);
  void AddSharedObjects(const FilePlan& plan, const ObjectPlaces& places);
  void AddThumbnails(const FilePlan& plan, const ObjectPlaces& places);
  size_t AddGroup(const ObjectPlaces& places, FilePlan::Run run, uint32_t count);
  void Add32(uint64_t value);
  void Add16(uint64_t value);
  void AddArray(const std::vector<uint64_t>& values, uint64_t least, int width);
};

}  // namespace qox::SDF
