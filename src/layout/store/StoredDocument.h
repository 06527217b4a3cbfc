// Documents as typed values under keys: to keep them, to compare them, and to read them again. Pictures and fonts
// travel inside. What several elements share is written once, under "Resources", and has its name in all other places.
#pragma once

#include "base/format/KeyValueSerializer.h"
#include "layout/document/FlowDocument.h"

namespace qox::Layout {

// Raises an error for a picture that can't be read, as a copy without it would be damaged.
void WriteDocument(const FlowDocument& document, KeyValueSerializerBase& into);
// Reads what a JsonSerializer wrote. Unknown elements and values of wrong types are skipped; raises an error for a text
// that is no document.
std::shared_ptr<FlowDocument> ReadDocument(StringRef json);

// What one element says of itself, without its children: all of it, also what is usual, so that two states can be
// compared by BinaryKeyValueSerializer::Diff. What is left of the older one is what undoes the change.
void WriteState(const Element& element, KeyValueSerializerBase& into);
void SetState(Element& element, StringRef json);

}  // namespace qox::Layout
