// A Word document as its template is filled: not laid out, but a tree that mirrors the XML, so that all of it can be
// written back.
//
//   section     up to each w:sectPr
//   paragraph, table with rows and cells, text of a run
//   box         a note where it is referred to, or a drawing with text; in the latter a box for each of its texts
//   rule        any other node, which stays as it is; so do paragraphs and tables without tags
//   anchor      the same of what shows nothing, such as the end of a bookmark
#pragma once

#include <memory>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "layout/document/FlowDocument.h"
#include "layout/template/TemplateFill.h"
#include "ooxml/word/document/WordDocument.h"

namespace qox::OOXML {

struct SourceTree {
  struct Place {
    const XML::Node *first = nullptr, *last = nullptr;  // a text has several nodes
    uint32_t order = 0;                                 // in its part
  };
  struct Text {
    std::shared_ptr<const Layout::Style> style;  // kept, as addresses are used again
    Place place;
  };
  struct List {
    std::shared_ptr<const Layout::ListStyle> style;
    int32_t number;                  // as paragraphs name it
    std::set<uint32_t> counts = {};  // what it is counted under, for each strand of the text
  };
  struct Running {
    opc::Part* part;
    std::shared_ptr<const Layout::Group> content;
  };

  // Where an element comes from; null: from nowhere
  const Place* Find(const Layout::Element& element) const;
  // Of text and paragraphs, whose styles tell: that of the nearest one that it is based on.
  const Place* Find(const Layout::Style& style) const;
  // The id of the heading's style that it is, or is based on; empty: none
  StringRef FindHeading(const Layout::Style& style) const;

  std::shared_ptr<Layout::FlowDocument> flow;
  bool has_tags = false;  // in the text of the document itself, or in a note
  std::unordered_map<const Layout::Style*, Text> texts;
  std::unordered_map<uint64_t, Place> others;  // by their serials
  std::unordered_map<const Layout::ListStyle*, List> lists;
  std::unordered_map<const XML::Node*, uint32_t> orders;          // of the first thing in each wrapper or text of a box
  std::unordered_map<const XML::Node*, const XML::Node*> strays;  // the first node that stands between a row, or the
                                                                  // end of a table, and the row above
  std::unordered_map<const XML::Node*, std::pair<uint32_t, uint32_t>> spans;  // of cells: columns and rows
  std::unordered_set<const XML::Node*> changed;                               // wrappers whose text has tags
  std::unordered_map<const Layout::Style*, std::string> headings;             // ids of the styles
  std::vector<Running> running;                                               // headers and footers with tags
};

bool IsProperties(const XML::Node& node);  // of what lies around it
bool IsWrapper(const XML::Node& node);     // a run, or what lies around runs or blocks: opened for each of them

SourceTree ReadSource(const WordDocument& document, const Layout::TemplateOptions& tags, RunInfo& info);
void FillSource(SourceTree& source, StringRef json, const Layout::TemplateOptions& tags, RunInfo& info);

}  // namespace qox::OOXML
