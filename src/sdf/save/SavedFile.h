// How a document goes on with the file that it was saved to.
#pragma once

#include <memory>
#include <string>

#include "io/streams/Filter.h"

namespace qox {
class UString;
}

namespace qox::SDF {

class DocImpl;
class DocWriter;
class Indirect;

bool IsOwnFile(const DocImpl& doc, const std::string& path);
void CopyToPath(DocImpl& doc, const std::string& path);  // the document's file as it is

void ReOpen(DocImpl& doc, std::unique_ptr<Filters::Filter> file);
void GoOnWith(DocImpl& doc, std::unique_ptr<Filters::Filter> saved, DocWriter& writer);
void SetFileName(DocImpl& doc, const UString& path);
// The signature was completed in the file, behind the document's back.
void ReadSignature(DocImpl& doc, Indirect& dict, uint64_t position);

}  // namespace qox::SDF
