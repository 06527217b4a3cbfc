// Saving a document. It reads from what was saved then; a pipe or a device gets a copy only.
#pragma once

#include <cstdint>
#include <span>

#include "base/core/StringRef.h"
#include "io/streams/Filter.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class Document;

// The header, "%PDF-1.7" or the like, is for a file that is written anew.
void SaveToPath(Document& doc, const UString& path, uint32_t flags, StringRef header);
std::span<const unsigned char> SaveToBuffer(Document& doc, uint32_t flags,
                                            StringRef header);  // valid until the next save
// Writes from where the filter stands, which stays the caller's.
void SaveToFilter(Document& doc, Filters::Filter& output, uint32_t flags = 1, StringRef header = "%PDF-1.7");

// For documents that grow beyond the memory: an update of the document's file, or of one without a name that it gets.
// The objects from this number on are read from there when somebody needs them; what stands in them is new then.
void MoveToDisk(Document& doc, uint64_t first);

// Writes only what an update would append, into a file of its own or behind what that has from before. The document
// then needs both files. False when there is nothing to write, or when the document must be saved in full.
bool SaveIncrementalData(Document& doc, const UString& path);  // of a folder: the file is called like the document's

bool CanSaveToPath(const UString& path);
// Whether the file still has what the document knows of, and all of it can be read.
bool CheckIntegrity(Document& doc);

}  // namespace qox::SDF
