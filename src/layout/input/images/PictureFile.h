// Pictures that documents name.
#pragma once

#include <string>

#include "layout/drawing/ContentHandler.h"

namespace qox::Layout {

struct PictureFile {
  std::shared_ptr<const ImageSource> source;
  Vec pixels;  // upright, if it is a photo that says how it was taken
};

// `name` is a path or a web address. Relative paths count from the folder, or else from the working folder. Without a
// source when there is no such file, or when it is none of a picture.
PictureFile FindPictureFile(StringRef name, StringRef folder, bool may_download);

}  // namespace qox::Layout
