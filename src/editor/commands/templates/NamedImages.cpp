// "Replace Named Images": pictures give way to those that the command names. A picture has the name that its dictionary
// says, else one by its place: "image0-2" is the third one of the first page.
//
//   <Image Name="logo">new-logo.png</Image> <image0-2>chart.png</image0-2> <Image Name="stamp"/>    the last one goes
#include "base/core/StringConcat.h"
#include "base/sys/PathOps.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/templates/TemplateCommands.h"
#include "editor/formats/CallerPath.h"
#include "editor/page/edit/ItemEdits.h"
#include "editor/page/edit/Placement.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

// In the dictionaries of pictures
constexpr char kName[] = "MirokName", kScale[] = "MirokScale", kUpright[] = "MirokAlignV", kAcross[] = "MirokAlignH";

// Joins a picture to its data between the two passes of ReplaceNamedImages. The pointer must stay
// valid until the second pass has used it.
struct Replacement {
  uint32_t page;
  PageItem* picture;
  pugi::xml_node data;
  Placement placement{};  // without a path, the picture only goes
};

std::string GetImageName(const PageItem& picture) {
  const SDF::Obj* const name = SDF::FindName(picture.object, kName);
  return name ? name->GetName() : "";
}

// An Image element with a matching Name wins, whatever the case of its letters. Failing that, an
// element called like the picture itself serves, but only in the exact case and without a Name
// attribute. The empty node at the end tests as false.
pugi::xml_node FindData(pugi::xml_node command, const std::string& name) {
  for (const pugi::xml_node image : command.children("Image"))
    if (image.attribute("Name") && StringRef(image.attribute("Name").value()).EqualsIgnoreCase(name)) return image;
  for (const pugi::xml_node image : command.children(name.c_str()))
    if (!image.attribute("Name")) return image;
  return {};
}

// The number is a character code: 67 gives 'C'. If it is missing or not between 0 and 128, the
// usual letter stays.
char GetLetter(const PageItem& picture, const char* key, char usual) {
  const SDF::Obj* const code = SDF::FindNumber(picture.object, key);
  return code && code->GetNumber() > 0 && code->GetNumber() < 128 ? static_cast<char>(code->GetNumber()) : usual;
}

Placement GetPlacement(PageItem& picture, const std::string& file) {
  Placement placement;
  placement.target = &picture;
  placement.fit = Fit::inside;
  // No file means removal: the path stays empty, and ReplaceNamedImages goes by that.
  if (file.empty()) return placement;
  const std::string path = ToSystemPath(file);
  if (!PathOps::Exists(path)) FailEdit(EditCode::open_failed, "There is no file '%s'", path.c_str());
  placement.path = UString(path);
  constexpr Fit kFits[] = {Fit::none, Fit::crop, Fit::inside, Fit::stretch};  // by their numbers in the dictionary
  // The number is an index into kFits, so 1 means crop. The bounds keep 4 or -1 from reading
  // outside the array; the fit then stays inside.
  if (const SDF::Obj* const scale = SDF::FindNumber(picture.object, kScale);
      scale && scale->GetNumber() >= 0 && scale->GetNumber() < static_cast<double>(std::size(kFits)))
    placement.fit = kFits[static_cast<size_t>(scale->GetNumber())];
  placement.across = GetLetter(picture, kAcross, 'C');
  placement.upright = GetLetter(picture, kUpright, 'M');
  return placement;
}

void FindOnPage(CommandRun& run, uint32_t page, std::vector<Replacement>& found) {
  PageItems& items = run.document.GetSession().Items(page);
  uint32_t index = 0;
  for (PageItem* const item : items.order) {
    // Pictures that are removed or hidden take no number, so those behind them move up.
    if (!item->IsPicture() || item->is_removed || item->is_hidden) continue;
    std::string name = GetImageName(*item);
    if (name.empty()) name = StringPrintf("image%u-%u", page - 1, index);
    // Pictures with a name of their own count too: if the first one on page 1 is called "logo",
    // the next one is still "image0-1".
    ++index;
    const pugi::xml_node data = FindData(run.command, name);
    if (!data) continue;
    // Checked only when a picture is to change, so a damaged page without a match doesn't stop the
    // command.
    if (!items.is_complete) FailEdit(EditCode::invalid_data, "Page %u is damaged and can't be changed", page);
    found.push_back({page, item, data, GetPlacement(*item, GetText(data))});
  }
}

}  // namespace

void ReplaceNamedImages(CommandRun& run) {
  if (const pugi::xml_node source = run.command.child("Template")) {
    if (GetText(source).empty()) FailEdit(EditCode::syntax, "Template not supplied for Replace Named Images");
    FailEdit(EditCode::not_available, "Pictures can't be taken from a template");
  }
  // All pictures are found and all files checked before the first change, so a missing file for a
  // late page leaves the earlier pages as they were. Names by place can't shift either while
  // pictures go.
  std::vector<Replacement> found;
  const PageSteps pages = GetPageSteps(run);
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) FindOnPage(run, page, found);
  for (const Replacement& replacement : found) {
    PageItems& items = run.document.GetSession().Items(replacement.page);
    if (replacement.placement.path.Empty())
      Remove(items, {replacement.picture});
    else
      Place(items, run.document.Get().GetPage(replacement.page), replacement.placement);
    // There is one answer for each changed picture: data that fits several pictures is answered
    // several times, data that fits none not at all.
    pugi::xml_node answer = run.answer.append_child(replacement.data.name());
    if (const pugi::xml_attribute name = replacement.data.attribute("Name")) SetAttribute(answer, "Name", name.value());
    AddStatus(answer, "OK");
  }
}

}  // namespace qox::PDF::Editor
