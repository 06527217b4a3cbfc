// HTML whose paragraphs flow, out of a PDF file: a program of others makes it.
//
// The options are a dictionary, or null: the numbers PAGE_FROM, PAGE_TO, IMAGE_DPI, JPEG_QUALITY and FILE_TIMEOUT
// (seconds), the texts TITLE, PASSWORD and OCRED ("IMAGE", "TEXT", "ALWAYS" or "IMAGE+TEXT"), and the booleans
// PREFER_JPEG, SIMPLE_LISTS, CONNECT_HYPHENS, DISABLE_VERTICAL_SPLIT, EMBED_IMAGES (true) and NO_PAGE_WIDTH.
#pragma once

#include "base/text/UString.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF {

void WriteReflowedHtml(const UString& pdf, const UString& to, const SDF::Obj* options);

}  // namespace qox::PDF
