// A page: its boxes, rotation and matrix, its content, resources and annotations.
#pragma once

#include <cstdint>

#include "base/values/Matrix2D.h"
#include "sdf/objects/Objects.h"
#include "sdf/objects/RectArray.h"

namespace qox {
class OptionsBase;
}

namespace qox::PDF {

enum class PageBox : uint32_t { media, crop, bleed, trim, art, user_crop };
const char* GetPageBoxKey(PageBox box);

enum class PageRotate : uint32_t { none, quarter, half, three_quarters };  // clockwise
PageRotate AddRotations(PageRotate a, PageRotate b);
PageRotate RotationFromDegrees(int32_t degrees);

struct PageInfo {
  double width, height;  // of the upright page
  Matrix2D matrix;
  PageRotate rotation;
  uint32_t link_count, annot_count;  // links, and all others but pop-ups
};

struct PaperSize {
  int32_t code;          // as printer drivers number them
  double width, height;  // in millimetres
};
PaperSize GetPaperSize(int32_t code);  // Letter for a code that is none

// A pointer to the page's dictionary, which belongs to the document.
class Page {
public:
  Page(SDF::Obj* dictionary = nullptr) noexcept : mp_leaf_node(dictionary) {}
  SDF::Obj* GetSDFObj() const noexcept { return mp_leaf_node; }
  bool IsValid() const;
  uint32_t GetIndex() const;  // its number in the document, from 1; 0 when it isn't in the page tree

  SDF::Obj* FindInheritedAttribute(SDF::Key key) const;
  SDF::RectArray GetMediaBox() const;  // as the document has it, perhaps without an area
  SDF::RectArray GetCropBox() const { return GetBox(PageBox::crop); }
  SDF::RectArray GetBox(PageBox box) const;
  void SetBox(PageBox box, const Rect& r);
  PageRotate GetRotation() const;
  void SetRotation(PageRotate rotation);
  double GetPageWidth(PageBox box = PageBox::crop) const;
  double GetPageHeight(PageBox box = PageBox::crop) const;
  // From the page to an upright rectangle at the origin. With `flip`, y grows downwards there.
  Matrix2D GetDefaultMatrix(bool flip = false, PageBox box = PageBox::crop, PageRotate extra = PageRotate::none) const;
  PageInfo GetInfo(bool flip, PageBox box, PageRotate extra) const;

  Rect GetVisibleContentBox() const;  // of what the page paints and shows; zeros when that is nothing

  SDF::Obj* GetResourceDict() const;  // an error when there is none
  SDF::Obj* GetContents() const;
  SDF::Obj* GetThumb() const;
  bool HasTransition() const;
  double GetUserUnitSize() const;
  void Scale(double factor);  // with its content, boxes and annotations

  SDF::Obj* GetAnnots() const;
  uint32_t GetNumAnnots() const;
  SDF::Obj* GetAnnot(uint32_t index) const;
  size_t FindAnnot(const SDF::Obj& annot) const;  // its index; SIZE_MAX when the page doesn't have it
  void AnnotInsert(uint32_t position, SDF::Obj* annot, bool rotate_with_page = true);
  // The same, and an element for it below one of the logical structure. Without a parent it gets none. The options are
  // "Description", a text, and "InsertIndex", its place among the parent's kids: the last one when it isn't given.
  void AnnotInsertWithTagging(uint32_t position, SDF::Obj* annot, SDF::Obj* parent, OptionsBase& options);
  void AnnotRemove(SDF::Obj* annot);
  void AnnotRemove(uint32_t index);

  friend bool operator==(const Page& a, const Page& b) noexcept { return a.mp_leaf_node == b.mp_leaf_node; }

private:
  void CountAnnots(uint32_t* links, uint32_t* others) const;
  void ScaleAnnots(double factor);

  SDF::Obj* mp_leaf_node;
};

}  // namespace qox::PDF
