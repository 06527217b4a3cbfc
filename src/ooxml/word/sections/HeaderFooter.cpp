// Headers, footers and page numbers of sections.
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/document/WordBuild.h"
#include "ooxml/word/fields/TableOfContents.h"
#include "ooxml/word/sections/SectionFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::Group;
using XML::Node;

using Parts = std::vector<opc::Part*>;

// Belongs to the build and lives on from section to section, which is how a section gets the
// headers and footers that it doesn't name itself.
struct HeadersAndFooters {
  // By the parts in their order: the same two the other way round are built separately.
  std::map<Parts, std::shared_ptr<const Group>> built;
  Layout::RepeatedContent header, footer;  // that were named last, whether they show or not
};

// They are built once, for all sections that show them. Several in one place stand below each other, a line apart.
std::shared_ptr<const Group> BuildParts(WordBuild& build, const Parts& parts) {
  // The entry is made first and filled at the end. That works because adding to a std::map leaves
  // its other iterators valid.
  const auto [place, is_new] = build.Part<HeadersAndFooters>().built.try_emplace(parts);
  if (!is_new) return place->second;
  const auto group = std::make_shared<Group>();
  for (opc::Part* part : parts) {
    // The empty paragraph takes the style of the one before it, so that the gap is as high as its
    // lines. There is none in front of the first part, nor after a part that ends with something
    // other than a paragraph.
    if (const auto* last = Layout::As<Layout::Paragraph>(group->Last())) group->Add<Layout::Paragraph>(last->style);
    // New for each part, so a field left open in one can't swallow the next.
    std::vector<OpenField> fields;
    Attempt(build.info, *group, part->Name(), [&] {
      for (XML::Walk walk(part->Content().Root()); const Node* root = walk.Next();)
        BuildBlocks(build, {.into = group.get(), .part = part, .fields = &fields, .is_repeated = true}, *root);
    });
  }
  return place->second = group;
}

// Changes only the places that the section names; the others keep what an earlier section gave
// them.
void TakeReferences(WordBuild& build, const Node& section, XML::Name kind, Layout::RepeatedContent& into) {
  // Collected by place first, since two references of one type have to be built together, as one
  // group.
  std::map<std::shared_ptr<const Group>*, Parts> named;
  for (XML::Walk walk(section); const Node* reference = walk.Next();) {
    if (reference->GetName() != kind) continue;
    const auto type = reference->Get(w::HdrFtrRef::type);
    opc::Part* part = build.document.file.main->Related(reference->Get(w::HdrFtrRef::r_id).value_or(StringRef()));
    // A reference that leads to no part is skipped and doesn't clear its place. A type other than
    // first and even, or none, means all other pages.
    if (part) named[type == tok::first ? &into.first : type == tok::even ? &into.even : &into.other].push_back(part);
  }
  for (const auto& [place, parts] : named) *place = BuildParts(build, parts);
}

// What stands nowhere hides the others' all the same, on the first page and on even ones.
void SetEmpty(std::shared_ptr<const Group>& content, bool counts) {
  if (!counts)
    content = nullptr;
  else if (!content)
    content = std::make_shared<const Group>();
}

}  // namespace

// Has to be called for the sections in their order in the document, as each builds on the headers
// and footers named before it.
void SetSection(WordBuild& build, const Node& properties, Layout::Section& into) {
  HeadersAndFooters& last = build.Part<HeadersAndFooters>();
  TakeReferences(build, properties, w::el::headerReference, last.header);
  TakeReferences(build, properties, w::el::footerReference, last.footer);
  into.columns = ReadColumns(properties);
  into.line_numbers = ReadLineNumbers(properties, build.document);
  into.first_page = ReadFirstPage(properties);
  // The section's own settings go second, as they override those of the document.
  into.notes = ReadNoteNumbering(build.document.settings.footnotes, properties.Child(w::el::footnotePr),
                                 Layout::NumberFormat::decimal);
  into.border = ReadPageBorder(properties, build.document.context.colors);
  constexpr TokenRow<Layout::Alignment> kDown[] = {{tok::center, Layout::Alignment::middle},
                                                   {tok::bottom, Layout::Alignment::end}};
  const Node* down = properties.Child(w::el::vAlign);
  into.down = Map(kDown, down ? down->Get(w::VerticalJc::val) : std::nullopt, Layout::Alignment::begin);
  // Copies, because SetEmpty changes them. A first header named in a section without titlePg is
  // hidden there, but stays in `last` for a later section that has titlePg.
  into.header = last.header;
  into.footer = last.footer;
  for (Layout::RepeatedContent* content : {&into.header, &into.footer}) {
    SetEmpty(content->first, IsOn(&properties, w::el::titlePg));
    SetEmpty(content->even, build.document.settings.has_even_headers);
  }
  const Node* numbers = properties.Child(w::el::pgNumType);
  if (!numbers) return;
  constexpr int32_t kMostPages = 1 << 30;  // so that counting on never ends beyond the numbers
  into.first_number = numbers->Get(w::PageNumber::start);
  // Leaves room for over a billion further pages below the largest 32-bit number.
  if (into.first_number) into.first_number = std::min(*into.first_number, kMostPages);
  into.number_format = ReadNumberFormat(numbers->Get(w::PageNumber::fmt), {});
  const int32_t level = numbers->Get(w::PageNumber::chapStyle).value_or(0);
  // The level is part of the style's name: 2 looks for "heading 2". Without chapStyle the level is
  // 0, and the page number gets no chapter.
  const WordStyle* heading = build.document.styles.FindNamed("heading " + std::to_string(level));
  if (level < 1 || !heading) return;
  build.Part<RunningStyles>().styles.insert(heading);
  into.chapter = GetRunningName(*heading, true);
}

}  // namespace qox::OOXML
