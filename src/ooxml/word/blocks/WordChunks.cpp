// Parts of the text that the file holds in another format.
#include <set>

#include "io/schema/office/Tokens.h"
#include "io/streams/ExtBufInputFilter.h"
#include "layout/input/text/TextInput.h"
#include "layout/template/markup/InsertMarkup.h"
#include "legacy/mail/mime/MimePart.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/WordInput.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;

constexpr char kWebStyle[] = "NormalWeb";

// Text looks as in browsers.
std::shared_ptr<Layout::Style> MakeWebStyle() {
  auto style = std::make_shared<Layout::Style>();
  style->Set<&ResolvedFormat::font>("Times New Roman").Set<&ResolvedFormat::size>(Layout::ToUnits({12}));
  style->Set<&ResolvedParagraph::before>(Layout::ToUnits({14})).Set<&ResolvedParagraph::after>(Layout::ToUnits({14}));
  return style;
}

bool KeepsItsLook(const XML::Node& chunk) { return IsOn(&chunk, w::el::altChunkPr, w::el::matchSrc); }

// Numbers of lists go on behind those that the document has.
void MoveLists(Layout::ContentNode& node, uint32_t by) {
  if (auto* paragraph = Layout::As<Layout::Paragraph>(&node); paragraph && paragraph->item) paragraph->item->list += by;
  for (Layout::Element* element = node.First(); element; element = element->Next())
    if (auto* inner = Layout::AsNode(element)) MoveLists(*inner, by);
}

// About the bytes that it takes.
size_t GetSize(const Layout::ContentNode& node) {
  constexpr size_t kElement = 64;
  size_t size = 0;
  for (const Layout::Element* element = &node; element; element = Layout::NextInTree(*element, node)) {
    const auto* run = Layout::As<Layout::TextRun>(element);
    size += kElement + (run ? run->text.size() : 0);
  }
  return size;
}

// A small file could name a long text thousands of times.
struct ChunkTexts {
  std::set<const opc::Part*> known = {};
  size_t repeated = 0;  // bytes
  std::shared_ptr<size_t> documents = std::make_shared<size_t>(0);
};

// The text of another document stands on the pages of this one.
void AddDocument(WordBuild& build, const opc::Part& part, Layout::ContentNode& into) {
  constexpr int kDeepest = 5;
  constexpr size_t kMostRepeated = 16 << 20, kLeast = kMostRepeated / 1000;  // bytes, and those of an empty one
  OfficeOptions options = build.document.options;
  QOX_REQUIRE(++options.depth <= kDeepest, "documents stand in each other too deep");
  ChunkTexts& texts = build.Part<ChunkTexts>();
  const bool is_repeated = options.repeated || !texts.known.insert(&part).second;
  if (!options.repeated) options.repeated = texts.documents;
  QOX_REQUIRE(!is_repeated || *options.repeated < kMostRepeated, "there are too many");
  if (is_repeated) *options.repeated += kLeast;
  options.shows_comments = false;  // they have numbers of their own
  const ByteSpan data = part.Data();
  auto file = Filters::ExtSharedBufInputFilter::CreateFromCopy(data.bytes.data(), data.bytes.size());
  const auto document = ReadWordDocument(std::move(file), options, build.info);
  if (is_repeated) *options.repeated += GetSize(*document);
  MoveLists(*document, build.flow.list_count);
  build.flow.list_count += document->list_count;
  for (Layout::Element* section = document->First(); section; section = section->Next())
    while (Layout::Element* block = Layout::AsNode(section)->First())
      into.Insert(Layout::AsNode(section)->Take(*block));
}

bool IsRepeatedTooOften(WordBuild& build, const opc::Part& part, size_t size) {
  constexpr size_t kMostRepeated = 2 << 20;
  ChunkTexts& texts = build.Part<ChunkTexts>();
  if (texts.known.insert(&part).second) return false;
  texts.repeated += size;
  return texts.repeated > kMostRepeated;
}

// A paragraph with the look of the text around, or the one above when its end was removed. That is never an empty one:
// it may be the paragraph that the chunk stands in, which is still being built.
Layout::Paragraph& AddPlace(WordBuild& build, const Story& story, const XML::Node& chunk) {
  const Layout::Element* above = story.into->Last();
  BuildParagraph(build, story, chunk);
  auto* added = Layout::As<Layout::Paragraph>(story.into->Last());
  const bool is_good = added && (added != above || added->First());
  return is_good ? *added : story.into->Add<Layout::Paragraph>(std::make_shared<Layout::Style>());
}

}  // namespace

void BuildChunk(WordBuild& build, const Story& story, const XML::Node& chunk) {
  if (IsHidden(story)) return;
  Layout::Paragraph& paragraph = AddPlace(build, story, chunk);
  build.last = {};
  const opc::Part* part = story.part->Related(chunk.Get(w::AltChunk::r_id).value_or(StringRef()));
  if (!part) return;
  const StringRef type = part->ContentType();
  const bool is_document = type.StartsWith("application/vnd.openxmlformats-officedocument.wordprocessingml") ||
                           type.StartsWith("application/msword") || type.StartsWith("application/rtf") ||
                           type.StartsWith("text/rtf");
  if (is_document) {
    if (!paragraph.First()) story.into->Take(paragraph);  // else it is one above, whose end was removed
    Attempt(build.info, *story.into, "A document in this one is left out",
            [&] { AddDocument(build, *part, *story.into); });
    return;
  }
  const ByteSpan data = part->Data();
  const std::optional<std::string> page = type.StartsWith("text/") ? std::nullopt : Legacy::FindWebPage(data.AsText());
  const bool is_html = page || type.StartsWith("text/html") || type.StartsWith("application/xhtml+xml");
  if (!is_html && !type.StartsWith("text/plain"))
    return build.info.Warn("Text in another format is left out: " + type.ToStdString());

  if (IsRepeatedTooOften(build, *part, data.bytes.size()))
    return build.info.Warn("Text is left out: the same is repeated too often");

  const std::string text = Layout::DecodeText(page ? StringRef(*page) : data.AsText());
  auto& place = paragraph.Add<Layout::TextRun>("", paragraph.style);
  if (!is_html) {
    place.text = text;
    return NormalizeLineEndings(place.text);
  }
  const bool keeps_look = KeepsItsLook(chunk);
  std::shared_ptr<Layout::Style> web = MakeNamedStyle(build, story, kWebStyle);
  if (!web) web = MakeWebStyle();
  if (keeps_look) place.style = web;
  try {
    InsertMarkup(place, text, Layout::MarkupKind::html, build.flow,
                 {.web_paragraph = web, .ignores_headings = keeps_look, .info = &build.info});
  } catch (const Common::Exception& error) {
    build.info.Warn("The rest of a part in HTML is left out: " + std::string(error.GetMessage()));
  }
  Layout::ContentNode& last = *place.Parent();
  if (last.First() == &place && !place.Next()) last.Parent()->Take(last);
}

}  // namespace qox::OOXML
