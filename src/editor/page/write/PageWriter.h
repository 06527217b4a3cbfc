// Brings changed items back into the content of their page.
#pragma once

#include "editor/page/PageItems.h"

namespace qox::PDF::Editor {

// What nobody changed is written as it was. After an error, the page is as before.
void WriteItems(const Page& page, const PageItems& items);

}  // namespace qox::PDF::Editor
