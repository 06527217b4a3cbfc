// What a document says of its form as a whole, and of its window.
#include "forms/fields/FormRefresh.h"
#include "io/packages/XMLParser.h"
#include "pdf/field/XfaValues.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/document/AnnotChecks.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

constexpr char kXFA[] = "XFA";

// Moves on to the next element of this name. Names are expected as a namespace, '@' and the local
// name, so "...@config" matches but "...@myconfig" and a bare "config" don't. Each hit raises the
// target depth by one, so calls must follow the order of nesting.
bool Enter(XML::XMLParser& parser, std::string_view name) {
  while (parser.Advance()) {
    const std::string& found = parser.m_element_name;
    if (found.size() <= name.size() || !found.ends_with(name) || found[found.size() - name.size() - 1] != '@') continue;
    ++parser.m_target_depth;
    return true;
  }
  return false;
}

// <config> <acrobat> <acrobat7> <dynamicRender> required
bool AsksForLayout(const Obj& packet, bool is_whole) {
  const auto data = packet.GetDecodedStream();
  Filters::FilterReader reader(*data);
  XML::XMLParser parser(reader, true);
  // A whole form is wrapped in one more element, xdp, which a single packet lacks.
  if (is_whole && !Enter(parser, "xdp")) return false;
  for (const char* const name : {"config", "acrobat", "acrobat7", "dynamicRender"})
    if (!Enter(parser, name)) return false;
  while (parser.Advance())
    if (StringRef(parser.m_text).Trim(" \t\r\n") == "required") return true;
  return false;
}

// Pages that only readers of XFA can lay out
bool IsDynamic(const Obj& xfa) {
  if (xfa.IsStream()) return AsksForLayout(xfa, true);
  // An array holds names and packets in turn: name at 0, packet at 1, name at 2. The first packet
  // called config decides, and a last name without a packet is passed over.
  for (size_t i = 0; xfa.IsArray() && i + 1 < xfa.Size(); i += 2)
    if (xfa.GetAt(i)->IsString() && xfa.GetAt(i)->GetUTF8String() == "config" && xfa.GetAt(i + 1)->IsStream())
      return AsksForLayout(*xfa.GetAt(i + 1), false);
  return false;
}

}  // namespace

void CheckForm(ConformanceRun& run) {
  Obj* const form = run.doc.GetAcroForm();
  if (!form) return;
  const Obj* const xfa = SDF::FindLive(form, kXFA);
  if (xfa && run.IsPDFA() && run.Report(Finding::xfa, form)) {
    // The values must be taken over while the XFA is still there, and the fields drawn once they
    // have them.
    CommitXfaValues(run.doc.GetDocument());  // they are newer than those of the fields
    form->Erase(kXFA);
    ShowFieldValues(run.doc);
  }
  if (xfa && run.IsPDFUA())
    run.Try(Finding::corrupt_document, form, [&] {
      if (IsDynamic(*xfa)) run.Report(Finding::dynamic_xfa, xfa);
    });
  const Obj* const flag = SDF::FindLive(form, "NeedAppearances");
  if (!flag || !run.IsPDFA()) return;
  if (!flag->IsBool())
    run.Report(Finding::corrupt_document, form);
  else if (flag->GetBool() && run.Report(Finding::need_appearances, form))
    ShowFieldValues(run.doc);
  // When converting, the flag goes whatever its value. A true one has had the fields drawn first,
  // as no reader will be asked to do it afterwards.
  if (run.Converts()) form->Erase("NeedAppearances");
}

void CheckDisplayTitle(ConformanceRun& run) {
  if (!run.IsPDFUA()) return;
  Obj& catalog = *run.doc.GetRoot();
  const Obj* const preferences = SDF::FindDict(&catalog, N::ViewerPreferences);
  const Obj* const shows_title = SDF::FindLive(preferences, "DisplayDocTitle");
  // A missing entry, one that is no boolean, and false are all treated alike.
  if (shows_title && shows_title->IsBool() && shows_title->GetBool()) return;
  if (run.Report(Finding::no_display_title, preferences ? preferences : &catalog))
    SDF::GetOrCreateDict(catalog, N::ViewerPreferences).PutBool("DisplayDocTitle", true);
}

}  // namespace qox::PDF::PDFA
