/*
 * Sorts the layers that came with a drawing into a tree in the order array of the document.
 * CadLayers remembers how many groups and order entries there were before the pages came; Arrange
 * replaces just the entries added since. LayerTree collects the new groups by name, writes the
 * drawings from the root down, taking each group out as it is placed, and puts the rest at the
 * end. So the object must be made before the pages are appended and Arrange called after.
 */
#include "convert/drawings/CadLayers.h"

#include <algorithm>
#include <map>
#include <set>

#include "pdf/ocg/Group.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

size_t GetSize(const Obj* array) { return array && array->IsArray() ? array->Size() : 0; }

class LayerTree {
public:
  LayerTree(PDFDoc& doc, size_t first_group, const std::vector<CadDrawing>& drawings) : m_doc(doc) {
    const Obj* const groups = doc.GetOCGs();
    for (size_t i = first_group; i < GetSize(groups); ++i) {
      // Several groups may have the same name, hence the multimap; m_left holds the same groups
      // and must shrink along with it.
      m_groups.emplace(OCG::Group(groups->GetAt(i)).GetName(), groups->GetAt(i));
      m_left.push_back(groups->GetAt(i));
    }
    // Drawings without a name get no heading, so their layers end up in WriteRest.
    for (const CadDrawing& drawing : drawings)
      if (!drawing.name.Empty()) m_parts[drawing.parent].push_back(&drawing);
  }

  void Write(const CadDrawing& drawing, Obj& order) {
    constexpr size_t kDeepest = 50;
    // Stops at a drawing seen before, below 50 levels, or after very many drawings, so that a
    // circle ends.
    if (m_done.size() > kMost || m_depth > kDeepest || !m_done.insert(&drawing).second) return;
    ++m_depth;
    // A group that is named like the drawing becomes its heading; only if there is none, a new one
    // is made.
    Obj* const known = Take(drawing.name);
    order.PushBack(known ? known : OCG::Group::Create(m_doc.GetDocument(), drawing.name).GetSDFObj());
    // In an order array, an array right after a group holds what is shown below that group.
    Obj& inside = *order.PushBackArray();
    for (const UString& name : drawing.layers) {
      Obj* const layer = Take(name);
      if (!layer) continue;
      Rename(OCG::Group(layer), drawing.name);
      inside.PushBack(layer);
    }
    // The index may add an empty entry to the map, also in the calls further down. References into
    // a std::map stay valid then, so this loop can go on.
    for (const CadDrawing* const part : m_parts[drawing.id]) Write(*part, inside);
    --m_depth;
  }

  // What no drawing has named
  void WriteRest(Obj& order) const {
    for (Obj* const layer : m_left) order.PushBack(layer);
  }

private:
  static constexpr size_t kMost = 100000;

  // Each layer has one place.
  Obj* Take(const UString& name) {
    const auto found = m_groups.find(name);
    if (found == m_groups.end()) return nullptr;
    Obj* const layer = found->second;
    m_groups.erase(found);
    std::erase(m_left, layer);
    return layer;
  }

  // For the drawing "garden", "garden|Trees" becomes "Trees" and "garden|Default" becomes "0".
  // Names without the prefix stay as they are.
  static void Rename(OCG::Group layer, const UString& drawing) {
    const std::u16string name = layer.GetName().Body(), prefix = drawing.Body() + u'|';
    if (!name.starts_with(prefix)) return;
    const std::u16string rest = name.substr(prefix.size());
    layer.SetName(rest == u"Default" ? UString(u"0") : UString(UStringRef(rest)));
  }

  PDFDoc& m_doc;
  std::multimap<UString, Obj*> m_groups;
  std::vector<Obj*> m_left;  // in the order of the document
  std::map<int, std::vector<const CadDrawing*>> m_parts;
  std::set<const CadDrawing*> m_done;  // a damaged tree may lead back to where it began
  size_t m_depth = 0;
};

}  // namespace

CadLayers::CadLayers(const PDFDoc& doc) : m_doc(doc), m_group_count(GetSize(doc.GetOCGs())), m_order_size(0) {
  if (const Obj* const config = doc.GetOCGConfig()) m_order_size = GetSize(config->FindObj(N::Order));
}

void CadLayers::Arrange(const std::vector<CadDrawing>& drawings) {
  const auto root = std::ranges::find(drawings, 0, &CadDrawing::id);
  // Without a first drawing, new groups or a configuration, the order is left untouched.
  if (root == drawings.end() || GetSize(m_doc.GetOCGs()) == m_group_count || !m_doc.GetOCGConfig()) return;
  // Entries that came with the pages are cut off at the end, since the tree places the same groups
  // anew.
  Obj& order = SDF::GetOrCreateArray(*m_doc.GetOCGConfig(), N::Order);
  while (order.Size() > m_order_size) order.EraseAt(order.Size() - 1);
  LayerTree tree(m_doc, m_group_count, drawings);
  tree.Write(*root, order);
  tree.WriteRest(order);
}

}  // namespace qox::PDF
