// Fields: groups with an instruction and what it gave when the file was written.
//
//   {\field{\*\fldinst HYPERLINK "http://example.com"}{\fldrslt Example}}
//
// Only some kinds stay fields. Of all others the result counts.
#pragma once

#include <memory>
#include <string>

#include "io/schema/Tree.h"
#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

struct RtfSymbol {             // a character that a field names
  int32_t code = 0, size = 0;  // points; 0: that of the text
  std::string font;
};

enum class RtfFieldKind : uint8_t { result_only, stays, symbol };

RtfFieldKind GetRtfFieldKind(StringRef instruction);
std::string CleanRtfInstruction(std::string instruction);
RtfSymbol ReadRtfSymbol(StringRef instruction);

// Reads the rest of the group of a form field. `kind` becomes its instruction.
std::unique_ptr<XML::Tree> ReadRtfFormField(RtfReader& reader, uint32_t code_page, std::string& kind);

}  // namespace qox::Legacy
