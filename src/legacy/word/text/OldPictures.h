// Pictures in lines of old Word files, as VML.
//
//   header    32 bits size of all, 16 size of the header, 6 kind: from 100 on records of a drawing follow, behind a
//             name for 102; else a metafile. 28 and 30 width and
//             height in twips, 32 and 34 their scale in 1/1000
#pragma once

#include <map>

#include "io/opc/OfficePackage.h"
#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

class OldPictures {
public:
  explicit OldPictures(const OldWordFile& file) : m_file(file) {}

  // What the text's modifiers lead to; nothing for what is no picture.
  void Put(XML::Tree& tree, const XML::Node& run, opc::Part& part, const ModifierLists& modifiers);

private:
  void PutObject(XML::Tree& tree, const XML::Node& run, opc::Part& part, uint32_t number);

  const OldWordFile& m_file;
  std::map<uint32_t, opc::Part*> m_parts;    // by the places of their headers
  std::map<uint32_t, opc::Part*> m_objects;  // by their numbers
};

}  // namespace qox::Legacy
