// Each page is a mask, through which a rectangle of its colour shows: the darker the page, the more. A page without
// paint lets nothing through.
#include "tools/compare/VisualDiff.h"

#include "annots/PointArray.h"
#include "base/core/Exception.h"
#include "base/values/FindOption.h"
#include "base/values/PackedColor.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/PageForm.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"
#include "tools/compare/DifferentAreas.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Ordered corners are needed for joining boxes and for the width and height of the rectangle drawn
// later.
Rect Normalized(Rect rect) {
  rect.Normalize();
  return {rect.x1, rect.y1, rect.x2, rect.y2};
}

// 1 - L^N of a luminosity L
Obj& CreateTransferFunction(PDFDoc& doc, double exponent) {
  Obj& function = *doc.GetDocument().CreateIndirectDict();
  // Type 2 computes C0 + L^N * (C1 - C0), here 1 - L^N. White gives 0 and black 1. A grey of 0.25
  // gives 0.75 with N = 1 and 0.9375 with N = 2, so a larger exponent makes greys show more
  // strongly.
  function.PutNumber("FunctionType", 2);
  function.PutNumber("N", exponent);
  const auto put = [&function](const char* key, std::initializer_list<double> numbers) {
    Obj& array = *function.PutArray(key);
    for (const double number : numbers) array.PushBackNumber(number);
  };
  put("Domain", {0, 1});
  put("Range", {0, 1});
  put("C0", {1});
  put("C1", {0});
  return function;
}

Obj& CreateMask(PDFDoc& doc, Page page, const Matrix2D& matrix, Obj& transfer) {
  // A page of another document has to be brought into the target, as the mask can refer only to
  // objects of its own document.
  Obj& form = page.GetSDFObj()->GetDoc() == &doc.GetDocument() ? CreatePageForm(page) : CreatePageForm(page, doc);
  form.PutMatrix(N::Matrix, matrix);
  Obj& group = *form.PutDict(N::Group);
  group.PutName(N::S, "Transparency");
  group.PutName(N::CS, "DeviceGray");
  group.PutBool(N::I, true);
  Obj& mask = *doc.GetDocument().CreateIndirectDict();
  mask.PutName(N::S, "Luminosity");
  mask.Put(N::G, &form);
  // White behind the page, which the transfer function turns into 0. Without this entry the
  // backdrop would be black, and the colour would show wherever the page has no paint. One number
  // suffices because the group is in DeviceGray.
  mask.PutArray(N::BC)->PushBackNumber(1);
  mask.Put(N::TR, &transfer);
  return mask;
}

void AddSquares(PDFDoc& doc, Page page, const std::vector<Rect>& areas, uint32_t color) {
  for (const Rect& area : areas) {
    Annot square = Annot::Create(doc.GetDocument(), Annot::e_square, area);
    square.SetColor(UnpackColor(color));
    RefreshAppearance(square, {});
    page.AnnotInsert(page.GetNumAnnots(), square.GetSDFObj());
  }
}

}  // namespace

VisualDiffOptions::VisualDiffOptions(OptionsBase& options) {
  ReadOption(options, "ColorA", color_a);
  ReadOption(options, "ColorB", color_b);
  // Any number can arrive here, so the range is checked below, once everything is read.
  if (const auto mode = FindOption<uint32_t>(options, "BlendMode")) blend_mode = static_cast<BlendMode>(*mode);
  ReadOption(options, "LuminosityCompression", luminosity_compression);
  ReadOption(options, "AddGroupAnnots", group_annots);
  QOX_REQUIRE(blend_mode >= BlendMode::compatible && blend_mode <= BlendMode::color, "There is no such blend mode");
}

void AppendVisualDiff(PDFDoc& target, Page a, Page b, const VisualDiffOptions& options) {
  struct Layer {
    Page page;
    uint32_t color;
    Matrix2D matrix;  // to the space of the first page
  };
  std::vector<Layer> layers;
  // A page that isn't valid is left out. If only the second one is there, it becomes the first
  // layer, keeps its own colour and sets the space of the result.
  if (a.IsValid()) layers.push_back({a, options.color_a, {}});
  if (b.IsValid()) layers.push_back({b, options.color_b, {}});
  if (layers.empty()) return;
  const Page first = layers[0].page;
  Rect media = Normalized(first.GetMediaBox()), crop = Normalized(first.GetCropBox());
  if (layers.size() == 2) {
    // Goes from the second page to the upright space that both share, and from there back into the
    // first page. Pages with different rotations or origins thus lie on each other as a reader
    // sees them.
    layers[1].matrix = first.GetDefaultMatrix(true).Inverse() * b.GetDefaultMatrix(true);
    Join(media, Normalized(b.GetMediaBox().Transform(layers[1].matrix)));
    Join(crop, Normalized(b.GetCropBox().Transform(layers[1].matrix)));
  }

  Page page = target.PageCreate(media);
  Obj& transfer = CreateTransferFunction(target, options.luminosity_compression);
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page, ContentPlacement::overlay, false);
  for (const Layer& layer : layers) {
    // Covers the joined crop boxes with plain colour; the shape of the page comes from the mask
    // alone.
    Element& area = builder.CreateRect(crop.x1, crop.y1, crop.x2 - crop.x1, crop.y2 - crop.y1);
    area.SetPathFill(true);
    area.SetPathStroke(false);
    GState& state = area.GetGState();
    // Where both pages have paint, the second colour mixes with the first. FindDifferentAreas
    // computes the same mixture to recognize such pixels.
    state.SetBlendMode(options.blend_mode);
    state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
    state.SetFillColor(UnpackColor(layer.color));
    // The state gets a pointer to this local mask, so the element is written before the mask goes
    // out of scope.
    const SoftMask mask(&CreateMask(target, layer.page, layer.matrix, transfer));
    state.SetSoftMask(&mask);
    writer.WriteElement(area);
  }
  writer.End();
  page.SetBox(PageBox::crop, crop);
  // Everything lies in the space of the first page, so its rotation fits the whole result.
  page.SetRotation(first.GetRotation());
  target.PagePushBack(page);
  if (!options.group_annots) return;
  // Draws the finished page, so the content must be written by now. The squares follow afterwards,
  // or they would be part of the picture that is searched.
  const DifferentAreas areas = FindDifferentAreas(page, options);
  AddSquares(target, page, areas.a, options.color_a);
  AddSquares(target, page, areas.b, options.color_b);
}

}  // namespace qox::PDF
