// The pages of a document as the object layer needs them: for the order in which objects are saved.
#pragma once

#include <vector>

namespace qox::SDF {

class DocImpl;
class Indirect;

// In their order; a damaged tree gives what it leads to, each page once.
std::vector<Indirect*> ListPages(DocImpl& doc);

}  // namespace qox::SDF
