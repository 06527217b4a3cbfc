/*
 * Looks outwards from a paragraph for the first background that isn't fully transparent; its top
 * byte is the opacity.
 */
#include "layout/paginate/text/Ground.h"

#include "layout/elements/boxes/Box.h"
#include "layout/elements/tables/Table.h"

namespace qox::Layout {
namespace {

uint32_t GetBackground(const Element& element) {
  if (const TableCell* const cell = As<TableCell>(&element)) return cell->background;
  if (const Table* const table = As<Table>(&element)) return table->background;
  if (const Box* const box = As<Box>(&element)) return box->background;
  return 0;
}

}  // namespace

uint32_t FindGround(const Paragraph& paragraph, ResolvedStyles& styles) {
  uint32_t ground = styles.Get(paragraph.style).background;
  // A half transparent ground ends the search too; it isn't mixed with what lies behind it.
  for (const Element* node = paragraph.Parent(); node && !(ground >> 24); node = node->Parent())
    ground = GetBackground(*node);
  return ground >> 24 ? ground : 0;
}

}  // namespace qox::Layout
