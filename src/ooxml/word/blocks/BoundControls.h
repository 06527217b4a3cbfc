// Content controls whose text stands in the data of the document: custom XML, or what it says of itself.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// The innermost one around the run whose data can be read; null: there is none, so the run keeps its text.
const XML::Node* FindBoundControl(WordBuild& build, const XML::Node& run);

// The text for the first run of the control. Later runs get none.
std::optional<BoundText> TakeBoundText(WordBuild& build, const XML::Node& control);

// How many elements of the data the control stands for, and the path to them; nothing without such data
struct BoundItems {
  std::string path;
  uint32_t count;
};
std::optional<BoundItems> CountBoundItems(WordBuild& build, const XML::Node& control,
                                          const std::vector<DataItem>& items);

// The controls in the node are read anew when they are met again.
void ForgetBoundControls(WordBuild& build, const XML::Node& node);

}  // namespace qox::OOXML
