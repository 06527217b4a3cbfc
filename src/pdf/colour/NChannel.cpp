#include "pdf/colour/NChannel.h"

#include <map>
#include <mutex>

#include "base/core/Exception.h"
#include "graphics/cms/ColorManagement.h"
#include "io/streams/NumberText.h"
#include "pdf/colour/TintTransform.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF::Color {
namespace {

using CMYK = std::array<double, 4>;

// The first Separation space of each name in a document. Looking at all objects takes long, so the index stays with the
// document, and only looks at those that came since the last time. It holds copies, whatever becomes of the originals.
class SepCollector final : public SDF::SharedResource, private SDF::ContainerVisitor {
public:
  explicit SepCollector(SDF::Obj& catalog) : m_catalog(catalog) {}
  SDF::Obj* GetSDFObj() const override { return &m_catalog; }
  SDF::Document* GetDoc() const override { return m_catalog.GetDoc(); }

  // `make` makes the array of a name that the document lacks.
  template <class Make>
  void PutInto(SDF::Obj& dict, const std::string& name, Make&& make) {
    std::lock_guard lock(m_lock);
    auto found = m_arrays.find(name);
    if (found == m_arrays.end()) CollectNewObjects(), found = m_arrays.find(name);
    if (found == m_arrays.end()) found = m_arrays.emplace(name, make()->GetDirect()->Clone()).first;
    dict.PutCopy(name, *found->second);
  }

private:
  void CollectNewObjects() {
    SDF::Document& doc = *GetDoc();
    for (; m_next < doc.xref.GetSize(); ++m_next) {
      try {
        doc.GetObj(m_next)->GetDirect()->Accept(*this);
      } catch (const Common::Exception&) {  // a damaged object has no space to share
      }
    }
  }
  void VisitIndirect(SDF::Indirect&) override {}  // its turn comes by its number
  void VisitContainer(SDF::Obj& object) override {
    if (object.IsArray() && object.Size() == 4 && object.GetAt(0)->IsName("Separation") && object.GetAt(1)->IsName() &&
        !m_arrays.contains(object.GetAt(1)->GetName()))
      m_arrays.emplace(object.GetAt(1)->GetName(), object.Clone());
  }

  SDF::Obj& m_catalog;
  std::mutex m_lock;
  uint32_t m_next = 1;  // the number of the first object that wasn't looked at
  std::map<std::string, SDF::ObjHolder> m_arrays;
};

// The inks in CMYK; none for those of which nothing is known.
std::vector<std::optional<CMYK>> FindColours(const std::vector<NamedInk>& inks) {
  CMS::TransformRef transform;
  if (const auto engine = Lumosa::GetColorManagementSystem())
    transform = engine->CreateTransform(engine->CreateLabProfile(1, 1, 1), engine->GetCMYKProfile());
  std::vector<std::optional<CMYK>> colours(inks.size());
  for (size_t i = 0; i < inks.size(); ++i) {
    if (const auto& lab = inks[i].lab; lab && transform) {
      const double scaled[] = {(*lab)[0] / 100, ((*lab)[1] + 128) / 255, ((*lab)[2] + 128) / 255};
      transform->Transform(scaled, colours[i].emplace().data());
    } else if (!lab && i < 4) {
      colours[i] = CMYK{};
      (*colours[i])[i] = 1;
    }
  }
  return colours;
}

// A program that adds up the colours of the inks, each times its tint. The tints lie on the stack, the first one
// lowest; four sums come on top of them.
class TintProgram {
public:
  explicit TintProgram(const std::vector<std::optional<CMYK>>& colours) {
    const int count = static_cast<int>(colours.size());
    m_text = "{0 0 0 0 ";
    for (int i = 0; i < count; ++i) {
      if (!colours[i]) continue;
      for (int k = 0; k < 4; ++k) {
        char buffer[64];
        m_text += Filters::DefaultNumberWriteProc((*colours[i])[k], buffer, sizeof buffer);
        m_text += " " + std::to_string(count + 4 + k - i) + " index mul 4 index add ";
      }
      DropBelow(8, 4);
    }
    DropBelow(count + 4, count);
    m_text.back() = '}';
  }
  const std::string& GetText() const noexcept { return m_text; }

private:
  // Removes the lowest `count` of the top `depth` values.
  void DropBelow(int depth, int count) {
    m_text += std::to_string(depth) + " " + std::to_string(-count) + " roll ";
    for (int i = 0; i < count; ++i) m_text += "pop ";
  }
  std::string m_text;
};

void PutNumbers(SDF::Obj& dict, SDF::Key key, std::initializer_list<double> numbers, size_t times = 1) {
  SDF::Obj& array = *dict.PutArray(key);
  while (times-- > 0) {
    for (const double number : numbers) array.PushBackNumber(number);
  }
}

SDF::Obj* CreateTintTransform(SDF::Document& doc, const std::vector<std::optional<CMYK>>& colours) {
  const TintProgram program(colours);
  SDF::Obj* function = doc.CreateIndirectStream(program.GetText().data(), program.GetText().size(), nullptr);
  function->PutNumber("FunctionType", 4);
  PutNumbers(*function, "Domain", {0, 1}, colours.size());
  PutNumbers(*function, "Range", {0, 1}, 4);
  return function;
}

SDF::Obj* CreateProcess(SDF::Document& doc) {
  SDF::Obj* process = doc.CreateIndirectDict();
  process->PutName("ColorSpace", "DeviceCMYK");
  SDF::Obj& components = *process->PutArray("Components");
  for (const char* name : {"Cyan", "Magenta", "Yellow", "Black"}) components.PushBackName(name);
  return process;
}

SDF::Obj* CreateColorants(SDF::Document& doc, const std::vector<NamedInk>& inks,
                          const std::vector<std::optional<CMYK>>& colours) {
  SDF::Obj* colorants = doc.CreateIndirectDict();
  SDF::SharedResourceRef collector;
  collector.FindCached(doc.GetRoot());
  if (!collector) collector.AttachCached(std::make_unique<SepCollector>(*doc.GetRoot()));
  for (size_t i = 0; i < inks.size(); ++i) {
    const std::string& name = inks[i].name;
    if (name.empty() || name == "Alpha" || GetProcessChannel(SDF::Name(name)) >= 0) continue;
    dynamic_cast<SepCollector&>(*collector.get()).PutInto(*colorants, name, [&] {
      return CreateSeparationCS(doc, name, inks[i].lab && colours[i] ? *colours[i] : CMYK{});
    });
  }
  return colorants;
}

}  // namespace

SDF::Obj* CreateSeparationCS(SDF::Document& doc, const std::string& name, const std::array<double, 4>& cmyk) {
  SDF::Obj* function = doc.CreateIndirectDict();
  function->PutNumber("FunctionType", 2);
  PutNumbers(*function, "Domain", {0, 1});
  PutNumbers(*function, "Range", {0, 1}, 4);
  PutNumbers(*function, "C0", {0}, 4);
  PutNumbers(*function, "C1", {cmyk[0], cmyk[1], cmyk[2], cmyk[3]});
  function->PutNumber("N", 1);

  SDF::Obj* array = doc.CreateIndirectArray(4);
  array->PushBackName("Separation");
  array->PushBackName(name);
  array->PushBackName("DeviceCMYK");
  array->PushBack(function);
  return array;
}

ColorSpace CreateNChannelColorSpace(SDF::Document& doc, const std::vector<NamedInk>& inks) {
  std::vector<NamedInk> named = inks;
  for (size_t i = 0; i < named.size(); ++i)
    if (named[i].name.empty()) named[i].name = "Color" + std::to_string(i);
  const std::vector<std::optional<CMYK>> colours = FindColours(named);

  SDF::Obj* array = doc.CreateIndirectArray(5);
  array->PushBackName("DeviceN");
  SDF::Obj* names = doc.CreateIndirectArray(static_cast<uint32_t>(named.size()));
  for (const NamedInk& ink : named) names->PushBackName(ink.name);
  array->PushBack(names);
  array->PushBackName("DeviceCMYK");
  array->PushBack(CreateTintTransform(doc, colours));
  SDF::Obj& attributes = *array->PushBackDict();
  attributes.Put("Process", CreateProcess(doc));
  attributes.Put("Colorants", CreateColorants(doc, named, colours));
  attributes.PutName("Subtype", "NChannel");
  return ColorSpace(array);
}

}  // namespace qox::PDF::Color
