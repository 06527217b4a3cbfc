// A QR code as a field, which Word can draw anew, with a picture for all who can't.
#pragma once

#include "ooxml/word/made/MadeParts.h"

namespace qox::OOXML {

struct MadeBarcode {
  std::string text;
  uint32_t error_level;  // 0 to 3
  Layout::Vec size;
};

void AddBarcode(opc::Part& part, const XML::Node& run, const MadeBarcode& code, uint32_t id);

}  // namespace qox::OOXML
