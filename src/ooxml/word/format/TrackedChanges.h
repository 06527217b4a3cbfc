// How changes that nobody has accepted yet show in the text.
#pragma once

#include "layout/styles/ListStyle.h"
#include "ooxml/word/format/Authors.h"
#include "ooxml/word/format/RunProperties.h"

namespace qox::OOXML {

bool IsChange(XML::Name name);     // w:ins, w:del, w:moveTo or w:moveFrom
bool IsRemoval(XML::Name change);  // one of them: its text is there no more, once all changes count

// Whether the end of a paragraph or the row of a table was removed
bool IsRemoved(const XML::Node* properties);  // may be null

// What has become of a list item, by the properties of its paragraph, which may be null
void SetItemChange(Authors& authors, const XML::Node& change, Layout::ItemChange kind, Layout::ListItem& item);
void SetItemChange(Authors& authors, const XML::Node* properties, Layout::ListItem& item);

// Marks a run that stands in a change.
void ShowChange(Authors& authors, const XML::Node& change, RunProperties& run);

}  // namespace qox::OOXML
