// Text with its reading above it, as in Japanese. Both stand in the line like one letter.
#pragma once

#include <functional>

#include "layout/elements/insets/Formula.h"
#include "ooxml/word/format/RunProperties.h"

namespace qox::OOXML {

// The style of a run's text
using ReadRubyStyle = std::function<std::shared_ptr<Layout::Style>(const XML::Node& run, StringRef text)>;

// Null when there is no reading, or when its text is more than letters.
std::unique_ptr<Layout::Formula> MakeRuby(const XML::Node& ruby, const ReadRubyStyle& read_style);

}  // namespace qox::OOXML
