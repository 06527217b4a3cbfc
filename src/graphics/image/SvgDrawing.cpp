#include "graphics/image/SvgDrawing.h"

#include <cairo-pdf.h>
#include <librsvg/rsvg.h>

#include "base/core/Exception.h"
#include "graphics/image/CairoLock.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Img {
namespace {

constexpr double kPointsPerPixel = 0.75, kDotsPerInch = 96, kLargestSize = 14400 / kPointsPerPixel;

// Raises an error that tells what was wrong, if anything was.
void Check(bool is_good, GError* error) {
  if (is_good) return;
  const std::string message = error ? error->message : "unknown reason";
  if (error) g_error_free(error);
  QOX_FAIL("The SVG drawing can't be read: %s", message.c_str());
}

// Drawings without a size of their own are as large as the area that they show.
void FindSize(RsvgHandle* handle, double& width, double& height) {
  if (rsvg_handle_get_intrinsic_size_in_pixels(handle, &width, &height)) return;
  gboolean has_width, has_height, has_box;
  RsvgLength given_width, given_height;
  RsvgRectangle box;
  rsvg_handle_get_intrinsic_dimensions(handle, &has_width, &given_width, &has_height, &given_height, &has_box, &box);
  width = has_box ? box.width : 0;
  height = has_box ? box.height : 0;
}

// Sides that callers ask for take the others along.
void ApplySize(const SvgLook& look, double& width, double& height) {
  if (!(width > 0)) width = look.fallback_width > 0 ? look.fallback_width : look.width;
  if (!(height > 0)) height = look.fallback_height > 0 ? look.fallback_height : look.height;
  const double across = look.width > 0 ? look.width / width : 0, down = look.height > 0 ? look.height / height : 0;
  if (across > 0 || down > 0) {
    width *= across > 0 ? across : down;
    height *= down > 0 ? down : across;
  }
}

// A rule for the root lies below whatever the file says of its elements.
void SetFont(RsvgHandle* handle, const std::string& font) {
  if (font.empty()) return;
  QOX_REQUIRE(font.find_first_of("\"\\\n\r\f") == font.npos, "The name of the font has wrong characters");
  const std::string rule = "svg:root:not([font-family]):not([style]) { font-family: \"" + font + "\" }";
  GError* error = nullptr;
  Check(rsvg_handle_set_stylesheet(handle, reinterpret_cast<const guint8*>(rule.data()), rule.size(), &error), error);
}

}  // namespace

std::string ReadSvg(Filters::Filter& file) {
  constexpr std::string_view first = "< \t\r\n\xEF";  // or a byte order mark
  if (file.Size() == 0 || first.find(static_cast<char>(*file.Begin())) == first.npos) return {};
  const std::vector<unsigned char> bytes = Filters::ReadAll(file);
  std::string text(bytes.begin(), bytes.end());
  const bool is_svg = text.find("<svg") != text.npos && text.find("http://www.w3.org/2000/svg") != text.npos;
  return is_svg ? text : std::string();
}

SvgDrawing::SvgDrawing(StringRef file, const SvgLook& look) : m_handle(nullptr, g_object_unref) {
  GError* error = nullptr;
  RsvgHandle* const handle = rsvg_handle_new_from_data(file.Bytes(), file.size(), &error);
  Check(handle, error);
  m_handle.reset(handle);
  rsvg_handle_set_dpi(handle, kDotsPerInch);
  FindSize(handle, m_width, m_height);
  ApplySize(look, m_width, m_height);
  SetFont(handle, look.font);
  const bool has_size = m_width > 0 && m_height > 0 && m_width <= kLargestSize && m_height <= kLargestSize;
  QOX_REQUIRE(has_size, "The SVG drawing has no size");
}

std::string SvgDrawing::ConvertToPDF() const {
  const auto lock = LockCairo();
  std::string file;
  const auto write = [](void* to, const unsigned char* data, unsigned size) {
    static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(data), size);
    return CAIRO_STATUS_SUCCESS;
  };
  const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
      cairo_pdf_surface_create_for_stream(write, &file, m_width * kPointsPerPixel, m_height * kPointsPerPixel),
      [](cairo_surface_t* used) { cairo_surface_destroy(used); });
  const std::unique_ptr<cairo_t, void (*)(cairo_t*)> drawing(cairo_create(surface.get()),
                                                             [](cairo_t* used) { cairo_destroy(used); });
  const RsvgRectangle area{0, 0, m_width * kPointsPerPixel, m_height * kPointsPerPixel};
  GError* error = nullptr;
  Check(rsvg_handle_render_document(static_cast<RsvgHandle*>(m_handle.get()), drawing.get(), &area, &error), error);
  cairo_surface_finish(surface.get());
  QOX_REQUIRE(cairo_surface_status(surface.get()) == CAIRO_STATUS_SUCCESS, "The SVG drawing can't be drawn");
  return file;
}

}  // namespace qox::Img
