#include "pdf/doc/Page.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "io/streams/NumberText.h"
#include "sdf/doc/Document.h"
#include "sdf/linear/PageGeometry.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kScaleKey[] = "__kavello_xform";  // of the content stream that scales the ones after it

constexpr SDF::RectArray kLetter(0, 0, 612, 792);

SDF::RectArray WithArea(SDF::RectArray box) {
  if (box.x1 != box.x2 && box.y1 != box.y2) return box;
  box.Normalize();
  if (box.x1 == box.x2) box.x2 += 0.0001;
  if (box.y1 == box.y2) box.y2 += 0.0001;
  return box;
}

Rect Scaled(Rect box, double factor) {
  for (double* side : {&box.x1, &box.y1, &box.x2, &box.y2}) *side *= factor;
  return box;
}

PageInfo Measure(const Page& page, bool flip, PageBox kind, PageRotate extra) {
  Rect box = page.GetBox(kind);
  box.Normalize();
  PageInfo info{};
  info.rotation = page.GetRotation();
  info.width = box.x2 - box.x1;
  info.height = box.y2 - box.y1;
  if (static_cast<uint32_t>(info.rotation) % 2) std::swap(info.width, info.height);
  info.matrix = SDF::MakePageMatrix(box, static_cast<int>(AddRotations(extra, info.rotation)), flip);
  return info;
}

// The factor of an earlier scaling; 0 when the stream is content of the page.
double GetScaling(const Obj& stream) {
  const Obj* factor = stream.IsStream() ? stream.FindObj(kScaleKey) : nullptr;
  return factor && factor->IsNumber() && factor->GetNumber() > 0 ? factor->GetNumber() : 0;
}

// The list of content streams may be shared with other pages, so this page gets one of its own.
void ScaleContents(Obj& page, const Obj& contents, double factor) {
  if (!contents.IsStream() && !contents.IsArray()) return;
  size_t first = 0;
  if (contents.IsArray() && contents.Size() > 1) {
    if (const double earlier = GetScaling(*contents.GetAt(0))) {
      factor *= earlier;
      first = 1;
    }
  }
  const std::string number = Filters::GetNumberText(factor);
  const std::string text = number + " 0 0 " + number + " 0 0 cm ";
  Obj* scaling = page.RequireDoc().CreateIndirectStream(text.data(), text.size(), nullptr);
  scaling->PutNumber(kScaleKey, factor);

  SDF::ObjHolder streams(new SDF::Array);
  streams->PushBack(scaling);
  if (contents.IsStream()) {
    streams->PushBackCopy(contents);
  } else {
    for (size_t i = first; i < contents.Size(); ++i) streams->PushBackCopy(*contents.GetAt(i));
  }
  page.Put(N::Contents, std::move(streams));
}

}  // namespace

const char* GetPageBoxKey(PageBox box) {
  switch (box) {
    case PageBox::media:
      return "MediaBox";
    case PageBox::crop:
      return "CropBox";
    case PageBox::bleed:
      return "BleedBox";
    case PageBox::trim:
      return "TrimBox";
    case PageBox::user_crop:
      return "QOX_UserCrop";
    default:
      return "ArtBox";
  }
}

PageRotate AddRotations(PageRotate a, PageRotate b) {
  const auto first = static_cast<uint32_t>(a), second = static_cast<uint32_t>(b);
  return first < 4 && second < 4 ? static_cast<PageRotate>((first + second) % 4) : b;
}

PageRotate RotationFromDegrees(int32_t degrees) {
  degrees = (degrees % 360 + 360) % 360;
  return static_cast<PageRotate>(degrees % 90 ? 0 : degrees / 90);
}

bool Page::IsValid() const {
  return mp_leaf_node && !(mp_leaf_node->IsIndirect() && mp_leaf_node->IsFree()) && mp_leaf_node->IsDict();
}

// The parents of a damaged page may form a ring. The walk has come round when it meets the node that it last took for
// its mark; that moves on at each power of two.
Obj* Page::FindInheritedAttribute(SDF::Key key) const {
  if (!IsValid()) return nullptr;
  const Obj* mark = mp_leaf_node;
  const Obj* node = mp_leaf_node;
  for (uint64_t step = 1, next_mark = 1;; ++step) {
    if (Obj* value = node->FindObj(key)) return value;
    node = node->FindObj(N::Parent);
    if (!node || !node->IsDict() || node->IsEqual(mark)) return nullptr;
    if (step == next_mark) {
      mark = node;
      next_mark *= 2;
    }
  }
}

SDF::RectArray Page::GetMediaBox() const {
  SDF::RectArray box = kLetter;
  Obj* array = FindInheritedAttribute(N::MediaBox);
  if (array && array->IsArray() && array->Size() >= 4) box.Attach(array);
  return box;
}

SDF::RectArray Page::GetBox(PageBox kind) const {
  SDF::RectArray media = GetMediaBox();
  if (media.x1 == media.x2 && media.y1 == media.y2) media = kLetter;  // as other programs show such pages
  if (kind == PageBox::media) return WithArea(media);

  SDF::RectArray crop = media;
  if (Obj* array = FindInheritedAttribute(N::CropBox); array && array->IsArray() && array->Size() >= 4) {
    const SDF::RectArray stored(array);
    crop = stored;
    if (!crop.IntersectRect(stored, media)) {
      if (stored.x1 == stored.x2 || stored.y1 == stored.y2) return WithArea(media);
      crop = stored;
    }
  }
  if (kind < PageBox::bleed || kind > PageBox::user_crop) return crop;
  Obj* array = FindInheritedAttribute(GetPageBoxKey(kind));
  if (!array) return crop;
  SDF::RectArray box(array);
  const bool has_area = box.IntersectRect(box, kind == PageBox::user_crop ? crop : media);
  return has_area || kind != PageBox::user_crop ? box : crop;
}

void Page::SetBox(PageBox box, const Rect& r) { mp_leaf_node->PutRect(GetPageBoxKey(box), r); }

PageRotate Page::GetRotation() const {
  const Obj* rotate = FindInheritedAttribute(N::Rotate);
  const double degrees = rotate && rotate->IsNumber() ? rotate->GetNumber() : 0;
  return std::fabs(degrees) < 0x1p31 ? RotationFromDegrees(static_cast<int32_t>(degrees)) : PageRotate::none;
}

void Page::SetRotation(PageRotate rotation) {
  mp_leaf_node->PutNumber(N::Rotate, std::min(static_cast<uint32_t>(rotation), 3u) * 90);
}

double Page::GetPageWidth(PageBox box) const { return Measure(*this, false, box, PageRotate::none).width; }
double Page::GetPageHeight(PageBox box) const { return Measure(*this, false, box, PageRotate::none).height; }
Matrix2D Page::GetDefaultMatrix(bool flip, PageBox box, PageRotate extra) const {
  return Measure(*this, flip, box, extra).matrix;
}
PageInfo Page::GetInfo(bool flip, PageBox box, PageRotate extra) const {
  PageInfo info = Measure(*this, flip, box, extra);
  CountAnnots(&info.link_count, &info.annot_count);
  return info;
}

Obj* Page::GetResourceDict() const {
  Obj* o = FindInheritedAttribute(N::Resources);
  QOX_REQUIRE_AS("o != 0", o != 0, "Page resources not found.");
  return o;
}

Obj* Page::GetContents() const { return IsValid() ? mp_leaf_node->FindObj(N::Contents) : nullptr; }
bool Page::HasTransition() const { return IsValid() && mp_leaf_node->FindObj(N::Trans); }

double Page::GetUserUnitSize() const {
  const Obj* unit = IsValid() ? mp_leaf_node->FindObj(N::UserUnit) : nullptr;
  return unit ? unit->GetNumber() : 1;
}

void Page::Scale(double scale) {
  QOX_REQUIRE_AS("scale > 0", scale > 0, "Scale factor must be positive");
  const Obj* contents = GetContents();
  if (!contents) return;
  ScaleContents(*mp_leaf_node, *contents, scale);
  constexpr PageBox kBoxes[] = {PageBox::crop, PageBox::media, PageBox::bleed, PageBox::trim, PageBox::art};
  Rect boxes[std::size(kBoxes)];
  for (size_t i = 0; i < std::size(kBoxes); ++i) boxes[i] = Scaled(GetBox(kBoxes[i]), scale);
  for (size_t i = 0; i < std::size(kBoxes); ++i) SetBox(kBoxes[i], boxes[i]);
  ScaleAnnots(scale);
}

}  // namespace qox::PDF
