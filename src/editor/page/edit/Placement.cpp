/*
 * Turns a file into an object of the document and adds it to the items of the page as a picture or
 * a form. A Graphic carries the object, its upright size and its matrix from step to step: the
 * import fills it, Turn allows for a page that is shown turned, FitInto scales and moves it into
 * the box, and Crop may wrap the result in a form. The item is added only after all of this, so a
 * file that fails to load adds none.
 */
#include "editor/page/edit/Placement.h"

#include <algorithm>

#include "editor/EditError.h"
#include "editor/page/edit/ItemEdits.h"
#include "io/streams/StdFile.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/image/Image.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"
#include "tools/stamp/StampForm.h"

namespace qox::PDF::Editor {
namespace {

// A picture or a form, and how it becomes upright in a rectangle that has a corner at the origin
struct Graphic {
  SDF::Obj* object;
  ItemKind kind;
  double width, height;
  Matrix2D matrix;
  Rect area{0, 0, 1, 1};  // that it covers, without the matrix
};

Graphic ImportPage(SDF::Document& target, PDFDoc source) {
  if (!source.InitSecurityHandler()) FailEdit(EditCode::open_failed, "The document to place needs a password");
  PDFDoc doc{RefPtr<SDF::Document>(&target)};
  const StampForm form = MakeStampForm(doc, source.GetPage(1));
  // The upper right corner serves as width and height, which needs a box that starts at the
  // origin.
  return {form.form, ItemKind::group, form.boxes[0].x2, form.boxes[0].y2, {}, form.boxes[0]};
}

Graphic ImportPicture(SDF::Document& target, std::unique_ptr<Filters::Filter> file) {
  SDF::Obj* const object = ImportImage(target, std::move(file));
  bool swaps_sides = false;
  const Matrix2D upright = GetUprightMatrix(*object, swaps_sides);
  double width = Image(object).GetImageWidth(), height = Image(object).GetImageHeight();
  if (swaps_sides) std::swap(width, height);
  // The right matrix acts first: the unit square is made upright, then stretched to the sides
  // after the swap. A picture stored as 20 by 10 that swaps its sides gets 10 wide and 20 high.
  return {object, ItemKind::image, width, height, Matrix2D(width, 0, 0, height) * upright};
}

Graphic Import(SDF::Document& target, const UString& path) {
  std::unique_ptr<Filters::Filter> file;
  try {
    file = std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_read_mode);
    if (PDFDoc::IsPDF(*file)) return ImportPage(target, PDFDoc::CreateFromMappedFile(path));
  } catch (const EditError&) {
    // A missing password keeps its own message, without the path that the next handler appends.
    throw;
  } catch (const Common::Exception& error) {
    throw EditError(EditCode::open_failed, error.GetMessage() + ": " + path.ConvertToUtf8());
  }
  try {
    return ImportPicture(target, std::move(file));
  } catch (const Common::Exception& error) {
    throw EditError(EditCode::invalid_image, error.GetMessage() + ": " + path.ConvertToUtf8());
  }
}

// Upright on a page that is shown turned
void Turn(Graphic& graphic, PageRotate rotation) {
  const double w = graphic.width, h = graphic.height;
  switch (rotation) {
    case PageRotate::none:
      return;
    case PageRotate::quarter:
      // x becomes h - y and y becomes x. With 20 by 10, the corner (20, 0) goes to (10, 20) and
      // (0, 10) to the origin, so the shift by h keeps the rectangle at the origin.
      graphic.matrix = Matrix2D(0, 1, -1, 0, h, 0) * graphic.matrix;
      break;
    case PageRotate::half:
      graphic.matrix = Matrix2D(-1, 0, 0, -1, w, h) * graphic.matrix;
      break;
    case PageRotate::three_quarters:
      graphic.matrix = Matrix2D(0, -1, 1, 0, 0, w) * graphic.matrix;
      break;
  }
  // The matrices above need the sides from before the turn, so the swap comes last.
  if (rotation != PageRotate::half) std::swap(graphic.width, graphic.height);
}

// The share of the room that comes before the graphic
double GetShare(char place, char first, char last) { return place == first ? 0 : place == last ? 1 : 0.5; }

// A graphic of 20 by 10 in a box of 100 by 100 has the factors 5 and 10. Fit::inside takes 5,
// which leaves 50 of the height, and 'M' puts 25 of it below. Fit::crop takes 10 and is centred
// whatever the placement says: the room is 100 - 200 = -100, so x starts at -50. Without a target
// and a box, none and stretch act like inside.
Matrix2D FitInto(const Rect& box, const Graphic& graphic, const Placement& placement) {
  const double width = box.x2 - box.x1, height = box.y2 - box.y1;
  double across = width / graphic.width, up = height / graphic.height;
  const bool is_free = !placement.target && !placement.box;
  if (placement.fit == Fit::crop)
    across = up = std::max(across, up);
  else if (placement.fit == Fit::inside || is_free)
    across = up = std::min(across, up);
  else if (placement.fit == Fit::none)
    across = up = 1;
  const double x_room = width - across * graphic.width, y_room = height - up * graphic.height;
  // In its own size in a given box, it lies in the lower left corner, whatever across and upright
  // say. In a target they count.
  const bool lies_in_corner = placement.fit == Fit::none && !is_free && !placement.target;
  const double x =
      lies_in_corner ? 0 : x_room * GetShare(placement.fit == Fit::crop ? 'C' : placement.across, 'L', 'R');
  const double y =
      lies_in_corner ? 0 : y_room * GetShare(placement.fit == Fit::crop ? 'M' : placement.upright, 'B', 'T');
  return Matrix2D(across, 0, 0, up, box.x1 + x, box.y1 + y) * graphic.matrix;
}

// A form that shows only what is in the box
SDF::Obj& Crop(SDF::Document& doc, SDF::Obj& object, const Matrix2D& place, const Rect& box) {
  ElementBuilder builder;
  ElementWriter out;
  out.Begin(doc);
  // The object may be a form as well as a picture.
  out.WriteElement(builder.CreateImage(object, place));
  SDF::Obj& form = *out.End();
  MakeForm(form, box);
  return form;
}

void TakeLook(GStateImpl& state, const GState& from) {
  state.SetBlendMode(from.GetBlendMode());
  state.SetFillOpacity(from.GetFillOpacity());
  state.SetStrokeOpacity(from.GetStrokeOpacity());
}

}  // namespace

PageItem& Place(PageItems& items, const Page& page, const Placement& placement) {
  items.BeginChange();
  SDF::Document& doc = page.GetSDFObj()->RequireDoc();
  PageItem* const target = placement.target;
  Graphic graphic = Import(doc, placement.path);
  // FitInto divides by both sides.
  if (graphic.width <= 0 || graphic.height <= 0) FailEdit(EditCode::invalid_image, "There is nothing to place");
  if (target) Turn(graphic, page.GetRotation());
  Rect box = target ? GetVisibleBox(*target) : placement.box.value_or(Rect(page.GetCropBox()));
  // FitInto takes x2 - x1 and y2 - y1 as sizes, so the corners have to be in order.
  box.Normalize();
  graphic.matrix = FitInto(box, graphic, placement);
  if (placement.fit == Fit::crop && (target || placement.box)) {
    // The content of the new form is in page coordinates already, so its matrix is the identity
    // and its area is the box.
    graphic = {&Crop(doc, *graphic.object, graphic.matrix, box), ItemKind::group, 0, 0, {}, box};
  }

  // Behind the target and all that it holds, with the same parent, so the new item keeps the
  // target's place in the stack. Without a target it comes on top of everything.
  const size_t place = target ? items.EndOf(items.PlaceOf(*target)) : items.order.size();
  PageItem& item = items.Add(place, target ? target->parent : nullptr, graphic.kind);
  if (graphic.kind == ItemKind::group) item.group = GroupKind::form;
  item.object = graphic.object;
  item.state.Edit().SetCTM(graphic.matrix);
  item.quad = ToQuad(graphic.area, graphic.matrix);
  // The CTM is already the one on the page. The inverse cancels the moves of the groups around the
  // item, which would otherwise shift it again.
  item.move = item.GetOuterMove().Inverse();
  if (target) {
    TakeLook(item.state.Edit(), *target->state);
    Remove(items, {target});
    // The target's identifier is still read after the removal.
    items.GiveId(item, target->id);
  }
  return item;
}

}  // namespace qox::PDF::Editor
