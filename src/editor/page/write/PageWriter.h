// Brings changed items back into the content of their page.
#pragma once

#include "editor/page/PageItems.h"
#include "editor/page/write/OwnObjects.h"

namespace qox::PDF::Editor {

// What nobody changed is written as it was. After an error, the page has to get its old content and resources back.
void WriteItems(const Page& page, const PageItems& items, OwnObjects& objects);

}  // namespace qox::PDF::Editor
