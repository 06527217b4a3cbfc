#include "editor/commands/replace/FindReplace.h"

#include "base/values/FindOption.h"
#include "editor/EditError.h"
#include "editor/commands/replace/TextReplacer.h"
#include "pdf/doc/PageSet.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Editor::FindReplace {
namespace {

constexpr double kSmallest = 0.65;  // as small as letters may become

int32_t GetNumber(OptionsBase& options, const char* name) {
  const OptionValue value = options.Get(name);
  return value.IsNone() ? 0 : value.GetInt();
}

bool IsOn(OptionsBase& options, const char* name) { return FindOption<bool>(options, name).value_or(false); }

std::vector<uint32_t> GetPages(const PDFDoc& doc, OptionsBase& options) {
  const uint32_t count = doc.GetPageCount();
  const std::string given = FindOption<std::string>(options, "Pages").value_or("");
  return PageSet::OfExisting(given.c_str(), count).GetPages();
}

ReplaceRequest ReadRequest(const UString& from, const UString& to, OptionsBase& options) {
  ReplaceRequest request{.from = from, .to = to};
  const int32_t mode = GetNumber(options, "MatchMode"), reflow = GetNumber(options, "ReflowMode");
  const bool match_case = IsOn(options, "MatchCase"), whole_words = IsOn(options, "WholeWords");
  if (mode == 2) request.mode = MatchMode::wildcards;
  if (mode == 3) request.mode = MatchMode::expression;
  request.match_case = match_case && mode != 3;
  request.whole_words = whole_words && mode != 3;
  request.reflow.fitting = {.smallest = kSmallest, .closest = kUsualClosest};
  if (reflow == 1) request.reflow.mode = ReflowMode::text;
  if (reflow == 2) request.reflow.mode = ReflowMode::line;
  constexpr Alignment kAlignments[] = {Alignment::left, Alignment::centre, Alignment::right, Alignment::full};
  const int32_t alignment = GetNumber(options, "Alignment");
  if (alignment >= 1 && alignment <= 4) request.reflow.alignment = kAlignments[alignment - 1];
  return request;
}

}  // namespace

void FindReplaceText(const PDFDoc& doc, const UString& from, const UString& to, OptionsBase& options) {
  const std::vector<uint32_t> pages = GetPages(doc, options);
  const ReplaceRequest request = ReadRequest(from, to, options);
  EditSession& session = doc.GetDocument().Part<EditSession>();
  try {
    session.Commit();                             // what commands have changed stays, also when this fails
    session.text_rules.is_one_paragraph = false;  // an earlier command may have wanted that for itself
    TextReplacer replacer(session, request);
    for (const uint32_t page : pages) replacer.ReplaceOnPage(page);
    replacer.FlowBetweenPages({});
    session.Commit();
  } catch (const EditError& error) {
    session.Drop();
    // Callers know this text.
    Common::Throw("", 0, "", "Content Editing", "%u, %s: %s", error.GetErrorCode(), GetCodeText(error.GetErrorCode()),
                  error.GetMessage().c_str());
  } catch (...) {
    session.Drop();
    throw;
  }
}

}  // namespace qox::PDF::Editor::FindReplace
