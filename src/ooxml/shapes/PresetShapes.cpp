// The presets, each read when the first shape has its form.
#include <map>
#include <mutex>

#include "base/core/BuiltinData.h"
#include "io/schema/Schema.h"
#include "ooxml/shapes/GeometryReader.h"

namespace qox::OOXML {

namespace {

using Step = Geometry::Step;

// `lines` is a view of the built-in text. `geometry` is written under `once` and must not be read
// before it.
struct Preset {
  StringRef lines;
  std::once_flag once = {};
  std::shared_ptr<const Geometry> geometry = nullptr;
};

void ReadPath(StringRef text, GeometryReader& reader, Geometry::Path& path) {
  constexpr std::tuple<char, Step, int> kSteps[] = {{'Z', Step::close, 0}, {'M', Step::move, 1},  {'L', Step::line, 1},
                                                    {'C', Step::curve, 3}, {'Q', Step::conic, 2}, {'A', Step::arc, 2}};
  // Words before the steps are told apart by their first letter, so none of them may begin with
  // one of these capitals.
  while (!text.empty() && !StringRef("ZMLCQA").Contains(text.Front())) {
    const StringRef word = text.TakeUntilChar(' ');
    text.ConsumePrefix(" ");
    if (word == "none") path.is_filled = false;
    if (word == "nostroke") path.is_stroked = false;
    // One number gives both sides, so the space is square. A word that is no number leaves it
    // alone.
    if (word.ParseDouble(&path.space.width)) path.space.height = path.space.width;
  }
  while (!text.empty()) {
    const char letter = text.TakeFront(1).Front();
    for (const auto& [known, step, pairs] : kSteps) {
      if (known != letter) continue;
      path.steps.push_back(step);
      for (int i = 0; i < pairs; ++i) {
        // In a pair the first name ends at a comma and the second at a space: "Lx2,t " adds one
        // line and the slots of x2 and t.
        path.numbers.push_back(reader.Read(text.TakeUntilChar(',')));
        text.ConsumePrefix(",");
        path.numbers.push_back(reader.Read(text.TakeUntilChar(' ')));
        text.ConsumePrefix(" ");
      }
    }
    text.ConsumePrefix(" ");
  }
}

std::shared_ptr<const Geometry> ReadPreset(StringRef lines) {
  auto geometry = std::make_shared<Geometry>();
  GeometryReader reader(*geometry);
  // The name is already gone, so the rest of the first line is empty or begins with a space, as in
  // " adj=16667".
  StringRef adjustments = lines.TakeUntilChar('\n');
  while (adjustments.ConsumePrefix(" ")) {
    const auto [name, value] = adjustments.TakeUntilChar(' ').SplitAtChar('=');
    double number = 0;
    if (value.ParseDouble(&number)) reader.AddAdjustment(name, number);
  }
  std::vector<Guide> guides;
  std::vector<StringRef> others;
  for (const StringRef line : lines.Split('\n')) {
    const auto [name, formula] = line.SplitAtChar('=');
    formula.empty() ? others.push_back(line) : guides.push_back({name, formula});
  }
  // Paths and the room for text use names of guides, so all guides must be known before either is
  // read.
  reader.AddGuides(std::move(guides));
  for (StringRef line : others) {
    if (line.ConsumePrefix("path ")) ReadPath(line, reader, geometry->paths.emplace_back());
    if (line.ConsumePrefix("text "))
      for (const StringRef side : line.Split(' ')) geometry->text.push_back(reader.Read(side));
  }
  return geometry;
}

std::map<StringRef, Preset> FindPresets() {
  std::map<StringRef, Preset> presets;
  constexpr StringRef kBegin = "\nshape ";
  StringRef rest = BuiltinPresetShapes();
  // The first cut drops what stands before the first shape.
  for (rest = rest.After(kBegin).second; !rest.empty();) {
    auto [lines, others] = rest.After(kBegin);
    rest = others;
    const StringRef name = lines.TakeUntilAnyOf(" \n");
    // The entry is made in place, since a once_flag can't be copied or moved.
    presets[name].lines = lines;
  }
  return presets;
}

}  // namespace

std::shared_ptr<const Geometry> PresetGeometry(XML::Token name) {
  // Built once, even if threads arrive together. The set of names doesn't change afterwards, so
  // the search needs no lock.
  static std::map<StringRef, Preset> presets = FindPresets();
  const auto found = presets.find(XML::Schema::Literal(name));
  if (found == presets.end()) return nullptr;
  Preset& preset = found->second;
  // Threads that want the same preset wait here until one has read it; other presets aren't held
  // up. All callers then share one geometry.
  std::call_once(preset.once, [&] { preset.geometry = ReadPreset(preset.lines); });
  return preset.geometry;
}

}  // namespace qox::OOXML
