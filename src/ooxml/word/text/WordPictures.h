// Pictures and text boxes in Word's text.
#pragma once

#include "layout/drawing/ContentHandler.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Of w:drawing, w:pict or w:object
void BuildPictures(WordBuild& build, const Story& story, const XML::Node& node, Layout::Paragraph& into);

// For those who read one of these

std::shared_ptr<const Layout::ImageSource> GetImageSource(const Story& story, StringRef id);  // null: there is none
// The colour is that of text that has none of its own.
void BuildBoxText(WordBuild& build, const Story& story, const XML::Node& text, Layout::Box& box,
                  std::optional<uint32_t> color = {});

}  // namespace qox::OOXML
