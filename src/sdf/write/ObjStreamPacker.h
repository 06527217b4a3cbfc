// Decides which objects go into object streams, and which go together: those of a page next to each other, so that a
// reader of the page needs few streams.
#pragma once

#include <vector>

namespace qox::SDF {

class Document;
class Indirect;
class Obj;

using ObjStreamGroups = std::vector<std::vector<Indirect*>>;
constexpr size_t kMostInObjStream = 100;

// Streams can't be, and signatures must lie in the open.
bool MayBePacked(const Obj& value);

// Never streams, pages, signatures or `encrypt`, the dictionary that tells how to decrypt the rest.
ObjStreamGroups PlanObjStreams(Document& doc, const Indirect* encrypt);

}  // namespace qox::SDF
