// A page for places in the page tree where there is none. Nobody can change it.
#pragma once

namespace qox::SDF {

class Document;
class Obj;

Obj* GetDummyPage(Document& doc);

}  // namespace qox::SDF
