// Updates: the bytes of a file stay, and a section with what changed comes behind them.
#pragma once

#include <cstdint>
#include <memory>

#include "io/streams/Filter.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class Document;

void UpdateFile(Document& doc, const UString& path, uint32_t flags);
// The document's file with room behind it.
std::unique_ptr<Filters::Filter> StageUpdate(Document& doc, std::unique_ptr<Filters::Filter> room);

// Which save is possible: takes the flags of an update off where only a whole file will do, or raises an error.
void ConfirmIncremental(Document& doc, uint32_t& flags);

}  // namespace qox::SDF
