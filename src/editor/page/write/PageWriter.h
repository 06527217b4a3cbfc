// Brings changed items back into the content of their page.
#pragma once

#include "editor/page/PageItems.h"
#include "editor/page/write/OwnObjects.h"
#include "editor/page/write/TextEdits.h"

namespace qox::PDF::Editor {

// What nobody changed is written as it was. After an error, the page has to get its old content and resources back.
// Without items, only its text changes.
void WriteItems(const Page& page, const PageItems* items, const TextEdits& texts, OwnObjects& objects);

}  // namespace qox::PDF::Editor
