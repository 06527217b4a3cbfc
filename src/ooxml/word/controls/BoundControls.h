// Content controls whose text stands in the data of the document: custom XML, or what it says of itself.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/input/images/PictureFile.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Which of several elements of the data counts, instead of the first one
struct DataItem {
  std::string path;
  uint32_t number;
};
std::vector<DataItem>& GetDataItems(WordBuild& build);  // in the row in hand, the outermost one first

// The text instead of all runs of a content control, and the font where it is a symbol
struct BoundText {
  std::string text = {};
  std::string font = {};
  const XML::Node* format = nullptr;  // instead of that of the first run
};

// The innermost one around the run whose data can be read; null: there is none, so the run keeps its text.
const XML::Node* FindBoundControl(WordBuild& build, const XML::Node& run);

// The text for the first run of the control. Later runs get none.
std::optional<BoundText> TakeBoundText(WordBuild& build, const XML::Node& control);

// The picture that a control has for the drawing in it. Its first drawing takes it; later ones get none.
Layout::PictureFile TakeBoundPicture(WordBuild& build, const XML::Node& drawing);

// The innermost one with a name around the paragraph
Layout::Rare<Layout::NamedPart> FindNamedControl(const XML::Node& paragraph);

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
