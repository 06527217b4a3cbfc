// A page for places in the page tree where there is none. Nobody can change it.
#pragma once

namespace qox::SDF {

class DocImpl;
class Obj;

Obj* GetDummyPage(DocImpl& doc);

}  // namespace qox::SDF
