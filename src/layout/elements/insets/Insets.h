// What stands in lines besides text.
#pragma once

#include <functional>
#include <optional>

#include "layout/drawing/ContentHandler.h"
#include "layout/model/LayoutElement.h"
#include "layout/numbering/Numbering.h"
#include "layout/styles/Style.h"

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
  Unit raise = 0;                     // above the baseline
  std::string link;                   // where it leads to; empty: nowhere
  std::string text;                   // for those who can't see it
  bool is_decorative = false;         // nobody needs to be told of it
  std::shared_ptr<Style> underlined;  // with a line below, as text of this style has; null: without
};

// A place that links lead to.
class Anchor final : public Element {
public:
  static constexpr Kind kKind = Kind::anchor;
  explicit Anchor(std::string anchor_name, std::string listed_as = {})
      : Element(kKind), name(std::move(anchor_name)), title(std::move(listed_as)) {}

  std::string name;
  std::string title;  // among the bookmarks in the outline; empty: it isn't there
};

// What headers may show of the page where it stands, and of those behind it up to the next one with its name.
class RunningText final : public Element {
public:
  static constexpr Kind kKind = Kind::running_text;
  RunningText(std::string given_name, std::string shown)
      : Element(kKind), name(std::move(given_name)), text(std::move(shown)) {}

  std::string name, text;
  bool shows_number = false;  // that of its paragraph, instead of the text
};

// Text that only the page tells, or the number of the note that it stands in.
class Field final : public Element {
public:
  static constexpr Kind kKind = Kind::field;
  enum class Shows : uint8_t {
    page,
    page_count,
    section_page_count,
    page_of_anchor,
    note_number,
    running_text,
    fitted_number,  // `otherwise`, with as many of its digits as there is room for
    computed
  };
  // Gives the text of another field, as it is where this one stands.
  using Show = std::function<std::string(const Field&)>;
  Field(Shows what, std::shared_ptr<Style> given_style) : Element(kKind), shows(what), style(std::move(given_style)) {}

  Shows shows;
  std::shared_ptr<Style> style;              // never null
  NumberFormat format = NumberFormat::none;  // none: that of the section
  std::string anchor;                        // or the name of a running text
  std::string otherwise;                     // for what can't be known; or the number to fit
  bool takes_last = false;                   // of the running texts on a page, else the first
  // From the texts of others; null, or gives nothing: `otherwise`
  std::function<std::optional<std::string>(const Show&)> compute;
};

// A line across the text, such as that between a page and its notes.
class Rule final : public Element {
public:
  static constexpr Kind kKind = Kind::rule;
  explicit Rule(Unit given_length) : Element(kKind), length(given_length) {}

  Unit length;  // at most that of a line of text
};

// Ends a line. The next one stands below all that floats on these sides.
class LineBreak final : public Element {
public:
  static constexpr Kind kKind = Kind::line_break;
  LineBreak(bool left, bool right) : Element(kKind), clears_left(left), clears_right(right) {}

  bool clears_left, clears_right;
};

}  // namespace qox::Layout
