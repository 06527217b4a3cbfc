/*
 * Checks one document against its PDF/A or PDF/UA level and, in a conversion, mends much of what
 * it finds. RunSteps hands the same ConformanceRun from step to step. A check mostly asks Report
 * about a finding and changes the document only when that returns true. Transparency goes first,
 * then come the entries of the document and its objects by number, and PageChecks follows with the
 * pages. Tags are written last. An attached file takes the same path in a nested run, which
 * IsArchive starts and whose depth it limits.
 */
#include "tools/conformance/steps/Steps.h"

#include <algorithm>
#include <cmath>

#include "base/core/Ascii.h"
#include "base/values/Sha2.h"
#include "io/streams/ExtBufInputFilter.h"
#include "os/Random.h"
#include "pdf/doc/PDFDocInfo.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/security/StdSecurityHandler.h"
#include "tools/conformance/content/ContentSyntax.h"
#include "tools/conformance/document/Actions.h"
#include "tools/conformance/document/AnnotChecks.h"
#include "tools/conformance/document/Attachments.h"
#include "tools/conformance/document/NameTexts.h"
#include "tools/conformance/document/StreamChecks.h"
#include "tools/conformance/document/Structure.h"
#include "tools/conformance/fonts/FontChecks.h"
#include "tools/conformance/steps/Compliance.h"
#include "tools/conformance/steps/OpaqueLooks.h"
#include "tools/conformance/steps/TransparentPages.h"
#include "tools/conformance/xmp/Metadata.h"
#include "tools/sanitize/HiddenLayers.h"
#include "tools/tagging/marks/DocumentTagger.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// The two standards want different things. PDF/A allows no encryption, so the handler is dropped.
// PDF/UA only asks that the permissions let assistive programs read the text.
void CheckEncryption(ConformanceRun& run) {
  SDF::Document& doc = run.doc.GetDocument();
  const Obj* const encrypt = SDF::FindLive(doc.GetObj(0), N::Encrypt);
  if (!encrypt) return;
  if (run.IsPDFA() && run.Report(Finding::encrypted)) run.doc.SetSecurityHandler(nullptr);
  if (!run.IsPDFUA()) return;
  // Bit 10 of /P, counted from 1. The number is signed and often negative: -1 has all bits set and
  // passes, while -3904 ends in the bits 0x0C0, lacks this one and is reported.
  constexpr int64_t kAccessible = 0x200;
  const Obj* const permissions = SDF::FindNumber(encrypt, N::P);
  if (permissions && static_cast<int64_t>(permissions->GetNumber()) & kAccessible) return;
  run.Report(permissions ? Finding::no_accessibility_ua : Finding::no_permissions_ua, encrypt);
}

void CheckIdentifier(ConformanceRun& run) {
  if (!run.IsPDFA() || !run.Converts()) return;
  Obj& trailer = *run.doc.GetDocument().GetObj(0);
  const Obj* const ids = SDF::FindArray(&trailer, N::ID);
  const auto is_sound = [&](size_t i) { return ids->GetAt(i)->IsString() && ids->GetAt(i)->Size() > 0; };
  // The order matters: is_sound reads the array without a look at null or size, so both tests must
  // come before it.
  if (ids && ids->Size() == 2 && is_sound(0) && is_sound(1)) return;
  unsigned char id[16];
  os::FillRandom(id, sizeof id);
  // Both halves get the same 16 random bytes, as in a file that has just been made. A sound pair
  // is kept, since it tells which file this one came from.
  Obj& made = *trailer.PutArray(N::ID);
  for (int i = 0; i < 2; ++i) made.PushBackString(StringRef(id, sizeof id));
}

// In part 1 only integers may be large.
void RoundLargeReals(Obj& object) {
  // A list of open values takes the place of recursion, so deep nesting can't use up the stack.
  // Indirect values are left out: CheckObjects comes to them by their own numbers, and following
  // them could lead round in circles.
  std::vector<Obj*> open = {&object};
  const auto add = [&](Obj& value) {
    if (!value.IsIndirect() && (value.IsNumber() || value.IsContainer())) open.push_back(&value);
  };
  while (!open.empty()) {
    Obj& next = *open.back();
    open.pop_back();
    if (next.IsNumber()) {
      const double value = next.GetNumber(), rounded = std::nearbyint(value);
      // Whole numbers stay as they are, however large. Where 40000.5 is over the limit it becomes
      // 40000, because nearbyint takes a tie to the even neighbour in the usual rounding mode.
      if (std::abs(value) > kLargestReal && rounded != value) next.SetNumber(rounded);
    } else if (next.IsArray()) {
      for (size_t i = 0; i < next.Size(); ++i) add(*next.GetAt(i));
    } else if (next.IsDict() || next.IsStream()) {
      for (const SDF::DictEntry entry : next.Entries()) add(*entry.value);
    }
  }
}

void CheckObjects(ConformanceRun& run) {
  // This is 2^23 - 1, and a count of exactly that still passes. Part 4 has no such limit.
  constexpr uint64_t kMostObjects = 8388607;
  SDF::Document& doc = run.doc.GetDocument();
  const uint64_t count = doc.xref.GetSize();
  if (run.IsPDFA() && !run.IsPart4() && count > kMostObjects) run.Report(Finding::too_many_objects);
  Associations associations;
  // Number 0 stands for the trailer and is left out. The count was taken before the loop, so
  // objects that a check adds at the end are not visited.
  for (uint32_t number = 1; number < count; ++number) {
    SDF::Indirect* const object = doc.GetObj(number);
    if (object->IsFree()) continue;
    run.Try(Finding::corrupt_document, object, [&] {
      // Values are mended before the checks below look at them. Large reals matter in part 1 only;
      // in the other cases names are rewritten instead.
      if (run.Converts()) run.IsPart1() ? RoundLargeReals(*object) : WriteNamesAsUTF8(*object);
      if (object->IsStream() || object->IsDict()) associations.Note(*object);
      if (object->IsStream())
        CheckStream(run, *object);
      else if (object->IsDict() && CheckFileSpec(run, *object))
        associations.AddFile(*object);
    });
  }
  // Comes after the loop, since a file and the object that names it may have their numbers in
  // either order.
  associations.Finish(run);
}

// Of a document whose authors gave some readers rights, or restricted changes
void CheckPermissions(ConformanceRun& run) {
  Obj& catalog = *run.doc.GetRoot();
  const Obj* const permissions = SDF::FindLive(&catalog, N::Perms);
  if (!run.IsPDFA() || !permissions) return;
  // In part 1 the entry is a finding whatever it holds. Later parts look inside.
  bool is_sound = !run.IsPart1() && permissions->IsDict();
  if (is_sound) {
    for (const SDF::DictEntry entry : permissions->Entries())
      is_sound &= entry.key->Text() == "UR3" || entry.key->Text() == "DocMDP";
    const Obj* const references = SDF::FindLive(SDF::FindDict(permissions, "DocMDP"), "Reference");
    if (references && !run.IsPart4()) {
      is_sound &= references->IsArray();
      // Stops at the first bad reference. That it is a dictionary has to be known before its keys
      // are looked up. One with a DigestMethod, for example, makes the whole entry unsound, and
      // then all of /Perms goes, not just this reference.
      for (size_t i = 0; is_sound && i < references->Size(); ++i) {
        const Obj* const reference = references->GetAt(i);
        is_sound = reference->IsDict();
        for (const char* const key : {"DigestLocation", "DigestMethod", "DigestValue"})
          is_sound = is_sound && !reference->FindObj(key);
      }
    }
  }
  if (!is_sound && run.Report(Finding::permissions, permissions)) catalog.Erase(N::Perms);
}

// Used for the usual configuration and the others alike. Findings are reported on the layers as a
// whole, but the changes go into the configuration at hand.
void CheckConfiguration(ConformanceRun& run, const Obj& layers, Obj& configuration) {
  const Obj* const name = SDF::FindLive(&configuration, N::Name);
  // An empty string counts as a name for PDF/A, but not for PDF/UA.
  const bool has_name = name && name->IsString() && !(run.IsPDFUA() && name->Size() == 0);
  if (!has_name && run.Report(Finding::layer_without_name, &layers)) configuration.PutString(N::Name, "Auto");
  if (!run.IsPart4() && SDF::FindLive(&configuration, N::AS) &&
      run.Report(Finding::layer_with_automatic_state, &layers))
    configuration.Erase(N::AS);
}

void CheckLayers(ConformanceRun& run) {
  Obj& catalog = *run.doc.GetRoot();
  Obj* const layers = SDF::FindDict(&catalog, "OCProperties");
  if (!layers) return;
  if (run.IsPart1()) {
    if (!run.Report(Finding::layers, &catalog)) return;
    // Content of hidden layers has to go while /OCProperties still tells which ones are hidden.
    // Once that entry is erased, nothing would keep them from being drawn.
    Originals originals(run.doc);
    RemoveHiddenLayers(run.doc, originals);  // they would show
    originals.Free();
    catalog.Erase("OCProperties");
    return;
  }
  if (!SDF::FindLive(layers, "OCGs")) {  // there are none
    // Not a finding, so a mere check passes over it; only a conversion tidies it away.
    if (run.Converts()) catalog.Erase("OCProperties");
    return;
  }
  Obj* usual = SDF::FindDict(layers, N::D);
  // The new dictionary is empty, so the check that follows finds that it has no name and reports
  // that too.
  if (!usual && run.Report(Finding::bad_structure, layers)) usual = layers->PutDict(N::D);
  if (usual) CheckConfiguration(run, *layers, *usual);
  const Obj* const others = SDF::FindArray(layers, "Configs");
  for (size_t i = 0; others && i < others->Size(); ++i)
    if (others->GetAt(i)->IsDict()) CheckConfiguration(run, *layers, *others->GetAt(i));
}

void CheckCatalog(ConformanceRun& run) {
  Obj& catalog = *run.doc.GetRoot();
  if (!run.IsPDFA()) return;
  if (SDF::FindLive(&catalog, "Requirements") && run.Report(Finding::requirements, &catalog))
    catalog.Erase("Requirements");
  const Obj* const rendering = SDF::FindLive(&catalog, "NeedsRendering");
  // Only a plain false may stay. True is reported, and so is a value that isn't a boolean.
  if (rendering && !(rendering->IsBool() && !rendering->GetBool()) && run.Report(Finding::needs_rendering, &catalog))
    catalog.Erase("NeedsRendering");
  const Obj* const version = SDF::FindLive(&catalog, N::Version);
  if (!version) return;
  // Part 1 rests on PDF 1.4, so a conversion drops the entry without a finding.
  if (run.IsPart1() && run.Converts()) catalog.Erase(N::Version);
  if (!run.IsPart4()) return;
  const StringRef text = version->IsName() ? version->GetName() : "";
  // "2.0" passes, "1.7" and "2.10" don't. The size is tested first, so that reading the third
  // character stays within the text. A value that isn't a name counts as empty and fails.
  const bool is_sound = text.size() == 3 && text.StartsWith("2.") && IsDigit(text[2]);
  if (!is_sound && run.Report(Finding::wrong_version, version)) catalog.Erase(N::Version);
}

// PDF/A-4 tells all in its metadata. What is left of /Info serves programs that keep data of their own in the file.
void CheckInfo4(ConformanceRun& run) {
  Obj& trailer = *run.doc.GetDocument().GetObj(0);
  Obj* const info = SDF::FindDict(&trailer, N::Info);
  if (!run.IsPart4()) return;
  const auto put_date = [&] {
    Date now;
    now.SetCurrentTime();
    PDFDocInfo(&trailer).SetDate("ModDate", now);
  };
  // Private data in the catalog decides the rest: with it /Info may stay, but with a ModDate
  // alone; without it /Info has to go.
  const bool has_private_data = SDF::FindDict(run.doc.GetRoot(), N::PieceInfo);
  if (!info) {
    if (has_private_data && run.Converts()) put_date();
    return;
  }
  if (!has_private_data) {
    if (run.Report(Finding::info_present, info)) trailer.Erase(N::Info);
    return;
  }
  // The keys are copied first, because erasing entries while walking over them would upset the
  // walk.
  std::vector<std::string> others;
  for (const SDF::DictEntry entry : info->Entries())
    if (entry.key->Text() != "ModDate") others.push_back(entry.key->GetName());
  const bool has_date = SDF::FindLive(info, "ModDate");
  // With a ModDate and a Title, the Title goes and the date stays. An empty /Info is reported as
  // well, for want of a date, and then gets the present time.
  if ((has_date && others.empty()) || !run.Report(Finding::info_entries, info)) return;
  for (const std::string& key : others) info->Erase(key);
  if (!has_date) put_date();
}

// Holds what the checks of pages share, so that profiles, fonts and colours met on one page are
// still known on the next. The members refer to each other and are built in the order of their
// declaration: one that is handed to another must stand above it.
class PageChecks {
public:
  explicit PageChecks(ConformanceRun& run)
      : m_run(run),
        m_profiles(run),
        m_intents(run, m_profiles),
        m_content(run, m_intents, m_profiles),
        m_fonts(run, m_content) {
    // Content and fonts need each other. The fonts get theirs when they are built, the content
    // only here, when both exist.
    m_content.texts = &m_fonts;
  }

  // The intents of the catalog come before the pages. Both calls of Finish have to wait for the
  // last page, and the fonts, which hold on to the content checks, finish before them.
  void RunAll() {
    m_run.Try(Finding::corrupt_document, m_run.doc.GetRoot(), [&] { m_intents.CheckCatalog(); });
    for (PageIterator page = m_run.doc.GetPageIterator(1); !page.AtEnd(); ++page) {
      const Page current = page.Current();
      m_run.Try(Finding::corrupt_content, current.GetSDFObj(), [&] { Check(current); });
    }
    m_fonts.Finish();
    if (m_run.Converts()) m_content.Finish();
  }

private:
  void Check(const Page& page) {
    Obj& dictionary = *page.GetSDFObj();
    // Must come before the rest: the last test of this method asks for the current intent, which
    // belongs to this page from here on.
    m_intents.BeginPage(page);
    if (m_run.GetPart() == 2 || m_run.GetPart() == 3) CheckSize(page);
    if (m_run.IsFrom2On() && SDF::FindLive(&dictionary, "PresSteps") &&
        m_run.Report(Finding::presentation_steps, &dictionary))
      dictionary.Erase("PresSteps");
    // Actions and thumbnail have a Try of their own, so that trouble with them doesn't cost the
    // page the check of its content.
    m_run.Try(Finding::corrupt_document, &dictionary, [&] { CheckPageActions(m_run, page); });
    m_run.Try(Finding::corrupt_document, &dictionary, [&] { m_content.CheckThumbnail(page); });
    bool is_transparent = m_content.CheckPage(page);
    // With |= the annotations are checked even when the page is already known to be transparent;
    // || would skip them and their findings.
    is_transparent |= CheckAnnotations(m_run, m_content, m_intents, page);
    const Obj* const group = SDF::FindDict(&dictionary, N::Group);
    if (m_run.IsPart1() && group && m_run.Report(Finding::transparency_group, group)) dictionary.Erase(N::Group);
    // Without a group, and without an intent that gives a number of components, nothing says in
    // which colours to mix. This is only reported; the page is left as it is.
    if (m_run.IsFrom2On() && !group && is_transparent && !m_intents.GetCurrent().components)
      m_run.Report(Finding::page_without_group, &dictionary);
  }

  void CheckSize(const Page& page) {
    constexpr double kLeast = 3, kMost = 14400;
    // The corners may come in either order, hence the absolute values. In units of 1/72 inch, 300
    // by 300 fits, but 2 by 500 is too narrow and 100 by 15000 too long.
    const auto fits = [&](const Rect& box) {
      const double width = std::abs(box.x2 - box.x1), height = std::abs(box.y2 - box.y1);
      return std::min(width, height) >= kLeast && std::max(width, height) <= kMost;
    };
    for (const N key : {N::MediaBox, N::CropBox}) {
      Obj* const box = page.FindInheritedAttribute(key);
      if (box && box->IsArray() && !fits(SDF::RectArray(box))) m_run.Report(Finding::page_size, page.GetSDFObj());
    }
  }

  ConformanceRun& m_run;
  Profiles m_profiles;
  OutputIntents m_intents;
  ContentChecks m_content;
  FontChecks m_fonts;
};

// The 32 raw bytes, not hex digits. They serve as a key only and may contain zeros.
std::string GetDigest(const std::vector<unsigned char>& file) {
  Sha256Context context;
  Sha256Init(&context);
  Sha256Update(&context, file.data(), file.size());
  uint8_t digest[32];
  Sha256Final(&context, digest);
  return {digest, std::end(digest)};
}

// Of an attached file: the level that it claims, or else the basic one of that part. Files that have each other in many
// places are checked once; what lies too deep can't be vouched for.
bool IsArchive(const ConformanceRun& run, const std::vector<unsigned char>& file) {
  constexpr int kDeepest = 16;
  if (run.settings.depth >= kDeepest) return false;
  // A file can be checked twice, at its own level and at the basic one, and each run takes a
  // source of its own.
  const auto open = [&] { return Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size()); };
  const int32_t declared = GetDeclaredLevel(PDFDoc::CreateFromBuffer(file.data(), file.size()));
  // Relies on the order of the levels. Files of parts 1 and 2 are always allowed, and those from
  // e_4 on only inside a part 4 document.
  const bool is_allowed = (declared >= e_1a && declared <= e_2u) || (run.IsPart4() && declared >= e_4);
  if (!is_allowed) return false;
  // Nested runs get the map of the run that started them. A run without one makes it here, for
  // this file and what lies inside it.
  const auto archives = run.settings.archives ? run.settings.archives : std::make_shared<std::map<std::string, bool>>();
  // The answer is false until the check is done, so a copy met again on the way down gets that at
  // once and doesn't start another run.
  const auto [known, is_new] = archives->try_emplace(GetDigest(file), false);
  if (!is_new) return known->second;
  // e_1a leads to e_1b and e_2u to e_2b. A file whose tags are poor can thus still pass at the
  // basic level of its part.
  const int32_t basic = declared <= e_1b ? e_1b : declared <= e_2u ? e_2b : e_4;
  const auto conforms = [&](int32_t level) {
    const RunSettings settings{
        .level = level, .stops_at_first = true, .depth = run.settings.depth + 1, .archives = archives};
    return PDFACompliance(open(), settings, "").GetLog().GetCodes().empty();
  };
  // Nested runs may have added to the map by now, but inserting into a std::map leaves its
  // iterators valid. The second run only takes place if the first fails and its level wasn't the
  // basic one already.
  return known->second = conforms(declared) || (basic != declared && conforms(basic));
}

void TagPages(ConformanceRun& run) {
  if (!run.Converts() || run.settings.structure.empty()) return;
  structure_zones::DocumentTagger tagger(run.doc, run.settings.structure);
  for (PageIterator page = run.doc.GetPageIterator(1); !page.AtEnd(); ++page)
    run.Try(Finding::corrupt_content, page.Current().GetSDFObj(),
            [&] { tagger.MarkPage(page.Current(), page.GetPageNumber()); });
  // The structure can be written only when the pages have their marks.
  tagger.WriteStructure(run.settings.figure_prefix);
  // The type Annot came with PDF 1.5 and is unknown to part 1, so it is mapped to one that PDF 1.4
  // has.
  if (run.IsPart1()) Struct::STree(run.doc.GetStructTree()).GetOrCreateRoleMap().PutName("Annot", "NonStruct");
}

}  // namespace

void RunSteps(ConformanceRun& run) {
  // Set before the steps, so that checks of attached files can ask. It refers to the run and must
  // not outlive it.
  run.is_archive = [&run](const std::vector<unsigned char>& file) { return IsArchive(run, file); };
  const auto step = [&](auto check) { run.Try(Finding::corrupt_document, nullptr, [&] { check(run); }); };
  // Both steps for transparency need the document as it came: in part 1 CheckLayers erases the
  // layers, and pictures made after that couldn't tell which were hidden. New objects made here
  // also still pass through CheckObjects.
  step(FlattenTransparentPages);
  step(MakeLooksOpaque);
  step(CheckEncryption);
  step(CheckIdentifier);
  // This finding counts only for PDF/A and in a linearized file. Otherwise, what the log has of it
  // so far is taken out.
  if (!run.IsPDFA() || !run.doc.GetDocument().GetLinearizationDict())
    run.GetLog().Forget(static_cast<int32_t>(Finding::ids_differ));
  step(CheckStructure);
  step(CheckObjects);
  step(CheckPermissions);
  step(CheckNames);
  step(CheckLayers);
  step(CheckCatalog);
  if (run.IsPDFA()) step(CheckMetadata);
  // The inner call comes first, as its result is what the language is checked with.
  if (run.IsPDFUA()) step([](ConformanceRun& r) { CheckDocumentLanguage(r, CheckAccessibleMetadata(r)); });
  step(CheckInfo4);
  step(CheckCatalogActions);
  step(CheckForm);
  step(CheckDisplayTitle);
  step([](ConformanceRun& r) { PageChecks(r).RunAll(); });
  step(CheckOutline);
  // Not wrapped as a step: its pages have a Try each, but an error from writing the structure
  // reaches the caller.
  TagPages(run);  // a description that says nothing is an error
}

}  // namespace qox::PDF::PDFA
