#include "legacy/slides/parts/OldSlideSteps.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/p.h"

namespace qox::Legacy {

namespace {

namespace p = XML::p;
using XML::Node;

enum EffectClass : int32_t { comes = 1, goes };
enum EffectStart : int32_t { on_click = 1 };

int32_t GetProperty(const OfficeRecord& node, uint16_t number) {
  constexpr uint8_t kInteger = 1;
  if (const OfficeRecord* properties = node.Child(SlideRecord::time_properties))
    for (const OfficeRecord& value : properties->Children(SlideRecord::time_value))
      if (const ByteFields fields(value.body); value.instance == number && fields.Get<uint8_t>(0) == kInteger)
        return fields.Get<int32_t>(1);
  return 0;
}

uint32_t FindTarget(const OfficeRecord& record) {
  if (record.type == SlideRecord::shape_reference) return ByteFields(record.body).Get<uint32_t>(8);
  for (const OfficeRecord& child : record.Children())
    if (const uint32_t shape = FindTarget(child)) return shape;
  return 0;
}

class StepWriter {
public:
  StepWriter(XML::Tree& tree, const Node& slide) : m_tree(tree), m_slide(slide) {}

  void Write(const OfficeRecord& node) {
    constexpr uint16_t kClass = 0x0B, kStart = 0x14;
    if (const int32_t effect = GetProperty(node, kClass)) return WriteEffect(node, effect, GetProperty(node, kStart));
    for (const OfficeRecord& child : node.Children(SlideRecord::time_node)) Write(child);
  }

private:
  void WriteEffect(const OfficeRecord& node, int32_t effect, int32_t start) {
    const uint32_t shape = FindTarget(node);
    if (!shape || (effect != comes && effect != goes)) return;
    if (!m_list) m_list = &m_tree.Insert(m_tree.Insert(m_slide, p::el::timing), p::el::tnLst);
    const Node& time = m_tree.Insert(m_tree.Insert(*m_list, p::el::par), p::el::cTn);
    if (start == on_click) m_tree.Set(time, p::TLCommonTimeNodeData::nodeType, XML::tok::clickEffect);
    const Node& set = m_tree.Insert(m_tree.Insert(time, p::el::childTnLst), p::el::set);
    const Node& behaviour = m_tree.Insert(set, p::el::cBhvr);
    const Node& target = m_tree.Insert(m_tree.Insert(behaviour, p::el::tgtEl), p::el::spTgt);
    m_tree.Set(target, p::TLShapeTargetElement::spid, std::to_string(shape));
    m_tree.SetText(m_tree.Insert(m_tree.Insert(behaviour, p::el::attrNameLst), p::el::attrName), "style.visibility");
    m_tree.Set(m_tree.Insert(m_tree.Insert(set, p::el::to), p::el::strVal), p::TLAnimVariantStringVal::val,
               effect == comes ? "visible" : "hidden");
  }

  XML::Tree& m_tree;
  const Node& m_slide;
  const Node* m_list = nullptr;
};

}  // namespace

void WriteSlideSteps(XML::Tree& tree, const Node& slide, const OldSlide& source) {
  for (const OfficeRecord& tags : source.GetRecord().Children(SlideRecord::tags))
    for (const OfficeRecord& tag : tags.Children(SlideRecord::binary_tag))
      if (const OfficeRecord* data = tag.Child(SlideRecord::binary_tag_data)) {
        const RecordTree records(data->body);
        if (const OfficeRecord* root = records.GetRoot().Child(SlideRecord::time_node))
          return StepWriter(tree, slide).Write(*root);
      }
}

}  // namespace qox::Legacy
