// Drawings of sheets in the older language, as far as somebody points to them: pictures of objects and headers.
#pragma once

#include "ooxml/sheet/objects/SheetAnchor.h"

namespace qox::Sheets {

struct OldPicture {
  const opc::Part* part;  // whose relationships have the id
  StringRef id;
  SheetAnchor anchor;
};

std::map<uint32_t, OldPicture> ReadOldPictures(const XML::Node& sheet, const opc::Part& part);  // by their numbers

// Of a header or footer, by its side: "L", "C" or "R". Null: it has none.
struct HeaderPicture {
  std::shared_ptr<const Layout::ImageSource> source;
  Layout::Vec size;
};
std::optional<HeaderPicture> FindHeaderPicture(const Worksheet& sheet, char side, bool is_footer);

// The text of a dialog
std::string FindDialogText(const Worksheet& sheet);

}  // namespace qox::Sheets
