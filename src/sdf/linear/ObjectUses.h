// Who uses each object, which decides where it goes in a linearized file.
#pragma once

#include <cstdint>
#include <vector>

#include "sdf/linear/ObjectGraph.h"

namespace qox::SDF {

struct ObjectUse {
  enum User : uint8_t {
    e_outlines = 1,
    e_opening = 2,  // what the catalog has for the moment in which the document opens
    e_first_page = 4,
    e_thumbnail = 8,
    e_page_tree = 16,
    e_dests = 32,
    e_others = 64,
    e_prime_data = 128,
  };
  static constexpr uint32_t kManyPages = UINT32_MAX;

  void Add(const ObjectUse& other) noexcept;

  uint32_t page = 0;  // the index of the only page behind the first; 0: none
  uint8_t users = 0;  // besides
};

// In the order of their numbers, except that the last two come first in the file.
enum class Section : uint8_t {
  e_page,           // what one page uses
  e_shared,         // what several pages use
  e_page_and_more,  // what pages use, and something that is no page
  e_page_tree,
  e_thumbnails,
  e_outlines,
  e_dests,
  e_rest,
  e_prime_data,
  e_opening,
  e_first_page,
  e_first_outlines,  // when the document opens with them
};
Section FindSection(const ObjectUse& use, bool opens_with_outlines) noexcept;

struct UsedObjects {
  UsedObjects(ObjectGraph& graph, const std::vector<Indirect*>& pages);

  std::vector<ObjectUse> uses;  // by number
  std::vector<uint32_t> order;  // all that are there: the catalog, then as they are met, page by page
  bool opens_with_outlines;

private:
  void Use(ObjectGraph& graph, Obj* value, uint8_t user);
  void UsePage(ObjectGraph& graph, uint32_t page, uint32_t index);
  void UseThumbnail(ObjectGraph& graph, Obj* thumbnail, uint32_t index);
  void Place(uint32_t number);

  std::vector<bool> m_is_placed;
};

}  // namespace qox::SDF
