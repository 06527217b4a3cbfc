// Which items of a page show the letters of its story. Deleting or moving an item does the same to its letters.
#pragma once

#include "editor/page/PageItems.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class TextItems {
public:
  TextItems(const Story& story, const PageItems* items);  // null: nobody has changed any

  const PageItem* Find(const Letter& letter) const;  // null for a blank, and on a damaged page
  const std::vector<const PageItem*>& GetAll() const noexcept { return m_items; }

private:
  const Story& m_story;
  std::vector<const PageItem*> m_items;  // in the order of the content, as the looks are
};

// From where it was read to where it is now
inline Matrix2D GetWholeMove(const PageItem& item) { return item.GetOuterMove() * item.move; }

}  // namespace qox::PDF::Editor
