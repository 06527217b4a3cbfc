/*
 * Brings the pictures of a layout into the document and draws them. Find imports each source once
 * by its key, and Import makes an image, or a form scaled to the unit square like one, so that the
 * drawing code needs no difference between them. Draw places a single picture through DrawImage,
 * or hands repeated ones to DrawTiles, which fills an area with a tiling pattern. Cropping,
 * turning and flipping are all done by matrices from the unit square.
 */
#include "pdf/flow/FlowPictures.h"

#include <algorithm>
#include <numbers>

#include "base/text/NumberFormat.h"
#include "graphics/image/SvgDrawing.h"
#include "graphics/metafile/MetafileDrawing.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/PageForm.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/flow/MetafilePage.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using SDF::N;

// From the unit square to the area, turned and flipped about its middle.
Matrix2D GetMatrix(const Layout::Picture& picture, const Rect& area) {
  const double x = (area.x1 + area.x2) / 2, y = (area.y1 + area.y2) / 2;
  // A positive rotation is clockwise; with y upwards that is a negative angle.
  const double angle = -picture.rotation * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  const double width = (area.x2 - area.x1) * (picture.flips_across ? -1 : 1),
               height = (area.y2 - area.y1) * (picture.flips_down ? -1 : 1);
  const double a = c * width, b = s * width, d = c * height, e = -s * height;
  // The shift takes the middle of the square to the middle of the area. An area from (100, 50) to
  // (300, 150) gives {200, 0, 0, 100, 100, 50}; flipped across, it is {-200, 0, 0, 100, 300, 50}.
  return {a, b, e, d, x - (a + e) / 2, y - (b + d) / 2};
}

// `seen` leads from the unit square to where the part that isn't cropped is seen.
void DrawImage(const Layout::Picture& picture, SDF::Obj& image, const Matrix2D& seen, ElementWriter& writer) {
  const auto& crop = picture.crop;
  // The crop holds shares of the whole picture, in the order left, top, right, bottom. Where they
  // leave nothing, nothing is drawn.
  const double left = crop.of[0], up = crop.of[1], width = 1 - left - crop.of[2], height = 1 - up - crop.of[3];
  if (width <= 0 || height <= 0) return;
  Matrix2D whole = seen;
  const bool is_cropped = crop != Layout::Sides<double>();
  if (is_cropped) {  // the unit square is the part that is seen; the whole picture reaches beyond it
    std::string clip = "q ";
    for (const double number : {seen.m_a, seen.m_b, seen.m_c, seen.m_d, seen.m_h, seen.m_v})
      clip += FormatDouble(number, 5) + ' ';
    // From here to the Q at the end, coordinates are those of the unit square, which is also the
    // clip.
    writer.WriteBuffer(clip + "cm 0 0 1 1 re W n\r");
    // With a quarter cropped at the left and at the right, the width is 0.5: the picture is scaled
    // by 2 and shifted by -0.5, so that its part from 0.25 to 0.75 fills the square.
    whole = {1 / width, 0, 0, 1 / height, -left / width, -crop.of[3] / height};
  }
  ElementBuilder builder;
  bool swaps_sides;
  const Matrix2D upright = picture.source->is_as_stored ? Matrix2D() : GetUprightMatrix(image, swaps_sides);
  // The matrix on the right works first: the image is set upright before it is cropped and placed.
  Element& element = builder.CreateImage(image, whole * upright);
  if (picture.opacity < 1) element.GetGState().SetFillOpacity(std::max(picture.opacity, 0.0));
  if (picture.blend != Layout::Blend::normal) element.GetGState().SetBlendMode(GetBlendMode(picture.blend));
  writer.WritePlacedElement(element);
  if (is_cropped) writer.WriteBuffer("Q\r");
}

// As large as images are
SDF::Obj* FitUnitSquare(SDF::Obj& form, double width, double height) {
  form.PutMatrix("Matrix", {1 / width, 0, 0, 1 / height, 0, 0});
  return &form;
}

}  // namespace

BlendMode GetBlendMode(Layout::Blend blend) {
  // Indexed by the value of Layout::Blend, so the order and number of entries must follow that
  // enum.
  constexpr BlendMode modes[] = {
      BlendMode::normal, BlendMode::normal,  BlendMode::multiply,    BlendMode::screen,     BlendMode::overlay,
      BlendMode::darken, BlendMode::lighten, BlendMode::color_dodge, BlendMode::color_burn, BlendMode::hard_light};
  return modes[static_cast<size_t>(blend)];
}

SDF::Obj* FlowPictures::Import(const Layout::ImageSource& source) {
  const auto file = source.open();
  if (Meta::IsMetafile(*file)) {
    // Fetched only when no library was given; the variable keeps it alive during the import.
    const auto shared = m_library ? nullptr : FT::GetFontLibrary();
    const auto [form, size] =
        ImportMetafile(m_doc.GetDocument(), Filters::ReadAll(*file), m_fonts, m_library ? *m_library : *shared);
    return FitUnitSquare(form, size.x, size.y);
  }
  const std::string svg = Img::ReadSvg(*file);
  // Opened anew, since the checks above have read from the first stream.
  if (svg.empty()) return ImportImage(m_doc.GetDocument(), source.open());
  // The drawing becomes a document of one page in memory, and that page a form in this one.
  const std::string drawn = Img::SvgDrawing(svg).GetPage();
  const PDFDoc drawing = PDFDoc::CreateFromBuffer(drawn.data(), drawn.size());
  const Page page = drawing.GetPage(1);
  return FitUnitSquare(CreatePageForm(page, m_doc), page.GetPageWidth(), page.GetPageHeight());
}

SDF::Obj* FlowPictures::Find(const Layout::ImageSource& source) {
  const auto [known, is_new] = m_images.try_emplace(source.key);
  if (!is_new) {
    SDF::Obj* image = known->second ? known->second->Find() : nullptr;
    // An entry without a value is a picture that failed before: null again, without another
    // attempt or warning. An entry whose object has gone from the document goes on to a new
    // import.
    if (!known->second || image) return image;
  }
  // Emptied before the attempt, so that a failure is remembered as one.
  known->second.reset();
  const TimedSection timed(m_info.timer, SectionTimer::e_pictures);
  try {
    SDF::Obj* image = Import(source);
    known->second.emplace(image);
    return image;
  } catch (const Common::Exception& error) {
    m_info.Warn("The picture " + source.key + " can't be read: " + error.GetMessage());
    return nullptr;
  }
}

// The cell of the pattern is a tile, or two by two when they are mirrored. The unit square of its content is the first
// tile; the others follow to the right and below, where the cells repeat.
void FlowPictures::DrawTiles(const Layout::Picture& picture, const Rect& first, const Matrix2D& transform,
                             SDF::Obj& image, ElementWriter& writer) {
  // A negative count means that every other tile is mirrored in that direction.
  const int columns = picture.tiles_across < 0 ? 2 : 1, rows = picture.tiles_down < 0 ? 2 : 1;
  // Only source and crop: rotation, flips, opacity and blending apply to the filled area as a
  // whole, further down.
  const Layout::Picture tile{.source = picture.source, .crop = picture.crop};
  ElementWriter cell;
  cell.Begin(GetDoc());
  // The second column is mirrored and shifted by 2, so it runs from 2 back to 1 and meets the
  // first at their common edge. Rows work alike.
  for (int x = 0; x < columns; ++x)
    for (int y = 0; y < rows; ++y)
      DrawImage(tile, image, Matrix2D(x ? -1 : 1, 0, 0, y ? -1 : 1, x ? 2 : 0, y ? 2 : 0), cell);
  SDF::Obj& pattern = *cell.End();
  pattern.PutName(N::Type, N::Pattern);
  for (const char* key : {"PatternType", "PaintType", "TilingType"}) pattern.PutNumber(key, 1);
  pattern.PutRect(N::BBox, {0, 0, double(columns), double(rows)});
  pattern.PutNumber(N::XStep, columns);
  pattern.PutNumber(N::YStep, rows);

  const double across = std::abs(picture.tiles_across), down = std::abs(picture.tiles_down);
  // The tiles grow from the upper left corner of the first. If that spans 0 to 10 across and 90 to
  // 100 upwards, 3 by 2 tiles cover 0 to 30 and 80 to 100. A count of 2.5 ends in half a tile.
  const Rect all(first.x1, first.y2 - (first.y2 - first.y1) * down, first.x1 + (first.x2 - first.x1) * across,
                 first.y2);
  // Shrinks the unit square of the whole area to its upper left tile: for 3 by 2 tiles, a third of
  // the width and the upper half.
  const Matrix2D place = GetMatrix(picture, all), first_tile(1 / across, 0, 0, 1 / down, 0, 1 - 1 / down);
  // A pattern's matrix starts from the coordinates of the content stream and not from those in
  // force when it is painted, so the transform has to be included here.
  pattern.PutMatrix("Matrix", transform * place * first_tile);
  ElementBuilder builder;
  Element& area = builder.CreateRect(0, 0, 1, 1);
  area.SetPathFill(true);
  GState& state = area.GetGState();
  state.SetTransform(place);
  state.SetFillColorSpace(ColorSpace::CreatePattern());
  state.SetFillColor(PatternColor(&pattern));
  state.SetFillOpacity(picture.opacity);
  state.SetBlendMode(GetBlendMode(picture.blend));
  writer.WritePlacedElement(area);
}

void FlowPictures::Draw(const Layout::Picture& picture, const Rect& area, const Matrix2D& transform,
                        ElementWriter& writer) {
  SDF::Obj* image = picture.source ? Find(*picture.source) : nullptr;
  if (!image || picture.tiles_across == 0 || picture.tiles_down == 0) return;
  // A count of -1 comes here too, although it shows a single tile, because only the number 1 means
  // a plain picture.
  if (picture.tiles_across != 1 || picture.tiles_down != 1) return DrawTiles(picture, area, transform, *image, writer);
  DrawImage(picture, *image, GetMatrix(picture, area), writer);
}

}  // namespace qox::PDF
