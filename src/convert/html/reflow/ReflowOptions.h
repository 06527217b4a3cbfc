// What callers choose when the text of a page flows anew.
#pragma once

#include <string>

namespace qox::HTML {

struct ReflowOptions {
  bool shows_images = false;
  bool hides_page_images = false;            // those that fill the page
  bool hides_images_under_text = false;      // visible or not
  bool hides_images_under_invisible = true;  // text, which mostly is what stands in a scan
  bool drops_text_over_images = false;
  bool shows_marks = true;  // highlights and the like
  bool has_boxes = false;   // of tables and recognized zones, as attributes
  std::string empty_message = "This page doesn't contain reflowable text";
  std::string failure_message = "Could not reflow this page";
  std::string font_family;  // in place of all fonts
  std::string styles;       // further rules, in CSS
};

}  // namespace qox::HTML
