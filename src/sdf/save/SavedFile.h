// How a document goes on with the file that it was saved to.
#pragma once

#include <memory>
#include <string>

#include "io/streams/Filter.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class Document;
class DocWriter;
class Indirect;

bool IsOwnFile(const Document& doc, const std::string& path);
void CopyToPath(Document& doc, const std::string& path);  // the document's file as it is

void ReOpen(Document& doc, std::unique_ptr<Filters::Filter> file);
void GoOnWith(Document& doc, std::unique_ptr<Filters::Filter> saved, DocWriter& writer);
void SetFileName(Document& doc, const UString& path);
// The signature was completed in the file, behind the document's back.
void ReadSignature(Document& doc, Indirect& dict, uint64_t position);

}  // namespace qox::SDF
