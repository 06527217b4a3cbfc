// Placeholders: shapes of a slide that take what they don't say from shapes of its layout and master.
#pragma once

#include "io/schema/Node.h"

namespace qox::Slides {

// What a placeholder is for. A master has one of each.
enum class PlaceholderRole : uint8_t { content, title, date, footer, header, number };

struct Placeholder {
  PlaceholderRole role = PlaceholderRole::content;
  XML::Token type{};  // of content: a text, a picture ...
  std::optional<uint32_t> index;
};

Placeholder ReadPlaceholder(const XML::Node& placeholder);  // p:ph

// How well a shape of the layout suits a placeholder of the slide; 0: not at all
int RateMatch(const Placeholder& of_layout, const Placeholder& of_slide);

}  // namespace qox::Slides
