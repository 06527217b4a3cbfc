// Which objects of a file refer to which. What neither changed nor leads to a change needn't be compared.
#pragma once

#include <utility>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// An object, and one that refers to it, by their numbers.
using Uses = std::vector<std::pair<uint32_t, uint32_t>>;

class References {
public:
  explicit References(SDF::Document& doc);

  bool IsUsed(uint32_t number) const;
  // References to free numbers of the table, each with the object that has it, in order.
  Uses ListBroken(SDF::Document& doc) const;
  // Adds those from which one of the objects can be reached, not counting some uses, which are in order.
  void AddUsers(std::vector<bool>& objects, const Uses& except) const;
  // By number: the /Parent of a dictionary without /Kids that has no other way to it. 0 for everything else.
  const std::vector<uint32_t>& GetParents() const { return m_parents; }

private:
  Uses m_uses;  // in order
  std::vector<uint32_t> m_parents;
};

}  // namespace qox::PDF
