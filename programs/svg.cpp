// Draws an SVG file as a page of PDF, for graphics/image/SvgDrawing.cpp. The library for it ends the program over some
// files, so this isn't done in the host. Nothing outside of the file is read.
//
//   svg WIDTH HEIGHT FALLBACK_WIDTH FALLBACK_HEIGHT FONT < drawing.svg
//
// The arguments are those of SvgLook. It writes the drawing's width and height in a line, then the page; or, with exit
// code 1, what is wrong.
#include <cairo-pdf.h>
#include <librsvg/rsvg.h>
#include <sys/resource.h>

#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

constexpr double kPointsPerPixel = 0.75, kDotsPerInch = 96, kLargestSize = 14400 / kPointsPerPixel;

struct Size {
  double width = 0, height = 0;
};

[[noreturn]] void Fail(const char* reason) {
  std::fputs(reason, stdout);
  std::fflush(stdout);
  std::_Exit(1);
}

void Check(bool is_good, const GError* error) {
  if (!is_good) Fail(error ? error->message : "unknown reason");
}

// Drawings without a size of their own are as large as the area that they show.
Size FindSize(RsvgHandle* handle) {
  Size size;
  if (rsvg_handle_get_intrinsic_size_in_pixels(handle, &size.width, &size.height)) return size;
  gboolean has_width, has_height, has_box;
  RsvgLength width, height;
  RsvgRectangle box;
  rsvg_handle_get_intrinsic_dimensions(handle, &has_width, &width, &has_height, &height, &has_box, &box);
  return has_box ? Size{box.width, box.height} : Size();
}

// Sides that callers ask for take the others along.
Size ApplyWish(Size size, Size wish, Size fallback) {
  if (!(size.width > 0)) size.width = fallback.width > 0 ? fallback.width : wish.width;
  if (!(size.height > 0)) size.height = fallback.height > 0 ? fallback.height : wish.height;
  const double across = wish.width > 0 ? wish.width / size.width : 0,
               down = wish.height > 0 ? wish.height / size.height : 0;
  if (across > 0 || down > 0) {
    size.width *= across > 0 ? across : down;
    size.height *= down > 0 ? down : across;
  }
  return size;
}

// A rule for the root lies below whatever the file says of its elements.
void SetFont(RsvgHandle* handle, const std::string& font) {
  if (font.empty()) return;
  if (font.find_first_of("\"\\\n\r\f") != font.npos) Fail("The name of the font has wrong characters");
  const std::string rule = "svg:root:not([font-family]):not([style]) { font-family: \"" + font + "\" }";
  GError* error = nullptr;
  const auto* bytes = reinterpret_cast<const guint8*>(rule.data());
  Check(rsvg_handle_set_stylesheet(handle, bytes, rule.size(), &error), error);
}

std::string ReadInput() {
  std::string file;
  char buffer[1 << 16];
  while (const size_t size = std::fread(buffer, 1, sizeof buffer, stdin)) file.append(buffer, size);
  return file;
}

void Draw(RsvgHandle* handle, Size size) {
  const RsvgRectangle area{0, 0, size.width * kPointsPerPixel, size.height * kPointsPerPixel};
  const auto write = [](void*, const unsigned char* data, unsigned count) {
    return std::fwrite(data, 1, count, stdout) == count ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
  };
  cairo_surface_t* const surface = cairo_pdf_surface_create_for_stream(write, nullptr, area.width, area.height);
  cairo_t* const drawing = cairo_create(surface);
  GError* error = nullptr;
  Check(rsvg_handle_render_document(handle, drawing, &area, &error), error);
  cairo_destroy(drawing);
  cairo_surface_finish(surface);
  if (cairo_surface_status(surface) != CAIRO_STATUS_SUCCESS) Fail("It can't be drawn");
}

// A small file can ask for any amount of both.
void LimitMemoryAndTime() {
#ifndef __SANITIZE_ADDRESS__  // it reserves more than any machine has
  const rlimit memory = {1 << 30, 1 << 30};
  setrlimit(RLIMIT_AS, &memory);
#endif
  const rlimit time = {10, 10}, no_core = {0, 0};
  setrlimit(RLIMIT_CPU, &time);
  setrlimit(RLIMIT_CORE, &no_core);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 6) Fail("Wrong arguments");
  LimitMemoryAndTime();
  if (!std::freopen("/dev/null", "w", stderr)) return 2;  // warnings would get into the page
  const auto number = [&](int place) { return std::strtod(arguments[place], nullptr); };
  const std::string file = ReadInput();
  GError* error = nullptr;
  RsvgHandle* const handle =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(file.data()), file.size(), &error);
  Check(handle, error);
  rsvg_handle_set_dpi(handle, kDotsPerInch);
  const Size size = ApplyWish(FindSize(handle), {number(1), number(2)}, {number(3), number(4)});
  SetFont(handle, arguments[5]);
  if (!(size.width > 0 && size.height > 0 && size.width <= kLargestSize && size.height <= kLargestSize))
    Fail("It has no size");
  std::printf("%.17g %.17g\n", size.width, size.height);
  Draw(handle, size);
  std::fflush(stdout);
  std::_Exit(0);  // tidying up takes as long as drawing
}
