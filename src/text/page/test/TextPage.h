// A page of 600 x 800 with the text of its content. Font /F is Helvetica, /H has three Hebrew letters for "ABC",
// and for "D" a vowel without a width.
#pragma once

#include <string>

#include "base/text/Unicode.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Text {

struct TextPage : TextObjects {
  explicit TextPage(const std::string& content, uint32_t options = 0, bool right_to_left = false,
                    const char* zones = "") {
    const std::string page =
        "<</Type /Page /MediaBox [0 0 600 800] /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont "
        "/Helvetica /Encoding /WinAnsiEncoding>> /H <</Type /Font /Subtype /Type1 /BaseFont /Helvetica /FirstChar 65 "
        "/Widths [500 500 500 0] /Encoding "
        "<</Differences [65 /afii57664 /afii57665 /afii57666 /afii57798]>> >> >> >> >>";
    SDF::Obj* dictionary = Make(page);
    dictionary->Put("Contents", doc->CreateIndirectStream(content.data(), content.size(), nullptr));
    extractor.right_to_left = right_to_left;
    extractor.zones = zones;
    extractor.Begin(Page(dictionary), nullptr, options);
  }
  std::string Get(bool dehyphenate = false) const {
    return Uni::FromUTF16Native(extractor.GetAsText(dehyphenate).Body());
  }

  TextExtractor extractor;
};

}  // namespace qox::PDF::Text
