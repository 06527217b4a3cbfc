// Which objects of a file refer to which. What neither changed nor leads to a change needn't be compared.
#pragma once

#include <utility>
#include <vector>

#include "sdf/doc/DocImpl.h"

namespace qox::PDF {

class References {
public:
  explicit References(SDF::DocImpl& doc);

  bool IsUsed(uint32_t number) const;
  // References to free numbers of the table, each with the object that has it, in order.
  std::vector<std::pair<uint32_t, uint32_t>> ListBroken(SDF::DocImpl& doc) const;
  // Adds those from which one of the objects can be reached. All are given by their numbers.
  void AddUsers(std::vector<bool>& objects) const;

private:
  std::vector<std::pair<uint32_t, uint32_t>> m_uses;  // an object, and one that refers to it, in order
};

}  // namespace qox::PDF
