/*
 * Fills the tags of a Word file with JSON data and returns the new file. The steps depend on their
 * order: the source tree is read from the opened document, filled and written back into the same
 * package. Settings, content type and signatures are adapted after that, just before saving.
 */
#include "ooxml/word/WordOutput.h"

#include "io/schema/office/w.h"
#include "io/streams/MemoryFilter.h"
#include "layout/template/TemplateErrors.h"
#include "ooxml/word/write/FilledParts.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

// Fonts that come along are for the text as it was.
void ForgetFonts(opc::Part& main) {
  opc::Part* part = main.Related("/settings");
  const Node* settings = part ? part->Content().Root().First() : nullptr;
  // A file without settings, or without one of these two, gets none added.
  for (const XML::Name name : {w::el::embedTrueTypeFonts, w::el::embedSystemFonts})
    if (const Node* setting = settings ? settings->Child(name) : nullptr)
      part->Edit().Set(*setting, w::OnOff::val, false);
}

// They hold for the package as it was.
void DropSignatures(opc::Package& package) {
  // Without the relationship nothing leads to the signature parts any more. The sweep then drops
  // them, along with whatever else has become unreachable by then.
  opc::Relationships& relationships = package.GetRelationships();
  for (const opc::Relationship* one :
       relationships.FindAll({.type = "/digital-signature/origin", .type_is_suffix = true}))
    relationships.Remove(*one);
  package.RemoveUnreachableParts();
}

// Programs refuse documents that say they are templates.
void MakeDocument(opc::Part& main) {
  constexpr std::pair<StringRef, StringRef> kEnds[] = {
      {"template.main+xml", "document.main+xml"},
      {"template.macroEnabledTemplate.main+xml", "document.macroEnabled.main+xml"}};
  const StringRef type = main.ContentType();
  for (const auto& [old, end] : kEnds) {
    if (!type.EndsWith(old)) continue;
    // Just the end changes: wordprocessingml.template.main+xml becomes
    // wordprocessingml.document.main+xml. A type that matches neither entry stays.
    const std::string made = type.SubView(0, type.size() - old.size()).ToStdString() + end.ToStdString();
    return main.GetPackage().GetContentTypes().Set(main.Name(), made);
  }
}

std::unique_ptr<Filters::Filter> Save(const opc::Package& package) {
  struct Output final : Filters::MemoryFilter {  // saving destroys it: what it holds goes on in the result
    explicit Output(std::unique_ptr<Filters::Filter>& saved) : MemoryFilter(1 << 16, false), result(saved) {}
    ~Output() override { result = CreateInputIterator(); }
    std::unique_ptr<Filters::Filter>& result;
  };
  // Output fills this from its destructor, so it must outlive the saving and is null until then.
  std::unique_ptr<Filters::Filter> saved;
  package.Save(std::make_unique<Output>(saved));
  return saved;
}

}  // namespace

std::unique_ptr<Filters::Filter> FillWordDocument(std::unique_ptr<Filters::Filter> file, const OfficeOptions& options,
                                                  StringRef json, const Layout::TemplateOptions& tags, RunInfo& info) {
  // The type has to be read before the file is moved away.
  const OfficeFileType type = DetermineOfficeFileType(*file);
  OfficeFile opened = OpenOfficeFile(std::move(file), options, info);
  // An encrypted file passes if a docx comes out of it. A file of another type fails even if
  // opening it yields a docx.
  if ((type != OfficeFileType::docx && type != OfficeFileType::encrypted) || opened.type != OfficeFileType::docx)
    Layout::FailTemplate("Templating to office is only supported for docx files.");
  const WordDocument document(std::move(opened), options, info);
  SourceTree source = ReadSource(document, tags, info);
  FillSource(source, json, tags, info);
  WriteFilled(source, document, info);
  ForgetFonts(*document.file.main);
  MakeDocument(*document.file.main);
  DropSignatures(*document.file.package);
  return Save(*document.file.package);
}

}  // namespace qox::OOXML
