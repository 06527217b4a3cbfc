/*
 * Fills a whole document from JSON. The flows are gathered first, those without tags are dropped,
 * and one filler then goes through the others in turn, so its list numbers and iteration count run
 * on from flow to flow.
 */
#include "layout/template/TemplateFill.h"

#include "layout/template/TemplateFiller.h"

namespace qox::Layout {

std::vector<ContentNode*> TakeTemplateFlows(FlowDocument& document, const ElementCopied& tell) {
  std::vector<ContentNode*> flows{&document};
  std::map<const Group*, std::shared_ptr<Group>> copies;  // sections share them
  const auto replace = [&](std::shared_ptr<const Group>& group) {
    if (!group) return;
    // Two sections that point to one header get the same copy. It enters the flows once, and so is
    // filled once.
    std::shared_ptr<Group>& copy = copies[group.get()];
    if (!copy) {
      const auto note = [&tell](const Element& element, Element& made) {
        if (tell) tell(element, made);
      };
      copy.reset(static_cast<Group*>(CopyElement(*group, note).release()));
      flows.push_back(copy.get());
    }
    group = copy;
  };
  for (Element* child = document.First(); child; child = child->Next()) {
    Section& section = *As<Section>(child);
    for (RepeatedContent* content : {&section.header, &section.footer})
      for (auto part : {&RepeatedContent::first, &RepeatedContent::even, &RepeatedContent::other})
        replace(content->*part);
  }
  return flows;
}

bool FillTemplate(FlowDocument& document, StringRef json, const TemplateOptions& options, RunInfo* info,
                  const ElementCopied& tell) {
  TemplateData data(json);
  TemplateTags tags(options.left, options.right);
  std::vector<ContentNode*> flows = TakeTemplateFlows(document, tell);
  // FindIn also records the tags it meets, and the filler looks them up later, so this must run
  // before the filler starts.
  std::erase_if(flows, [&](ContentNode* flow) { return !tags.FindIn(*flow); });  // all are checked before one is filled
  TemplateFiller filler(document, tags, data, options.is_strict, info, tell);
  for (ContentNode* flow : flows) filler.Fill(*flow);
  return !flows.empty();
}

}  // namespace qox::Layout
