/*
 * Keeps each shape type under its id, with the geometry read once, when the type is first added;
 * Find drops a leading "#", so that references match the stored ids.
 */
#include "ooxml/word/vml/VmlTypes.h"

#include "io/schema/office/v.h"
#include "ooxml/shapes/VmlGeometry.h"

namespace qox::OOXML {

void VmlTypes::Add(const XML::Node& type) {
  const auto [place, is_new] = m_types.try_emplace(type.Get(XML::v::Shapetype::id).value_or(StringRef()).ToStdString());
  if (is_new) place->second = {&type, ReadVmlGeometry(type)};
}

const VmlType* VmlTypes::Find(StringRef name) const {
  name.ConsumePrefix("#");
  const auto found = m_types.find(name.View());
  return found == m_types.end() ? nullptr : &found->second;
}

}  // namespace qox::OOXML
