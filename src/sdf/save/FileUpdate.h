// Updates: the bytes of a file stay, and a section with what changed comes behind them.
#pragma once

#include <cstdint>
#include <memory>

#include "io/streams/Filter.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class DocImpl;

void UpdateFile(DocImpl& doc, const UString& path, uint32_t flags);
// The document's file with room behind it.
std::unique_ptr<Filters::Filter> StageUpdate(DocImpl& doc, std::unique_ptr<Filters::Filter> room);

// Which save is possible: takes the flags of an update off where only a whole file will do, or raises an error.
void ConfirmIncremental(DocImpl& doc, uint32_t& flags);

}  // namespace qox::SDF
