// How text of old Word files looks, as w:rPr.
#pragma once

#include "legacy/parts/WordNodes.h"
#include "legacy/word/format/FormatSource.h"

namespace qox::Legacy {

// Seen from the text's own style or, without one, the paragraph's. For the format of a style, from the one it is based
// on.
void PutTextFormat(XML::Tree& tree, const XML::Node& properties, const FormatSource& source,
                   const ModifierLists& modifiers, size_t paragraph_style);

// The same as it was before a marked change of format
void PutFormerTextFormat(XML::Tree& tree, const XML::Node& properties, const FormatSource& source,
                         const ModifierLists& modifiers, size_t paragraph_style);

// What marked changes say of text
struct TextRevision {
  TextRevision(const ModifierLists& modifiers, ModifierForm form);

  bool is_inserted = false, is_deleted = false;
  bool is_reformatted = false;  // and neither of the others
  uint16_t author = 0;
  uint32_t time = 0;  // as DTTM: 6 bits minute, 5 hour, 5 day, 4 month, 9 year from 1900 on
  // Which session wrote, deleted and formatted the text; 0: nobody knows
  uint32_t written_in = 0, deleted_in = 0, formatted_in = 0;
};

std::string FormatTime(uint32_t time);  // "2004-05-06T07:08:00Z"; empty for 0

}  // namespace qox::Legacy
