// What stands in lines besides text.
#pragma once

#include "layout/drawing/ContentHandler.h"
#include "layout/model/LayoutElement.h"

namespace qox::Layout {

// A picture that stands on the baseline like a letter.
class Image final : public Element {
public:
  static constexpr Kind kKind = Kind::image;
  Image(std::shared_ptr<const ImageSource> source, Vec size) : Element(kKind) {
    picture.source = std::move(source);
    picture.area = {0, 0, size.x, size.y};
  }

  Picture picture;
};

// A place that links lead to.
class Anchor final : public Element {
public:
  static constexpr Kind kKind = Kind::anchor;
  explicit Anchor(std::string anchor_name) : Element(kKind), name(std::move(anchor_name)) {}

  std::string name;
};

}  // namespace qox::Layout
