// Finds and removes what a document has besides what its readers see: data about it, hidden text and layers, attached
// files, and what acts by itself.
#pragma once

#include <array>
#include <utility>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum SanitizableContent : uint32_t {
  e_metadata = 1,
  e_actions = 2,  // scripts, too, and where bookmarks and links lead
  e_bookmarks = 4,
  e_hidden_layers = 8,
  e_search_indices = 16,
  e_embedded_content = 32,
  e_form_data = 64,       // fields and links: what they look like becomes part of their page
  e_markups = 128,        // all other annotations
  e_hidden_text = 256,    // in the colour of what lies behind it, or transparent
  e_occluded_text = 512,  // under something, or beyond the edges of its page
  e_all_content = 1023
};
// As the C interface calls them, in the order of a report
inline constexpr std::pair<const char*, SanitizableContent> kSanitizableContent[] = {
    {"Metadata", e_metadata},
    {"Actions", e_actions},
    {"Bookmarks", e_bookmarks},
    {"HiddenLayers", e_hidden_layers},
    {"SearchIndices", e_search_indices},
    {"EmbeddedContent", e_embedded_content},
    {"FormData", e_form_data},
    {"Markups", e_markups},
    {"HiddenText", e_hidden_text},
    {"OccludedText", e_occluded_text}};

uint32_t FindSanitizableContent(PDFDoc& doc);
// What was removed is in no byte of the next file: it is written anew, even when an update is asked for.
void Sanitize(PDFDoc& doc, uint32_t content = e_all_content);

}  // namespace qox::PDF
