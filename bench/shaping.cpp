// bench_shaping FONT [TEXT]: a megabyte of text, shaped by the library and by HarfBuzz alone
#include <hb.h>

#include <fstream>
#include <iterator>
#include <string>

#include "Ratio.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/TextShaper.h"

using namespace qox;

// Shapes the same text with TextShaper and with plain HarfBuzz calls, and prints the ratio of the
// times. The text is a built-in sentence or a file's content, doubled until it has at least a
// million bytes. Fonts are loaded once, before the timing. The direction is guessed once in
// advance, too, since TextShaper is told it.
int main(int argc, char** argv) {
  if (argc < 2) return 1;
  std::string text = "Office affine fjord AVATAR \"quoted\" the quick brown fox jumps over the lazy dog. ";
  if (argc > 2) {
    std::ifstream file(argv[2], std::ios::binary);
    text.assign(std::istreambuf_iterator<char>(file), {});
  }
  // An empty text, also from a file that can't be read, would stay empty when doubled, and the
  // loop below would never end.
  if (text.empty()) return 1;
  while (text.size() < 1000000) text += std::string(text);

  FT::FreeTypeLibrary library;
  FT::FaceRequest request;
  request.data_name = argv[1];
  const auto face = library.GetFace(request, {}, {12 * 64, 72});
  if (!face) return 1;
  TextShaper shaper;

  hb_blob_t* blob = hb_blob_create_from_file(argv[1]);
  hb_face_t* tables = hb_face_create(blob, 0);
  hb_font_t* font = hb_font_create(tables);
  hb_buffer_t* buffer = hb_buffer_create();
  hb_feature_t feature;  // the one of the library's that is usually off
  hb_feature_from_string("dlig", -1, &feature);
  // This first filling only serves to find the direction. The timed action fills the buffer anew.
  hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, -1);
  hb_buffer_guess_segment_properties(buffer);
  const bool right_to_left = hb_buffer_get_direction(buffer) == HB_DIRECTION_RTL;
  PrintRatio(
      "shaping", [&] { shaper.Shape(text, *face, {.right_to_left = right_to_left}); },
      [&] {
        // hb_shape replaces the characters in the buffer with glyphs, so each run needs the text
        // again. Clearing also drops the direction and script, which must then be guessed again.
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, -1);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(font, buffer, &feature, 1);
      });
  hb_buffer_destroy(buffer);
  hb_font_destroy(font);
  hb_face_destroy(tables);
  hb_blob_destroy(blob);
}
