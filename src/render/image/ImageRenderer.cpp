#include "render/image/ImageRenderer.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/sys/LongWork.h"
#include "graphics/vector/ScanlineBoolean.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "pdf/content/Element.h"
#include "pdf/image/Image.h"
#include "render/image/DrawSlices.h"
#include "render/image/ImageSinks.h"
#include "render/image/MixRows.h"
#include "render/image/NarrowRows.h"
#include "render/image/PictureStore.h"
#include "render/image/ReducedRows.h"
#include "render/image/TurnedRenderer.h"
#include "render/image/UprightRenderer.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

namespace {

// What is this close to an upright picture, or to one turned by 90 degrees, is one.
void RemoveNoise(Matrix2D& m) {
  constexpr double kNoise = 1. / 65536;
  const auto is_noise = [](double x) { return std::abs(x) < kNoise; };
  if (is_noise(m.m_a) && is_noise(m.m_d)) {
    m.m_a = m.m_d = 0;
  } else if (is_noise(m.m_b) && is_noise(m.m_c)) {
    m.m_b = m.m_c = 0;
  }
}

// The pixels that the quad meets, as far as they lie in the clip
PixelBox GetBox(const Quad& quad, const Rect& clip) { return PixelsOf(BoxOf(quad)).Intersected(PixelsOf(clip)); }

double GetArea(const Quad& q) {
  return (std::abs(Cross(q[1] - q[0], q[2] - q[0])) + std::abs(Cross(q[2] - q[0], q[3] - q[0]))) / 2;
}

ScanlineStorage GetShape(const Quad& corners, const PixelBox& box, const ScanlineStorage* clip) {
  ScanlineRasterizer outline;
  outline.Reset(box.ToRect());
  for (const Point corner : corners) outline.LineTo(corner.x, corner.y);
  outline.Close();
  return clip ? Intersect(outline, *clip) : ScanlineStorage(outline);
}

// From rows and columns, counted from the top left, to the page
Matrix2D GetSampleMatrix(const Matrix2D& m, const CachedImage& image) {
  return m * Matrix2D(1. / image.Width(), 0, 0, -1. / image.Height(), 0, 1);
}

Sampling ChooseSampling(const CachedImage& image, const Matrix2D& to_page, const ImageOptions& options) {
  const SampleSides sides(to_page);
  // Reduced in one direction only, as bar codes of a single row: no bar may get lost.
  if (sides.shorter < 0.5 && sides.longer > 2 * sides.shorter) return Sampling::mean;
  const bool may_be_smooth = options.is_smooth && image.IsInterpolated();
  if (!may_be_smooth && (sides.longer > 2 || (sides.longer > 1 && !options.is_smooth && image.IsBilevel())))
    return Sampling::nearest;
  return options.is_high_quality && sides.longer < 1 ? Sampling::mean : Sampling::smooth;
}

// How often rows can be halved in front of a mean, which has enough to do with some ten samples.
uint32_t CountNarrowings(const Matrix2D& to_page, uint32_t halvings) {
  const double size = std::ldexp(std::hypot(to_page.m_a, to_page.m_b), static_cast<int>(halvings));
  const double samples = 1 / std::max(size, 1e-6);  // that a pixel covers
  return static_cast<uint32_t>(std::max(0., std::floor(std::log2(samples / 8))));
}

// Rows of an image, at the size from which they are drawn, and where they belong
struct Source {
  std::unique_ptr<ImageRows> rows;
  ImageLayout layout;
  ImageLevels levels;
  Matrix2D to_page;
  PictureKey key;
  KeptRows* kept = nullptr;  // the rows, if they are to be kept
};

// Some of the halvings are those that the image can do itself.
std::unique_ptr<ImageRows> OpenRows(CachedImage& image, uint32_t halvings, uint32_t narrowings) {
  const uint32_t own_halvings = std::min(halvings, image.MostHalvings());
  std::unique_ptr<ImageRows> rows = image.TakeRows(own_halvings);
  ImageLayout layout{Halved(image.Width(), own_halvings), Halved(image.Height(), own_halvings), image.SampleSize()};
  if (narrowings) {
    rows = std::make_unique<NarrowRows>(std::move(rows), layout.width, layout.sample_size, narrowings);
    layout.width = Halved(layout.width, narrowings);
  }
  if (halvings == own_halvings) return rows;
  return std::make_unique<ReducedRows>(std::move(rows), layout, halvings - own_halvings);
}

// What was kept of the picture, or it is read, and kept if there is room
void FindRows(CachedImage& image, uint32_t halvings, uint32_t narrowings, Source& source) {
  const size_t row_size = size_t{source.layout.width} * static_cast<size_t>(source.layout.sample_size);
  std::shared_ptr<KeptPicture> picture;
  if (image.Key().document) {
    source.key = image.Key();
    source.key.halvings = halvings;
    source.key.narrowings = narrowings;
    picture = PictureStore::Instance().Take(source.key, uint64_t{row_size} * source.layout.height);
  }
  if (!picture) {
    source.rows = OpenRows(image, halvings, narrowings);
    return;
  }
  if (picture->samples.empty() && !picture->rest) picture->rest = OpenRows(image, halvings, narrowings);
  auto kept = std::make_unique<KeptRows>(std::move(picture), row_size, source.layout.height);
  source.kept = kept.get();
  source.rows = std::move(kept);
}

Source Open(CachedImage& image, const Matrix2D& matrix, Sampling sampling) {
  Source source{nullptr, {image.Width(), image.Height(), image.SampleSize()}, {}, GetSampleMatrix(matrix, image), {}};
  ImageLayout& layout = source.layout;
  ImageLevels& levels = source.levels;
  levels = ChooseLevels(layout, source.to_page, sampling);
  const uint32_t halvings = std::exchange(levels.fine, 0);
  levels.coarse -= halvings;
  const uint32_t narrowings =
      sampling == Sampling::mean ? CountNarrowings(source.to_page, std::min(halvings, image.MostHalvings())) : 0;
  source.to_page.Scale(std::ldexp(1, static_cast<int>(halvings + narrowings)),
                       std::ldexp(1, static_cast<int>(halvings)));
  layout.width = Halved(layout.width, halvings + narrowings);
  layout.height = Halved(layout.height, halvings);
  FindRows(image, halvings, narrowings, source);
  return source;
}

// A colour key is no mask of its own: it is part of the picture's rows.
SDF::Obj* FindMask(const Element& element) {
  SDF::Obj* const soft_mask = element.GetSoftMask();
  if (soft_mask && soft_mask->IsStream()) return soft_mask;
  SDF::Obj* const mask = element.GetMask();
  return mask && mask->IsStream() ? mask : nullptr;
}

// The colour with which the picture was mixed already, by its soft mask
std::optional<SpanColor> FindMatte(const SDF::Obj* mask, const ColorSpace& space, const PixFmt& pixels) {
  const SDF::Obj* const matte = SDF::FindArray(mask, "Matte");
  if (!matte || !space) return std::nullopt;
  ColorPt color;
  color.SetColorantNum(space.GetComponentNum());
  for (size_t i = 0; i < matte->Size(); ++i) {
    if (!matte->GetAt(i)->IsNumber()) return std::nullopt;
    if (i < static_cast<size_t>(space.GetComponentNum())) color[static_cast<int>(i)] = matte->GetAt(i)->GetNumber();
  }
  SpanColor result{};
  pixels.ResolveColor(space, color, 1, result.data());
  return result;
}

Overprint GetOverprint(const GState& state) { return {state.GetFillOverprint(), state.GetOverprintMode()}; }

struct ColorGuard {
  PixFmt& pixels;
  ~ColorGuard() { pixels.ResetColor(); }
};

}  // namespace

struct ImageRenderer::DrawnPlace {
  Matrix2D matrix;  // from the unit square
  Quad quad;
  PixelBox box;
  PixelBox visible;  // what is there of it
};

void ImageRenderer::Draw(CachedImage& image, const DrawnPlace& place, const ScanlineStorage* clip, ImageSink& sink) {
  if (image.Width() == 0 || image.Height() == 0) return;
  const Sampling sampling = ChooseSampling(image, GetSampleMatrix(place.matrix, image), m_options);
  const Source source = Open(image, place.matrix, sampling);
  const auto draw = [&](ImageSliceRenderer& renderer) {
    const LongWork::Scope scope(m_page.GetCancelFlag());
    try {
      DrawSlices(*source.rows, source.layout, source.levels, renderer, [this] { return m_page.IsCancelled(); });
    } catch (const LongWork::Left&) {  // it is decoded when the page is drawn again
    }
  };
  const Matrix2D to_picture = source.to_page.Inverse();
  const bool is_upright = source.to_page.m_b == 0 && source.to_page.m_c == 0;
  if (is_upright && sampling != Sampling::mean) {
    UprightRenderer renderer(sink, to_picture, source.layout.sample_size, place.visible, clip, sampling);
    draw(renderer);
  } else {
    // Upright pictures fill whole pixels, so that none shows between strips of one picture.
    const ScanlineStorage shape = GetShape(is_upright ? ToQuad(place.box.ToRect(), {}) : place.quad, place.box, clip);
    if (shape.IsEmpty()) return;
    TurnedRenderer renderer(sink, to_picture, source.layout.sample_size, shape, place.visible, sampling);
    draw(renderer);
  }
  if (!source.rows->Error().empty()) m_page.ReportError(source.rows->Error().c_str());
  if (source.kept) source.kept->Keep(source.key, m_page.IsCancelled());
}

void ImageRenderer::DrawStencil(Element& element, CachedImage& image, const DrawnPlace& place) {
  PixFmt& pixels = m_page.Pixels();
  const GState& state = element.GetGState();
  const ColorSpace& space = state.GetFillColorSpace();
  if (space.GetType() != ColorSpace::e_pattern) {
    StencilSink sink(pixels, pixels.UseColor(space, state.GetFillColor(), 1, GetOverprint(state)));
    return Draw(image, place, m_page.GetClipMask(), sink);
  }
  MaskPlane plane(place.visible);
  Draw(image, place, nullptr, plane);
  const PixFmt::StateGuard guard(pixels);
  PaintState& paint = pixels.Paint();
  if (paint.soft_mask) plane.Multiply(*paint.soft_mask, paint.outside_mask);
  paint.soft_mask = plane.GetCovers();
  paint.outside_mask = 0;
  m_page.FillPattern(element, place.quad);
}

void ImageRenderer::DrawPicture(Element& element, const DrawnPlace& place) {
  std::optional<MaskPlane> mask;
  SDF::Obj* const mask_object = FindMask(element);
  if (mask_object) {
    CachedImage image{Image(mask_object)};
    Draw(image, place, nullptr, mask.emplace(place.visible));
    if (m_page.IsCancelled()) return;
  }

  PixFmt& pixels = m_page.Pixels();
  // JPEG 2000 data may bring colours of their own.
  const Image object(element.GetXObject());
  const bool is_jpx = element.GetXObject() && object.GetCompression() == Image::e_jpx;
  const ImageBase& source = is_jpx ? static_cast<const ImageBase&>(object) : element;
  const ColorSpace space = source.GetImageColorSpace();
  const GState& state = element.GetGState();
  pixels.UseColorSpace(space, GetOverprint(state));
  CachedImage image =
      m_options.draws_black_boxes
          ? CachedImage::Black()
          : CachedImage(source, pixels.Target().components, pixels.SpotComponentCount(space), state.GetTransferFunct());
  if (image.IsInvisible()) return;
  PictureSink sink(pixels, image, mask ? &*mask : nullptr, FindMatte(mask_object, space, pixels));
  Draw(image, place, m_page.GetClipMask(), sink);
}

void ImageRenderer::RenderImage(const Matrix2D& device, Element& element) {
  DrawnPlace place;
  place.matrix = device * element.GetCTM();
  RemoveNoise(place.matrix);
  place.quad = ToQuad(Rect(0, 1, 1, 0), place.matrix);
  m_page.HintQuad(place.quad);
  place.box = GetBox(place.quad, m_page.ClipRect());
  PixFmt& pixels = m_page.Pixels();
  place.visible = place.box.Intersected(pixels.State().clip);
  if (place.visible.IsEmpty() || !(GetArea(place.quad) > 0)) return;

  const PixFmt::StateGuard guard(pixels);
  const ColorGuard color_guard{pixels};
  const GState& state = element.GetGState();
  PaintState& paint = pixels.Paint();
  paint.const_alpha = static_cast<uint8_t>(std::clamp(state.GetFillOpacity(), 0., 1.) * 255);
  paint.colors_have_alpha = false;
  paint.alpha_is_shape = state.GetAISFlag();

  if (element.IsImageMask()) {
    CachedImage stencil(element, pixels.Target().components);
    DrawStencil(element, stencil, place);
  } else {
    DrawPicture(element, place);
  }
}

}  // namespace qox::PDF
