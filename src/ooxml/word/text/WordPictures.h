// Pictures and text boxes in Word's text.
#pragma once

#include "layout/drawing/ContentHandler.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/drawing/objects/iDrawingHost.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Of w:drawing, w:pict or w:object
void BuildPictures(WordBuild& build, const Story& story, const XML::Node& node, Layout::Paragraph& into);

// For those who read one of these

std::shared_ptr<const Layout::ImageSource> GetImageSource(const Story& story, StringRef id);  // null: there is none
void BuildBoxText(WordBuild& build, const Story& story, const XML::Node& text, const WordTextLook& look,
                  Layout::Box& box);

}  // namespace qox::OOXML
