// Fields: an instruction, and the result that the program which wrote the file has put there. Most show it; what
// depends on pages is found anew.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/core/StringRef.h"
#include "layout/elements/insets/Insets.h"

namespace qox::OOXML {

struct PageField {
  Layout::Field::Shows shows;
  Layout::NumberFormat format = Layout::NumberFormat::none;
  std::string anchor = {};
};

struct FieldMeaning {
  std::optional<PageField> page;
  std::string link = {};  // that the result leads to
};
FieldMeaning ReadInstruction(StringRef instruction);

// A field that has begun. Its instruction doesn't show, its result does, and both may reach over paragraphs.
struct OpenField {
  std::string instruction = {};
  bool shows_result = false;
  FieldMeaning meaning = {};
  bool is_placed = false;  // the page's number stands where the result began
};

}  // namespace qox::OOXML
