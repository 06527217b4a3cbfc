/*
 * Turns the report of an older program into one document with its labels. A report of "rvt" names
 * a list of pictures, and neighbouring lines with the same sheet number are set on one page. Other
 * reports carry a tree of drawings: with more than one of them and a root, whose id is 0,
 * LayeredPage draws them onto a single page from the root downwards, else the program's default
 * pages are opened as they are. The report's paths lead to files of the run, so the CadRun has to
 * live until the reading is done.
 */
#include "convert/drawings/OldCadResult.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "base/core/Exception.h"
#include "graphics/vector/Quad.h"
#include "io/streams/StdFile.h"
#include "pdf/annot/PageForm.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/image/ImageImport.h"
#include "pdf/ocg/Group.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Points in a millimetre, at 72 points and 25.4 mm to the inch: 210 mm become about 595.3 points.
constexpr double kMillimetre = 72 / 25.4;

// A path that names no regular file reads as empty text. For labels that means none, while
// MakeSheets refuses an empty list.
std::string ReadListed(const JSONValue& path) {
  const std::string file = path.GetString();
  return std::filesystem::is_regular_file(file) ? ReadResult(file) : std::string();
}

// Between commas, without blanks around them; nothing for two commas in a row
std::vector<std::string> Split(StringRef text) {
  std::vector<std::string> parts;
  while (!text.empty()) {
    const auto [part, rest] = text.SplitAtChar(',');
    // Blank parts are dropped and the later ones move up, so SheetPicture relies on the unused
    // field at place 4 being filled with something. The trimmed "\r" lets lists with Windows line
    // ends through.
    if (const StringRef trimmed = part.TrimStart(" \r\t").TrimEnd(" \r\t"); !trimmed.empty())
      parts.push_back(trimmed.ToStdString());
    text = rest;
  }
  return parts;
}

// ---- pictures of buildings

struct SheetPicture {
  // Needs at least the path, which MakeSheets makes sure of. Numbers that the line is too short
  // for stay 0.
  explicit SheetPicture(const std::vector<std::string>& parts) : path(parts.front()) {
    const auto get = [&](size_t i) {
      double number = 0;
      if (i < parts.size()) StringRef(parts[i]).ParseDouble(&number);
      return number;
    };
    size = {get(1) * kMillimetre, get(2) * kMillimetre};
    sheet = get(3);
    sheet_size = {get(5) * kMillimetre, get(6) * kMillimetre};
    // Not lengths but multiples of the first picture's size, so these two aren't converted to
    // points.
    place = {get(7), get(8)};
  }

  std::string path;
  Point size, sheet_size, place;
  double sheet;
};

// The pictures must not be empty and should share a sheet: the page takes its size from the first
// one alone.
void AppendSheet(PDFDoc& doc, std::span<const SheetPicture> pictures) {
  const SheetPicture& first = pictures.front();
  const Page page = doc.PageCreate({0, 0, first.sheet_size.x, first.sheet_size.y});
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page, ContentPlacement::replacement);
  for (const SheetPicture& picture : pictures) {
    Obj& image = *ImportImage(doc.GetDocument(), std::make_unique<Filters::StdFile>(UString(StringRef(picture.path)),
                                                                                    Filters::StdFile::e_read_mode));
    image.PutBool(N::Interpolate, true);
    builder.Reset();
    // The step is the size of the first picture, even for pictures of another size. If that one is
    // 100 mm wide, an x of 0.5 puts the left edge at 50 mm, about 141.7 points.
    writer.WritePlacedElement(builder.CreateImage(image, first.size.x * picture.place.x, first.size.y * picture.place.y,
                                                  picture.size.x, picture.size.y));
  }
  writer.End();
  doc.PagePushBack(page);
}

PDFDoc MakeSheets(const std::string& list) {
  std::vector<SheetPicture> pictures;
  for (StringRef text = list; !text.empty();) {
    const auto [line, rest] = text.SplitAtChar('\n');
    if (const std::vector<std::string> parts = Split(line); !parts.empty()) pictures.emplace_back(parts);
    text = rest;
  }
  QOX_REQUIRE(!pictures.empty(), "Cannot access list of sheet images for rvt conversion");
  PDFDoc doc;
  // Compares neighbours only, without sorting: the sheet numbers 1, 1, 2, 1 give three pages.
  for (auto begin = pictures.begin(); begin != pictures.end();) {
    const auto end =
        std::find_if(begin, pictures.end(), [&](const SheetPicture& other) { return other.sheet != begin->sheet; });
    AppendSheet(doc, {begin, end});
    begin = end;
  }
  return doc;
}

// ---- drawings with others in them

struct Node {
  UString name;
  // The root has the id 0. A parent of -1 stands for an entry that names none.
  int id, parent;
  std::string pages;
  Rect place;  // in units of the drawing
};

Rect ReadBox(const JSONValue& min, const JSONValue& max) {
  return {min.Get("x").GetDouble(), min.Get("y").GetDouble(), max.Get("x").GetDouble(), max.Get("y").GetDouble()};
}

std::vector<Node> ReadNodes(const JSONValue& tree) {
  std::vector<Node> nodes;
  for (uint32_t i = 0; i < tree.ArraySize(); ++i) {
    const JSONValue& node = tree.GetAt(i);
    if (node.Get("in_path").GetStringRef().empty()) continue;
    nodes.push_back({UString(node.Get("name").GetStringRef()), node.Get("uniqueID").GetInt(),
                     node.Contains("parent") ? node.Get("parent").GetInt() : -1, node.Get("out_path").GetString(),
                     ReadBox(node.Get("pt_min"), node.Get("pt_max"))});
  }
  return nodes;
}

// Draws each into its place on one page, as a layer that shows when those around it do.
class LayeredPage {
public:
  // The nodes must include one with the id 0, since the search result is used unchecked. Both the
  // run and the nodes are kept by reference and have to outlive this object.
  LayeredPage(const CadRun& run, const std::vector<Node>& nodes, const Rect& all) : m_run(run), m_nodes(nodes) {
    constexpr double kWidth = 1190.8;  // A3
    m_area = std::ranges::find(nodes, 0, &Node::id)->place;
    Rect needed = m_area;
    for (const Node& node : nodes) needed = Unite(needed, node.place);
    // The root's box is the page unless some drawing reaches beyond it; then the box around
    // everything, as the program reports it, takes over.
    if (!m_area.ContainsRect(needed)) m_area = all;
    QOX_REQUIRE(m_area.x2 > m_area.x1 && m_area.y2 > m_area.y1, "The drawing has no size");
    // Fits the width alone, and the height follows: an area of 2000 by 1000 units gets the scale
    // 0.5954 and a page of 1190.8 by 595.4 points.
    m_scale = kWidth / (m_area.x2 - m_area.x1);
  }

  PDFDoc Make(const Node& root) {
    const Page page = m_doc.PageCreate({0, 0, (m_area.x2 - m_area.x1) * m_scale, (m_area.y2 - m_area.y1) * m_scale});
    m_writer.Begin(page, ContentPlacement::replacement);
    OCG::Config config = OCG::Config::Create(m_doc.GetDocument(), true);
    config.SetName(UString(u"Default"));
    Obj& order = *m_doc.GetDocument().CreateIndirectArray();
    Draw(root, order, {});
    config.SetOrder(&order);
    m_writer.End();
    m_doc.PagePushBack(page);
    return m_doc;
  }

private:
  // Adds a layer for the node, draws its page and goes on to its parts, whose entries nest in the
  // array behind the layer. The list of surrounding layers is passed by value, so that what one
  // branch adds doesn't reach its siblings.
  void Draw(const Node& node, Obj& order, std::vector<Obj*> around) {
    if (!m_done.insert(&node).second) return;
    Obj* const layer = OCG::Group::Create(m_doc.GetDocument(), node.name).GetSDFObj();
    around.push_back(layer);
    order.PushBack(layer);
    Obj& inside = *order.PushBackArray();
    // Has to be counted after the node's own layer is made and before its page is drawn. What lies
    // beyond this index afterwards came with the page and is listed under the node.
    const size_t known = m_doc.GetOCGs()->Size();
    DrawPage(m_run.OpenPages(node.pages).GetPage(1), node.place, around);
    const Obj& groups = *m_doc.GetOCGs();
    for (size_t i = known; i < groups.Size(); ++i) inside.PushBack(groups.GetAt(i));  // the page brought them along
    for (const Node& part : m_nodes)
      if (part.parent == node.id && !part.name.Empty()) Draw(part, inside, around);
  }

  void DrawPage(const Page& page, const Rect& place, const std::vector<Obj*>& around) {
    const Rect content = BoxOf(ToQuad(page.GetVisibleContentBox(), page.GetDefaultMatrix()));
    const double width = content.x2 - content.x1, height = content.y2 - content.y1;
    // Written as a negation so that NaN is turned away, too. A blank page draws nothing, but its
    // layer stays in the order.
    if (!(width > 0 && height > 0)) return;
    // The smaller ratio keeps the shape and stays inside the place. Content of 50 by 50 in a place
    // of 500 by 500 units, at 0.5954 points a unit, is enlarged 5.954 times.
    const double scale = std::min((place.x2 - place.x1) / width, (place.y2 - place.y1) / height) * m_scale;
    Obj& form = CreatePageForm(page, m_doc);
    Obj& membership = *form.PutDict(N::OC);
    membership.PutName(N::Type, "OCMD");
    // This policy shows the form only while all the listed groups are on, so hiding an outer
    // drawing hides those inside it.
    membership.PutName(N::P, "AllOn");
    Obj& groups = *membership.PutArray(N::OCGs);
    for (Obj* const group : around) groups.PushBack(group);
    m_builder.Reset();
    Element& drawn = m_builder.CreateForm(form);
    // Subtracting the scaled corner of the content puts that corner on the corner of the place.
    // With content from x = 10, a scale of 5.954 and a place at 1000 units, the shift is 595.4 -
    // 59.54 = 535.86, and the left edge lands at 595.4.
    drawn.GetGState().SetTransform({scale, 0, 0, scale, (place.x1 - m_area.x1) * m_scale - content.x1 * scale,
                                    (place.y1 - m_area.y1) * m_scale - content.y1 * scale});
    m_writer.WritePlacedElement(drawn);
  }

  const CadRun& m_run;
  const std::vector<Node>& m_nodes;
  Rect m_area;
  double m_scale;
  PDFDoc m_doc;
  ElementBuilder m_builder;
  ElementWriter m_writer;
  std::set<const Node*> m_done;  // a damaged tree may lead back to where it began
};

}  // namespace

CadResult ReadOldCadResult(const CadRun& run) {
  const JSONValue& told = run.GetResult();
  const std::string extension = told.Get("extension").GetString();
  if (extension == "rvt") return {MakeSheets(ReadListed(told.Get("sheets_path")))};
  const std::vector<Node> nodes = ReadNodes(told.Get("xref_tree"));
  const auto root = std::ranges::find(nodes, 0, &Node::id);
  // A single drawing needs no layers around it, and without a root there is nothing to start from;
  // both cases use the default pages.
  CadResult result{nodes.size() > 1 && root != nodes.end()
                       ? LayeredPage(run, nodes, ReadBox(told.Get("global_min"), told.Get("global_max"))).Make(*root)
                       : run.OpenPages(run.GetDefaultPath())};
  if (extension == "dwg")
    for (const std::string& label : Split(ReadListed(told.Get("sheet_labels"))))
      result.labels.emplace_back(StringRef(label));
  return result;
}

}  // namespace qox::PDF
