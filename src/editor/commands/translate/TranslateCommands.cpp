// "Translate Export" and "Translate Import", which has two names
#include <algorithm>

#include "base/core/StringConcat.h"
#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/Swatches.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/translate/NewStory.h"
#include "editor/commands/translate/ReplacedFonts.h"
#include "editor/commands/translate/Translation.h"
#include "editor/formats/CallerPath.h"
#include "editor/formats/Preferences.h"
#include "editor/formats/TexHyphens.h"
#include "editor/translate/PlainTranslation.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

// Both ends belong to the range: first 2, last 7 and step 2 give 2, 4 and 6. When last lies before
// first the list stays empty, which TranslateImport has to check before it takes pages[0]. The
// loop needs a step above 0 to come to its end.
std::vector<uint32_t> GetCommandPages(CommandRun& run) {
  std::vector<uint32_t> pages;
  const PageSteps steps = GetPageSteps(run);
  for (uint32_t page = steps.first; page <= steps.last; page += steps.step) pages.push_back(page);
  return pages;
}

// What the settings name lies where all resources are looked for. Empty: it isn't there.
std::string FindConfigured(CommandRun& run, const char* setting) {
  const std::string& name = run.document.GetMemory().settings.Get(setting);
  if (name.empty()) return {};
  // The first folder that has the file wins, so the order of the search paths decides between
  // files of the same name.
  for (const std::string& folder : Lumosa::GetResourceSearchPaths())
    if (std::string path = folder + '/' + name; PathOps::Exists(path)) return path;
  return {};
}

// Gives the missing value for an absent node as well as for text that is no number, so callers
// can't tell the two apart.
int GetWholeNumber(CommandRun& run, const char* name, int missing) {
  int32_t number = missing;
  const std::string text = GetText(run.command.child(name));
  return StringRef(text).Trim(" \t\n").ParseInt32(&number) ? number : missing;
}

// A path in the command comes before the one in the settings. Only the latter is checked for
// existence here; a wrong path in the command shows up when the file is read.
std::string GetTemplatePath(CommandRun& run) {  // empty: there is none
  const std::string named = GetText(run.command.child("TransXML"));
  return named.empty() ? FindConfigured(run, "Translation Config") : ToSystemPath(named);
}

// Serves whole exports and also the export of a single new story, which narrows pages and frame
// afterwards. The request refers to the document, also from its callbacks, so it must not outlive
// it.
ExportRequest MakeExportRequest(CommandRun& run) {
  PDFDoc& doc = run.document.Get();
  ExportRequest request{.pages = GetCommandPages(run), .settings = {.doc = doc}};
  if (const std::string language = GetSourceLanguage(doc); !language.empty()) request.settings.language = language;
  const bool is_version2 = GetWholeNumber(run, "XLIFFMajor", 1) == 2;
  // Minor numbers below 0 count as 0: 1 gives "2.1", but -3 gives "2.0". For other major numbers
  // than 2 the settings keep the version they start with.
  if (is_version2) request.settings.version = StringPrintf("2.%d", std::max(GetWholeNumber(run, "XLIFFMinor", 0), 0));
  const std::string path = GetTemplatePath(run);
  // A template of the caller replaces the markups of XLIFF altogether, whatever version was asked
  // for.
  request.markups = path.empty() ? ExportTemplate::ForXliff(is_version2) : ExportTemplate(Preferences::ReadFile(path));
  // The node itself is the switch here, whatever its text says, unlike Ligatures below, whose text
  // has to say yes.
  request.settings.only_marked = run.command.child("MarkedContent");
  request.settings.keeps_ligatures = IsYes(run.command.child("Ligatures"));
  request.settings.get_swatch = [&doc](const Paint& paint) {
    return doc.GetDocument().Part<Swatches>().GetNumber({paint.space, paint.color});
  };
  // The offset is read once, but the swatches are counted at each call, because their number may
  // grow during the export. Offset 100 and 3 swatches give 103.
  request.settings.get_next_swatch = [&doc, offset = GetWholeNumber(run, "CAOffset", 0)] {
    return offset + doc.GetDocument().Part<Swatches>().Count();
  };
  constexpr int kMostFrames = 1'000'000'000;
  // Without the lower bound, -1 would become 4294967295 in the cast, and there would be no numbers
  // left for new frames.
  request.settings.last_frame = static_cast<uint32_t>(std::clamp(GetWholeNumber(run, "MaxGID", 0), 0, kMostFrames));
  // The first letter decides: "None" drops both ends, "End" keeps only the end, and "Start" only
  // the beginning. Without the node the text is empty, and both are written.
  const StringRef ends = run.command.child("HeaderFooter").child_value();
  request.has_begin = !ends.StartsWithAnyOf("NnEe");
  request.has_end = !ends.StartsWithAnyOf("NnSs");
  return request;
}

void TranslateExport(CommandRun& run) {
  ExportRequest request = MakeExportRequest(run);
  run.document.GetSession().Styles().NoteFrameId(request.settings.last_frame);  // new frames come behind it, too
  // The callback below holds a reference to it, so it has to live until ExportTranslation is done.
  ExportedTexts texts(run.document.Get().GetDocument());
  if (!GetTemplatePath(run).empty())  // XLIFF has the sources
    request.settings.note_text = [&texts](uint32_t page, uint32_t paragraph, const std::u32string& text) {
      texts.Note(page, paragraph, GetParagraphKey(text));
    };
  // The callback notes the paragraphs while this runs, so Save has to come after it. When the
  // export or the writing fails, the error leaves before Save.
  WriteResult(run, "File", ExportTranslation(std::move(request)));
  texts.Save();
}

// What callers want to find in the document again
void KeepTexts(CommandRun& run) {
  // Makes the dictionary in the catalog when it is needed first, so a command without any of these
  // nodes adds none. The UlvexStr nodes come last: one that is named like a key above replaces its
  // text.
  const auto keep = [&run](const char* key, const std::string& text) {
    SDF::GetOrCreateDict(*run.document.Get().GetDocument().GetRoot(), kEditorData).PutText(key, UString(text));
  };
  for (const char* const name : {"DocUid", "TargetLang"})
    if (const pugi::xml_node text = run.command.child(name)) keep(name, GetText(text));
  if (run.command.child("AutoTrans")) keep("AutoTrans", "true");
  for (const pugi::xml_node text : run.command.children("UlvexStr"))
    if (*text.attribute("name").value()) keep(text.attribute("name").value(), GetText(text));
}

// The story has to be placed first, because the export is limited to the number that its frame
// gets. Without ExportFile nothing is written.
void InsertNewStory(CommandRun& run, uint32_t page, const NewFrame& frame) {
  const uint32_t number = PlaceNewStory(run, page, frame);
  if (!run.command.child("ExportFile")) return;
  ExportRequest request = MakeExportRequest(run);
  request.pages = {page};
  request.settings.only_frame = number;
  WriteResult(run, "ExportFile", ExportTranslation(std::move(request)));
}

void TranslateImport(CommandRun& run) {
  const std::string path = RequirePath(run, "File");
  std::string text = FailAs(EditCode::open_failed, [&] {
    Filters::StdFile file(UString(path), Filters::StdFile::e_read_mode);
    const std::vector<unsigned char> bytes = Filters::ReadAll(file);
    return std::string(bytes.begin(), bytes.end());
  });
  // Codes of plain text become markups before anything else looks at the text, so the code below
  // has to know only one kind of file.
  if (IsPlainTranslation(text)) text = ReadPlainTranslation(text, Preferences::ReadFile(GetTemplatePath(run)));
  UseWebFonts(run.command);
  TranslationSettings settings{.fitting = {.closest = kUsualClosest}};
  const pugi::xml_node fitting = run.command.child("Fitting");
  // Replaces the fitting as a whole, also the closest spacing that was set above.
  if (fitting) settings.fitting = ReadFitting(fitting);
  if (!fitting || run.command.child("AutoFit")) {
    constexpr double kSmallest = 0.65;
    // Only lowers the limit: a node that asks for 0.8 ends with 0.65, while one that allows 0.5
    // keeps it.
    settings.fitting.smallest = std::min(settings.fitting.smallest, kSmallest);
  }
  settings.resets_spacing = run.command.child("ResetLetterSpacing");
  settings.resets_width = run.command.child("ResetHozScale");
  settings.missing_font = GetText(run.command.child("MissingFont"));
  settings.removes_others = run.command.child("AutoDeleteParas");
  // The settings get a bare pointer to it, so it must live as long as the import. Without a
  // dictionary the pointer is null.
  std::unique_ptr<const Layout::Hyphenator> hyphens;
  if (const std::string name = GetText(run.command.child("HyphenationDictionary")); !name.empty())
    hyphens = std::make_unique<const Layout::Hyphenator>(ReadTexHyphens(ToSystemPath(name)));
  settings.hyphenator = hyphens.get();
  const std::vector<uint32_t> pages = GetCommandPages(run);
  const std::optional<NewFrame> new_frame = TakeNewStory(run, text);
  // Has to come before pages[0] is used below. Both checks stand before the import, so a wrong
  // command fails before the text is placed.
  if (new_frame && pages.empty()) FailEdit(EditCode::missing_arguments, "Page missing for addNewGelley");
  if (new_frame) RequireWholePage(run, pages[0]);
  ReadReplacedFonts(run);

  // Counts of 0 remain when a new frame comes without text, and then none of the warnings below is
  // given.
  TranslationCounts counts;
  if (!new_frame || !text.empty()) counts = ImportTranslation(run.document.GetSession(), text, pages, settings);
  if (new_frame) InsertNewStory(run, pages[0], *new_frame);
  // Comes after the import, so that a failed one doesn't leave these texts in the document.
  KeepTexts(run);
  AddReplacedFonts(run);
  // These are warnings, not errors: what could be placed stays.
  if (counts.lost > 0)
    run.Warn(EditCode::does_not_exist, std::to_string(counts.lost) + " translations have no place in the document");
  if (counts.missing_letters > 0)
    run.Warn(EditCode::does_not_exist,
             std::to_string(counts.missing_letters) + " translations have letters of no font");
  if (counts.overset > 0)
    run.Warn(EditCode::out_of_range, "Overset: text on " + std::to_string(counts.overset) + " pages doesn't fit");
}

// Text boxes go through the import as well, where TakeNewStory tells whether a frame has to be
// made.
constexpr Command kCommands[] = {
    {"Translate Export", TranslateExport}, {"Translate Import", TranslateImport}, {"Insert Text Box", TranslateImport}};

}  // namespace

CommandTable GetTranslateCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
