/*
 * Converts the appearance of an annotation to a PNG data URI and back. DrawPicture works on a copy
 * in a scratch document: an appearance that is nothing but one upright image is written from that
 * image, anything else is rendered from a temporary page. ShowPicture decodes the text, checks the
 * size of the picture, imports it into the annotation's document and wraps it in a form. Opacity
 * and rotation are applied after that, since the picture itself carries neither.
 */
#include "forms/fdf/appearances/AnnotPicture.h"

#include <algorithm>
#include <cmath>

#include "annots/notes/RubberStamp.h"
#include "base/core/Exception.h"
#include "base/text/Base64Text.h"
#include "forms/pages/AnnotExport.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/AppearanceArea.h"
#include "pdf/content/ElementReader.h"
#include "pdf/content/FormXObj.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/image/ImageExport.h"
#include "pdf/image/ImageImport.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using PDF::Annot;
using SDF::N;
using SDF::Obj;

namespace {

// The line break behind the comma is no part of the Base64 digits; ShowPicture drops blanks before
// it decodes.
constexpr char kPrefix[] = "data:image/png;base64,\n";
constexpr double kMostPixels = 10'000'000, kMostPixelsRead = 10 * kMostPixels;

Matrix2D TurnBy(double degrees) { return Matrix2D::RotationMatrixFromDegrees(-degrees); }  // counter-clockwise

double GetWidth(const Rect& rect) { return std::abs(rect.x2 - rect.x1); }
double GetHeight(const Rect& rect) { return std::abs(rect.y2 - rect.y1); }

// The picture that an appearance consists of, when it stands upright in it and fills it.
Obj* FindOnlyImage(Obj& appearance, const Rect& box, const Matrix2D& upright) {
  PDF::ElementReader reader;
  reader.Begin(appearance, nullptr);
  Obj* found = nullptr;
  while (const PDF::Element* const element = reader.Next()) {
    // Groups draw nothing by themselves. A second element, or one that is not an image, means that
    // the image alone would not show the whole appearance.
    if (element->GetType() == PDF::Element::e_group_begin || element->GetType() == PDF::Element::e_group_end) continue;
    if (found || element->GetType() != PDF::Element::e_image) return nullptr;
    // An image fills the unit square of its own space, so the transformed square is the place it
    // takes up.
    const Rect place = Rect(0, 0, 1, 1).Transform(element->GetCTM());
    const double distances[] = {place.x1 - box.x1, place.y1 - box.y1, place.x2 - box.x2, place.y2 - box.y2};
    const Matrix2D matrix = upright * element->GetCTM();
    // Both scales must be positive, which rules out mirrored and upside-down images. The skew may
    // be 0.6 percent of the scale: with m_a = 200, m_b may be up to 1.2.
    const bool is_turned = matrix.m_a <= 0 || matrix.m_d <= 0 || std::abs(matrix.m_b) > 0.006 * matrix.m_a ||
                           std::abs(matrix.m_c) > 0.006 * matrix.m_d;
    if (is_turned || std::ranges::any_of(distances, [](double d) { return std::abs(d) > 0.006; })) return nullptr;
    found = element->GetXObject();
  }
  const PDF::Image image(found);
  // An appearance without elements leaves nothing found, so that is tested first. The product is
  // taken as double because that of two large integers could overflow.
  const bool is_usable =
      found && !image.IsImageMask() && double(image.GetImageWidth()) * image.GetImageHeight() <= kMostPixels;
  return is_usable ? found : nullptr;
}

// Draws the appearance as large as the annotation shows it.
void Render(PDF::PDFDoc& scratch, Obj& appearance, const Rect& box, const Matrix2D& matrix, const Matrix2D& turn,
            const Rect& shown, Filters::FilterWriter& out) {
  // The first box has the size of the form as it is placed, which is compared with the
  // annotation's rectangle. The second has the rotation undone and becomes the page.
  const Rect placed = box.Transform(matrix), upright = box.Transform(turn * matrix);
  PDF::Page page = scratch.PageCreate(upright);
  scratch.PagePushBack(page);
  PDF::ElementBuilder builder;
  PDF::ElementWriter writer;
  writer.Begin(page, PDF::ContentPlacement::overlay, false);
  PDF::Element& element = builder.CreateForm(appearance);
  element.GetGState().SetTransform(turn);
  writer.WritePlacedElement(element);
  writer.End();
  constexpr double kLargeArea = 90000;
  // The root of the ratio of areas gives the enlargement: a form of 100 x 50 shown at 200 x 100
  // has the scale 2, and as 20000 is not a large area it is drawn at 400 dpi.
  const double scale = std::sqrt(GetWidth(shown) * GetHeight(shown) / (GetWidth(placed) * GetHeight(placed)));
  const double points = GetWidth(upright) * GetHeight(upright);
  double dpi = scale * (GetWidth(shown) * GetHeight(shown) > kLargeArea ? 150 : 200);
  // The pixels are points * (dpi / 72)², solved here for dpi. A page of 1000 x 1000 points gets at
  // most about 227 dpi.
  dpi = std::min(dpi, 72 * std::sqrt(kMostPixels / points));
  PDF::PDFDraw draw(dpi);
  draw.SetPageTransparent(true);
  draw.ExportStream(page, out, "PNG", nullptr);
}

// Where the annotation was before it was turned
Rect FindUprightRect(const Annot& annot, double degrees, double width, double height) {
  const Rect rect = annot.GetRect();
  // A stored upright rectangle that differs from the present one is taken as it is; otherwise it
  // is worked out from the picture's proportions.
  if (const Rect known = GetUprightRect(annot); !known.Equals(rect)) return known;
  const Matrix2D turn = TurnBy(degrees);
  const double share = height / width;
  // A box of w by h turned by an angle is w * |cos| + h * |sin| wide. With h = w * share this is
  // solved for w: at 45 degrees and share 1, a width of 141.4 gives 100. The result keeps the
  // centre of the rectangle.
  const double w = GetWidth(rect) / (std::abs(turn.m_a) + std::abs(turn.m_b) * share), h = w * share;
  const double x = (rect.x1 + rect.x2 - w) / 2, y = (rect.y1 + rect.y2 - h) / 2;
  return {x, y, x + w, y + h};
}

}  // namespace

std::string DrawPicture(const Annot& annot) {
  const Obj* const shown = annot.GetAppearance();
  if (!shown || shown->IsFree() || !shown->IsStream()) return {};
  PDF::PDFDoc scratch;
  Annot copy(PDF::CopyAnnot(annot, scratch.GetDocument()));
  // This changes the copy, so the annotation keeps its own opacity.
  if (copy.Is(Annot::e_stamp)) PDF::RubberStamp(copy).SetOpacity(1);
  Obj& appearance = *copy.GetAppearance();
  const PDF::FormXObj form(appearance);
  Rect box;
  const Rect rect = annot.GetRect();
  // Render divides by the area of the form, so empty boxes have to end here.
  if (!form.GetBBox(box) || GetWidth(box) * GetHeight(box) <= 0 || GetWidth(rect) * GetHeight(rect) <= 0) return {};
  // FindOnlyImage compares corner with corner, which needs them in order.
  box.Normalize();
  const Matrix2D turn = TurnBy(-annot.GetRotationInternal());
  Filters::MemoryFilter png(100 * 1024, false);
  Filters::FilterWriter out(png);
  if (Obj* const image = FindOnlyImage(appearance, box, turn * form.GetMatrix())) {
    WritePNG(PDF::Image(image), out, {.resolution = 96}, true);
  } else {
    Render(scratch, appearance, box, form.GetMatrix(), turn, rect, out);
  }
  // What the writer still holds has to reach the buffer before that is encoded.
  out.Flush();
  return kPrefix + Common::Base64EncodeText(png.GetBuffer(), png.Count());
}

void ShowPicture(Annot annot, StringRef data_uri) {
  const size_t comma = data_uri.View().find(',');
  // An appearance that is already there is never replaced.
  if (comma == std::string_view::npos || SDF::FindDict(annot.GetSDFObj(), N::AP)) return;
  std::string digits(data_uri.View().substr(comma + 1));
  // As unsigned, bytes from 128 up are not taken for control characters.
  std::erase_if(digits, [](char c) { return static_cast<unsigned char>(c) <= ' '; });
  const std::string file = Common::Base64DecodeText(digits);
  SDF::Document& doc = annot.GetSDFObj()->RequireDoc();
  auto source = std::make_unique<Filters::MemoryFilter>(file.size(), true);
  std::copy(file.begin(), file.end(), source->GetBuffer());
  int pixels_wide = 0, pixels_high = 0;
  double unused;
  // The size is read before the import, so that a picture with too many pixels is refused first.
  const bool is_known =
      Img::ImageFile::GetWidthAndHeight(source->CreateInputIterator(), pixels_wide, pixels_high, unused);
  QOX_REQUIRE(is_known && double(pixels_wide) * pixels_high <= kMostPixelsRead, "The picture can't be used");
  Obj* const picture = PDF::ImportImage(doc, std::move(source));
  const PDF::Image image(picture);
  const double width = image.GetImageWidth(), height = image.GetImageHeight();

  const double degrees = annot.GetRotationInternal();
  // Quarter turns go straight into the matrix of the image. Other angles need the upright
  // rectangle and RotateAppearance below.
  const bool has_quarters = std::remainder(degrees, 90) == 0;
  const Rect old_rect = annot.GetRect();
  const Rect box = has_quarters ? Rect(0, 0, width, height) : FindUprightRect(annot, degrees, width, height);
  const Rect size(0, 0, GetWidth(box), GetHeight(box));
  const Matrix2D turn = has_quarters ? TurnBy(degrees) : Matrix2D();
  const Rect turned = size.Transform(turn);
  PDF::ElementBuilder builder;
  PDF::ElementWriter writer;
  writer.Begin(doc);
  // Turning about the origin can move the picture to negative coordinates: 100 x 50 turned by 90
  // degrees covers x from -50 to 0, so it is shifted by 50. The image is scaled first, then
  // turned, then shifted.
  const Matrix2D to_corner(1, 0, 0, 1, -turned.x1, -turned.y1);
  writer.WriteElement(builder.CreateImage(*picture, to_corner * turn * Matrix2D(size.x2, 0, 0, size.y2)));
  Obj& appearance = *writer.End();
  PDF::MakeForm(appearance, {0, 0, GetWidth(turned), GetHeight(turned)});
  annot.SetAppearance(appearance);
  if (const double opacity = annot.GetStrokeOpacity(); annot.Is(Annot::e_stamp) && opacity < 0.999) {
    PDF::RubberStamp(annot).SetOpacity(opacity / 2);  // it fades only what changes
    PDF::RubberStamp(annot).SetOpacity(opacity);
  }
  if (has_quarters) return;
  // The appearance is turned from the upright rectangle, so that has to be set for the call. The
  // annotation gets its own rectangle back afterwards.
  annot.SetRect(box);
  PDF::RotateAppearance(annot, degrees);
  annot.SetRect(old_rect);
}

}  // namespace qox::FDF
