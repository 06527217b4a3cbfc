// Where the records of one part of a stream are, by their kinds. Nothing of them is copied.
#pragma once

#include <map>
#include <vector>

#include "legacy/excel/file/Biff.h"

namespace qox::Legacy {

class BiffIndex {
public:
  explicit BiffIndex(Bytes stream) : m_stream(stream) {}

  void Add(uint16_t id, size_t position) { m_places[id].push_back(static_cast<uint32_t>(position)); }

  std::vector<Bytes> GetAll(uint16_t id) const;  // their bodies, as they come in the file
  Bytes Get(uint16_t id, size_t number) const;   // empty: there is none
  Bytes GetLast(uint16_t id) const;
  bool Has(uint16_t id) const { return m_places.contains(id); }
  // The record at a place, with what goes on in those behind it, to the end of `all`
  void Append(uint32_t place, std::vector<unsigned char>& all) const;
  const std::vector<uint32_t>& GetPlaces(uint16_t id) const;
  Bytes GetStream() const noexcept { return m_stream; }

private:
  Bytes GetBody(uint32_t position) const;

  Bytes m_stream;
  std::map<uint16_t, std::vector<uint32_t>> m_places;
};

}  // namespace qox::Legacy
