/*
 * Replaces the logical structure of a PDF with one built from zone trees. The constructor clears
 * the old structure and sets up a Document element with its role map; each AddPage then hangs one
 * tree below it. Write chooses by zone type and calls itself through WriteKids, while tables,
 * entries of a table of contents and annotations have methods of their own, which come back to
 * Write for their contents. Open heading levels and figure counters carry over from page to page,
 * so pages must be added in reading order. The trees should have been through DissolveSpans and
 * RemoveEmptyZones, with rects already in page coordinates.
 */
#include "tools/tagging/zones/StructureOutput.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/doc/Action.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::structure_zones {
namespace {

using SDF::N;
using SDF::Obj;

// StructParent and StructParents are keys into the parent tree of the structure. Left behind, they
// would point to entries of the new tree that belong to other content, so they are erased from
// every dictionary and stream among the numbered objects.
void RemoveStructure(PDFDoc& doc) {
  doc.GetRoot()->Erase(N::StructTreeRoot);
  SDF::Document& objects = doc.GetDocument();
  const uint32_t count = static_cast<uint32_t>(objects.xref.GetSize());
  for (uint32_t number = 1; number < count; ++number) {
    Obj* const object = objects.GetObj(number);
    // Caught for each object, so that one which cannot be read does not keep the rest from being
    // cleaned.
    try {
      if (object->IsFree() || !(object->IsDict() || object->IsStream())) continue;
      for (const N key : {N::StructParent, N::StructParents})
        if (object->FindObj(key)) object->Erase(key);
    } catch (const Common::Exception&) {  // a damaged object, which is saved as null
    }
  }
}

// Of the zones that are nothing special
const char* GetPlainType(ZoneType type) {
  // TextLine, TextBox, PageNumber and Group are not standard types. A new name of that kind also
  // needs an entry in the role map that the constructor fills.
  switch (type) {
    case ZoneType::paragraph:
      return "P";
    case ZoneType::text_line:
      return "TextLine";
    case ZoneType::list:
      return "L";
    case ZoneType::list_item:
      return "LI";
    case ZoneType::list_label:
      return "Lbl";
    case ZoneType::list_body:
      return "LBody";
    case ZoneType::text_box:
      return "TextBox";
    case ZoneType::toc:
      return "TOC";
    case ZoneType::page_number:
      return "PageNumber";
    case ZoneType::page:
      return "Part";
    default:
      return "Group";
  }
}

// Reuses the dictionary of the same owner when there is one. So the BBox from AddElement and the
// Placement from DescribeFigure end up in a single "Layout" dictionary, while "Table" attributes
// get another.
Obj& GetAttributes(Obj& element, const char* owner) {
  Obj& all = SDF::GetOrCreateArray(element, N::A);
  for (size_t i = 0; i < all.Size(); ++i)
    if (SDF::HasName(all.GetAt(i), N::O, owner)) return *all.GetAt(i);
  Obj& made = *all.PushBackDict();
  made.PutName(N::O, owner);
  return made;
}

// Empty when the destination leads to no page; the callers put their own words for that.
std::string GetPageText(const Destination& destination) {
  const int32_t page = destination.FindPageNumber();
  return page > 0 ? std::to_string(page) : std::string();
}

UString DescribeLink(Obj& link) {
  const auto describe_goto = [](const Destination& destination) {
    const std::string page = GetPageText(destination);
    return UString(page.empty() ? "Invalid GoTo Destination" : "Goto Page: " + page);
  };
  // A direct destination takes precedence over an action.
  if (Obj* const destination = SDF::FindLive(&link, N::Dest)) return describe_goto(Destination(destination));
  Obj* const object = SDF::FindDict(&link, N::A);
  if (!object) return UString(StringRef("<Invalid Link Action>"));
  const Action action(object);
  switch (action.GetType()) {
    case ActionType::GoTo:
      return describe_goto(action.GetDest());
    case ActionType::URI:
      return SDF::FindText(object, N::URI);
    case ActionType::Named: {
      // A name "intro" that leads to page 3 gives "Goto Named: intro -> Page 3". A value that is
      // neither a name nor a string leaves the name empty and the target "<Invalid>".
      Obj* const name = SDF::FindLive(object, N::N);
      const bool is_text = name && (name->IsName() || name->IsString());
      const std::string page = is_text ? GetPageText(Destination(name)) : std::string();
      return UString("Goto Named: " + (is_text ? name->GetUTF8String() : std::string()) + " -> " +
                     (page.empty() ? "<Invalid>" : "Page " + page));
    }
    default:
      return UString(StringRef("Unknown Action Type"));
  }
}

// Cells are compared by address, so row and cell must be the very objects inside the table. That
// also guarantees that the table and this row have kids; the last row may still be empty and is
// checked.
void SetScope(const StructureZone& table, const StructureZone& row, const StructureZone& cell, Obj& attributes) {
  const auto is_header = [](const auto& zone) { return zone->type == ZoneType::header_cell; };
  const auto& first_row = table.kids.front()->kids;
  const auto& last_row = table.kids.back()->kids;
  const bool is_in_first_row = &row == table.kids.front().get(), is_first = &cell == row.kids.front().get();
  std::string scope = cell.cell->scope;
  // The corner cell ignores the scope it was given and looks at the ends of the table. If the last
  // cell of the first row and the first cell of the last row are both headers, it gets "Both"; if
  // just the latter is, "Row"; otherwise "Column".
  if (is_in_first_row && is_first) {
    const bool has_columns = is_header(first_row.back()), has_rows = !last_row.empty() && is_header(last_row.front());
    scope = has_rows ? (has_columns ? "Both" : "Row") : "Column";
  } else if (scope.empty()) {
    // A given scope is kept. Otherwise the position decides, and a header inside the table gets no
    // Scope at all.
    scope = is_in_first_row ? "Column" : is_first ? "Row" : "";
  }
  if (!scope.empty()) attributes.PutName("Scope", scope);
}

}  // namespace

StructureOutput::StructureOutput(PDFDoc doc, std::string figure_prefix)
    : m_doc(std::move(doc)), m_figure_prefix(std::move(figure_prefix)) {
  // Must come before the tree is obtained, or the new Document element would join the old
  // structure.
  RemoveStructure(m_doc);
  SDF::GetOrCreateDict(*m_doc.GetRoot(), N::MarkInfo).PutBool("Marked", true);
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(m_doc, true);
  m_document = Element::Create(m_doc.GetDocument(), "Document");
  m_document.GetSDFObj()->PutName(N::Type, N::StructElem);
  tree.Insert(m_document, 0);
  // Maps the names used by Write and GetPlainType to standard types, so that readers which know
  // just those can make sense of them.
  Obj& roles = tree.GetOrCreateRoleMap();
  for (const auto& [type, meaning] :
       {std::pair("Graphic", "Figure"), std::pair("Group", "Div"), std::pair("Image", "Figure"),
        std::pair("PageNumber", "Span"), std::pair("TextBox", "Div"), std::pair("TextLine", "P")})
    roles.PutName(type, meaning);
}

// The page is remembered first because marks and object references are written against it. A page
// without kids leaves no empty Part behind.
void StructureOutput::AddPage(const Page& page, const StructureZone& zones) {
  m_page = page;
  if (!zones.kids.empty()) Write(zones, m_document);
}

StructureOutput::Element StructureOutput::AddElement(const StructureZone& zone, StringRef type, Element& parent) {
  Element element = Element::Create(m_doc.GetDocument(), type);
  Obj& dictionary = *element.GetSDFObj();
  dictionary.PutName(N::Type, N::StructElem);
  parent.Insert(element, UINT32_MAX);
  // A zone whose place is unknown gets no BBox rather than an empty one.
  if (HasArea(zone.rect)) GetAttributes(dictionary, "Layout").PutRect(N::BBox, zone.rect);
  return element;
}

void StructureOutput::WriteKids(const StructureZone& zone, Element& element) {
  for (const auto& kid : zone.kids) Write(*kid, element);
}

void StructureOutput::Write(const StructureZone& zone, Element& parent) {
  switch (zone.type) {
    // The owner must not be null here, which RemoveEmptyZones ensures. Content of the page itself
    // can be named by its MCID alone; content inside a form needs a fuller reference that names
    // its stream, hence the comparison with the page.
    case ZoneType::mark:
      parent.CreateMCIDOrMCR(zone.owner != m_page.GetSDFObj(), m_page, *zone.owner, zone.mcid);
      return;
    // Leaves out the whole branch, with any marks in it.
    case ZoneType::header:
    case ZoneType::footer:
    case ZoneType::unknown:
      return;
    case ZoneType::table:
      return WriteTable(zone, parent);
    case ZoneType::toc_item:
      return WriteTocItem(zone, parent);
    case ZoneType::link:
    case ZoneType::form:
    case ZoneType::annotation:
      return WriteAnnotation(zone, parent);
    default:
      break;
  }
  const bool is_figure = zone.type == ZoneType::image || zone.type == ZoneType::graphic;
  Element element = AddElement(zone,
                               zone.type == ZoneType::heading ? GetHeadingType(zone.level)
                               : is_figure                    ? (zone.type == ZoneType::image ? "Image" : "Graphic")
                                                              : GetPlainType(zone.type),
                               parent);
  if (is_figure) DescribeFigure(zone, element);
  WriteKids(zone, element);
}

// Levels 1, 3, 3, 2 become 1, 2, 2, 2: none is skipped.
std::string StructureOutput::GetHeadingType(int32_t level) {
  // A heading without a usable level is a plain H and leaves the open levels as they are.
  if (level <= 0) return "H";
  while (!m_headings.empty() && level < m_headings.back()) m_headings.pop_back();
  // m_headings is strictly ascending, and its size is the depth. For 1, 3, 3, 2 it holds 1, then 1
  // 3, again 1 3, then 1 2 after the 3 is popped, which gives H1, H2, H2, H2. A seventh open level
  // is still called H6.
  if (m_headings.empty() || m_headings.back() != level) m_headings.push_back(level);
  constexpr size_t kDeepest = 6;  // that has a name
  return "H" + std::to_string(std::min(m_headings.size(), kDeepest));
}

void StructureOutput::DescribeFigure(const StructureZone& zone, Element& element) {
  Obj& dictionary = *element.GetSDFObj();
  GetAttributes(dictionary, "Layout").PutName("Placement", "Block");
  const bool has_prefix = !m_figure_prefix.empty(), is_image = zone.type == ZoneType::image;
  // With a prefix, images and graphics share one counter: "Figure" gives Figure 1, Figure 2,
  // Figure 3. Without one they count apart: Image 1, Graphic 1, Image 2.
  const uint32_t number = has_prefix || is_image ? ++m_images : ++m_graphics;
  const std::string name = has_prefix ? m_figure_prefix : is_image ? "Image" : "Graphic";
  dictionary.PutText(N::Alt, UString(name + ' ' + std::to_string(number)));
}

void StructureOutput::WriteTable(const StructureZone& table, Element& parent) {
  Element table_element = AddElement(table, "Table", parent);
  for (const auto& row : table.kids) {
    Element row_element = AddElement(*row, "TR", table_element);
    for (const auto& cell : row->kids) {
      // Something in the row that is not a cell, such as a mark, is written as it would be
      // anywhere else.
      if (!cell->cell) {
        Write(*cell, row_element);
        continue;
      }
      const bool is_header = cell->type == ZoneType::header_cell;
      Element element = AddElement(*cell, is_header ? "TH" : "TD", row_element);
      Obj& attributes = GetAttributes(*element.GetSDFObj(), "Table");
      attributes.PutNumber("RowSpan", cell->cell->row_span);
      attributes.PutNumber("ColSpan", cell->cell->column_span);
      if (is_header) SetScope(table, *row, *cell, attributes);
      WriteKids(*cell, element);
    }
  }
}

// Some recognizers find a list of one item in each entry.
void StructureOutput::WriteTocItem(const StructureZone& item, Element& parent) {
  Element element = AddElement(item, "TOCI", parent);
  const StructureZone* const list = item.kids.size() == 1 ? item.kids[0].get() : nullptr;
  // Just the exact shape of one list with one item is unwrapped. Its L and LI are skipped, and the
  // body becomes a Div because LBody has its place inside LI. Anything else is written as it
  // stands.
  if (!list || list->type != ZoneType::list || list->kids.size() != 1) return WriteKids(item, element);
  for (const auto& part : list->kids[0]->kids) {
    if (part->type != ZoneType::list_body) {
      Write(*part, element);
      continue;
    }
    Element body = AddElement(*part, "Div", element);
    WriteKids(*part, body);
  }
}

void StructureOutput::WriteAnnotation(const StructureZone& zone, Element& parent) {
  const bool is_link = zone.type == ZoneType::link;
  Element element = AddElement(zone, is_link ? "Link" : zone.type == ZoneType::form ? "Form" : "Annot", parent);
  // A description that the link already has is kept; otherwise its target becomes the text.
  if (is_link && SDF::FindText(zone.annot, N::Contents).Empty())
    zone.annot->PutText(N::Contents, DescribeLink(*zone.annot));
  if (zone.annot) element.CreateOBJR(m_page, *zone.annot);
  WriteKids(zone, element);
}

}  // namespace qox::PDF::structure_zones
