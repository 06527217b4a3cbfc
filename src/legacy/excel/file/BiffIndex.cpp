/*
 * Finds the records of a kind through a map of stream positions and reads each body anew from
 * there on request, so the index holds positions and no bodies.
 */
#include "legacy/excel/file/BiffIndex.h"

namespace qox::Legacy {

Bytes BiffIndex::GetBody(uint32_t position) const {
  Biff record;
  BiffReader(m_stream, position).Next(record);
  return record.body;
}

const std::vector<uint32_t>& BiffIndex::GetPlaces(uint16_t id) const {
  // A kind that isn't there still needs an object that outlives the call, as a reference is
  // returned.
  static const std::vector<uint32_t> none;
  const auto places = m_places.find(id);
  return places == m_places.end() ? none : places->second;
}

std::vector<Bytes> BiffIndex::GetAll(uint16_t id) const {
  std::vector<Bytes> bodies;
  for (const uint32_t place : GetPlaces(id)) bodies.push_back(GetBody(place));
  return bodies;
}

Bytes BiffIndex::Get(uint16_t id, size_t number) const {
  const std::vector<uint32_t>& places = GetPlaces(id);
  return number < places.size() ? GetBody(places[number]) : Bytes();
}

void BiffIndex::Append(uint32_t place, std::vector<unsigned char>& all) const {
  Biff record;
  BiffReader reader(m_stream, place);
  do {
    // Adds to what `all` already holds, and ends early when a record can't be read.
    if (!reader.Next(record)) break;
    all.insert(all.end(), record.body.begin(), record.body.end());
  } while (reader.PeekId() == BiffId::more);
}

Bytes BiffIndex::GetLast(uint16_t id) const { return Has(id) ? GetBody(GetPlaces(id).back()) : Bytes(); }

}  // namespace qox::Legacy
