// What a page shows, as items that can be changed. They stand in the order in which they are painted; those of a group
// follow it.
//
//   form                      depth 0
//     clip                          1   with all that it clips
//       path                        2   its outline
//       image                       2
//   path                            0
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "graphics/vector/Quad.h"
#include "pdf/content/GState.h"
#include "pdf/content/SharedPart.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {
namespace OCG {
class Context;
}

namespace Editor {

enum class ItemKind : uint8_t { text, path, image, inline_image, shading, group };
enum class GroupKind : uint8_t {
  none,
  picture,  // a clip that holds a picture and nothing else, so that both are chosen together
  clip,
  form
};

// How a path is painted, by the codes that callers know.
enum class PaintCode : uint8_t {
  none = 0,
  fill_stroke = 1,
  even_odd_fill_stroke = 3,
  fill = 5,
  even_odd_fill = 6,
  end = 10,
  stroke = 15,
  clip = 18,
  even_odd_clip = 19
};

struct PageItem {
  static constexpr uint32_t kNone = UINT32_MAX;

  ItemKind kind;
  GroupKind group = GroupKind::none;
  uint16_t depth = 0;  // how many groups are around it
  PageItem* parent = nullptr;
  PageItem* clip_path = nullptr;  // of a clip: its outline, which is its first item
  uint32_t id = 0;                // of this reading; callers name the item by it
  uint32_t number = kNone;        // of its element in its content; none if an edit made it
  uint32_t last = kNone;          // of a group: the number of the element that ends it
  SDF::Obj* object = nullptr;     // image, form or shading

  SharedPart<GStateImpl> state;  // as it was read, with new colours and line widths
  Quad quad{};                   // on the page; from the lower left corner, against the clock
  std::vector<uint8_t> codes;    // of a path, see PathCode. The state's CTM leads from its points to where it was read
  std::vector<double> points;
  PaintCode paint = PaintCode::none;

  bool is_hidden = false;   // its layer is off
  bool is_locked = false;   // the page says that it must stay where it is
  bool is_ignored = false;  // callers don't want to hear of it

  mutable size_t place = 0;  // in the order, when it was last looked for

  // Edits
  Matrix2D move;  // from where its content has it, before forms around it have moved
  bool is_removed = false;
  bool is_lifted = false;    // its place in the order is new
  PageItem* home = nullptr;  // then: the form whose content still has it; null: the page
  bool has_new_fill = false, has_new_stroke = false, has_new_width = false, has_new_paint = false;

  bool IsGroup(GroupKind wanted) const noexcept { return kind == ItemKind::group && group == wanted; }
  bool IsPicture() const noexcept { return kind == ItemKind::image || kind == ItemKind::inline_image; }
  bool IsClipPath() const noexcept { return paint == PaintCode::clip || paint == PaintCode::even_odd_clip; }
  bool IsFilled() const noexcept;  // a clip path doesn't count
  bool IsStroked() const noexcept;
  bool IsChanged() const noexcept;
  const PageItem* GetForm() const noexcept;  // whose content has it; null: the page
  Matrix2D GetOuterMove() const noexcept;    // where the forms around it have gone together
};

// Of a path, as its points and its lines have it before anybody moves it
Quad GetPathQuad(const PageItem& path);

class PageItems {
public:
  // The layers may be null. Identifiers go on from `next_id`.
  PageItems(const Page& page, OCG::Context* layers, uint32_t& next_id);
  PageItems(const PageItems&) = delete;

  PageItem* Find(uint32_t id) const noexcept;  // null when there is none, or when it was removed
  size_t PlaceOf(const PageItem& item) const;  // in the order
  size_t EndOf(size_t place) const noexcept;   // behind the last item of a group, or behind the item itself
  // Behind the one at the place before, as its neighbour or as the first of a group
  PageItem& Add(size_t place, PageItem* parent, ItemKind kind);
  uint32_t TakeId() noexcept { return m_next_id++; }  // for something else on the page
  void GiveId(PageItem& item, uint32_t id);           // that another one had, which was removed
  void BeginChange();                                 // an error on a damaged page, which must not be written anew

  std::vector<PageItem*> order;  // also those that were removed
  bool is_complete = true;       // false: the page is damaged, and must not be written anew
  bool is_changed = false;

private:
  friend class ItemReader;
  PageItem& Make(PageItem* parent, ItemKind kind);

  std::vector<std::vector<PageItem>> m_items;           // in blocks, which never grow beyond their room
  std::vector<std::pair<uint32_t, PageItem*>> m_by_id;  // ascending
  uint32_t& m_next_id;
};

// How callers name an item: "A-B", the page from 0 and the item, both in base 62
std::string EncodeItemId(uint32_t page_index, uint32_t id);
struct ItemId {
  uint32_t page_index, id;
};
ItemId DecodeItemId(StringRef text);  // an error for what is none

}  // namespace Editor
}  // namespace qox::PDF
