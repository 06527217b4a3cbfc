/*
 * Reads the time records of a slide and writes p:timing with one p:set for each effect that shows
 * or hides a shape. WriteSlideSteps looks through the binary tags for the root time node, and
 * StepWriter goes down from there until it meets nodes that have an effect class. The texts of the
 * slide are listed before any effect is written, because a target may name characters while p:pRg
 * wants paragraphs. The ends of paragraphs are looked up once for a shape and then kept.
 */
#include "legacy/slides/parts/OldSlideSteps.h"

#include <algorithm>
#include <map>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/p.h"
#include "legacy/slides/shapes/SlidePlace.h"
#include "legacy/slides/text/SlideTextRecords.h"

namespace qox::Legacy {

namespace {

namespace p = XML::p;
using XML::Node;

// Zero stays free, since GetProperty returns it for a missing property.
enum EffectClass : int32_t { comes = 1, goes };
enum EffectStart : int32_t { on_click = 1 };

// The number of a property is the instance of its value record. The body has one byte for the kind
// of value, then the value, so an integer begins at byte 1. Missing properties and those of
// another kind give 0.
int32_t GetProperty(const OfficeRecord& node, uint16_t number) {
  constexpr uint8_t kInteger = 1;
  if (const OfficeRecord* properties = node.Child(SlideRecord::time_properties))
    for (const OfficeRecord& value : properties->Children(SlideRecord::time_value))
      if (const ByteFields fields(value.body); value.instance == number && fields.Get<uint8_t>(0) == kInteger)
        return fields.Get<int32_t>(1);
  return 0;
}

// Depth first, the record itself included: the first reference counts, and further ones below the
// same effect are not looked at.
const OfficeRecord* FindTarget(const OfficeRecord& record) {
  if (record.type == SlideRecord::shape_reference) return &record;
  for (const OfficeRecord& child : record.Children())
    if (const OfficeRecord* target = FindTarget(child)) return target;
  return nullptr;
}

class StepWriter {
public:
  StepWriter(XML::Tree& tree, const Node& slide, const OldSlide& source)
      : m_tree(tree), m_slide(slide), m_source(source) {
    ListTexts(source.GetRecord());
  }

  // A node with a class ends the descent, even when WriteEffect then drops it. Nodes without one
  // are mere holders, so their inner nodes follow in the order of the records.
  void Write(const OfficeRecord& node) {
    constexpr uint16_t kClass = 0x0B, kStart = 0x14;
    if (const int32_t effect = GetProperty(node, kClass)) return WriteEffect(node, effect, GetProperty(node, kStart));
    for (const OfficeRecord& child : node.Children(SlideRecord::time_node)) Write(child);
  }

private:
  struct ShapeText {
    const OfficeRecord* box;
    std::optional<std::vector<size_t>> ends = {};  // of its paragraphs; none: nobody has asked yet
  };

  // Shapes are not searched any deeper, and those without a text box are left out. The first of
  // two shapes with the same number stays.
  void ListTexts(const OfficeRecord& record) {
    if (record.type == RecordType::shape_container) {
      if (const OfficeRecord* box = record.Child(RecordType::client_textbox))
        m_texts.try_emplace(SlideShapeData::Read(record).id, ShapeText{box});
      return;
    }
    for (const OfficeRecord& child : record.Children()) ListTexts(child);
  }

  // Places of the paragraph ends in ascending order, which the binary search in WriteTarget needs.
  // A last paragraph without an end mark has no entry: "ab\rcd" gives only 2.
  const std::vector<size_t>& FindEnds(ShapeText& shape) const {
    if (shape.ends) return *shape.ends;
    std::vector<size_t>& ends = shape.ends.emplace();
    const std::u16string text = SlideTextRecords(*shape.box, m_source).text;
    for (size_t at = text.find(u'\r'); at != text.npos; at = text.find(u'\r', at + 1)) ends.push_back(at);
    return ends;
  }

  void WriteEffect(const OfficeRecord& node, int32_t effect, int32_t start) {
    const OfficeRecord* reference = FindTarget(node);
    // Has to come before the list is made, or a slide without usable effects would get an empty
    // p:timing.
    if (!reference || (effect != comes && effect != goes)) return;
    if (!m_list) m_list = &m_tree.Insert(m_tree.Insert(m_slide, p::el::timing), p::el::tnLst);
    const Node& time = m_tree.Insert(m_tree.Insert(*m_list, p::el::par), p::el::cTn);
    if (start == on_click) m_tree.Set(time, p::TLCommonTimeNodeData::nodeType, XML::tok::clickEffect);
    const Node& set = m_tree.Insert(m_tree.Insert(time, p::el::childTnLst), p::el::set);
    const Node& behaviour = m_tree.Insert(set, p::el::cBhvr);
    const Node& target = m_tree.Insert(m_tree.Insert(behaviour, p::el::tgtEl), p::el::spTgt);
    WriteTarget(target, ByteFields(reference->body));
    m_tree.SetText(m_tree.Insert(m_tree.Insert(behaviour, p::el::attrNameLst), p::el::attrName), "style.visibility");
    m_tree.Set(m_tree.Insert(m_tree.Insert(set, p::el::to), p::el::strVal), p::TLAnimVariantStringVal::val,
               effect == comes ? "visible" : "hidden");
  }

  void WriteTarget(const Node& target, ByteFields reference) {
    constexpr uint32_t kText = 2;
    const auto shape = reference.Get<uint32_t>(8);
    m_tree.Set(target, p::TLShapeTargetElement::spid, std::to_string(shape));
    const auto text = m_texts.find(shape);
    // An empty range names the whole shape, like a target without text. The check also keeps end -
    // 1 from wrapping at 0.
    const size_t begin = reference.Get<uint32_t>(12), end = reference.Get<uint32_t>(16);
    if (reference.Get<uint32_t>(0) != kText || text == m_texts.end() || begin >= end) return;
    const std::vector<size_t>& ends = FindEnds(text->second);
    // The number of ends before a character is the index of its paragraph. With ends at 2 and 5, a
    // range from 3 to 6 gives 1 for both: its last character, 5, is the end mark of paragraph 1
    // and still belongs to it.
    const auto count_before = [&ends](size_t place) {
      return static_cast<uint32_t>(std::ranges::lower_bound(ends, place) - ends.begin());
    };
    const Node& range = m_tree.Insert(m_tree.Insert(target, p::el::txEl), p::el::pRg);
    m_tree.Set(range, p::IndexRange::st, count_before(begin));
    m_tree.Set(range, p::IndexRange::end, count_before(end - 1));
  }

  XML::Tree& m_tree;
  const Node& m_slide;
  const OldSlide& m_source;
  const Node* m_list = nullptr;
  std::map<uint32_t, ShapeText> m_texts;  // by the numbers of their shapes
};

}  // namespace

void WriteSlideSteps(XML::Tree& tree, const Node& slide, const OldSlide& source) {
  for (const OfficeRecord& tags : source.GetRecord().Children(SlideRecord::tags))
    for (const OfficeRecord& tag : tags.Children(SlideRecord::binary_tag))
      if (const OfficeRecord* data = tag.Child(SlideRecord::binary_tag_data)) {
        // The data of the tag are records again and need a tree of their own. The root points into
        // it, so all writing happens while the tree is alive. The first root found ends the
        // search.
        const RecordTree records(data->body);
        if (const OfficeRecord* root = records.GetRoot().Child(SlideRecord::time_node))
          return StepWriter(tree, slide, source).Write(*root);
      }
}

}  // namespace qox::Legacy
