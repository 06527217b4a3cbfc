/*
 * Converts colours made of several inks to gray, RGB or CMYK in one of two ways. The constructor
 * counts the names, sets up the tint transform, notes which components are process colours and
 * lets ReadColorants try to describe the inks. If that fills m_colorants, conversions start from
 * paper and lay the inks over it in order; if it stays empty, the tint transform does the work.
 * Single colours compute each ink afresh, while rows take them from a table kept per target.
 */
#include "pdf/colour/DeviceN.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Objects.h"
#include "sdf/read/PDFAComplianceImpl.h"

namespace qox::PDF::Color {
namespace {

// Codes of findings in a check of PDF/A conformance, each part of which has its own limit
constexpr int kOver8Inks = 11213, kOver32Inks = 11214;

void CheckConformance(const SDF::Obj& array, size_t inks) {
  SDF::Document* doc = array.GetDoc();
  PDFA::PDFAComplianceImpl* log = PDFA::FindLog(doc, 8);
  if (!log) return;
  if (log->level <= 2 && inks > 8) log->AddError(kOver8Inks, &array);
  if (log->level >= 3 && inks > 32) log->AddError(kOver32Inks, &array);
}

int CountNames(const SDF::Obj& array) {
  const size_t m_component_num = array.GetAt(1)->Size();
  // Comes before the limit is enforced, so that an array with 33 names still leaves its finding in
  // the log, where there is one.
  CheckConformance(array, m_component_num);
  QOX_REQUIRE(m_component_num <= kMostComponents, "Corrupt DeviceN ColorSpace - too many channels");
  return static_cast<int>(m_component_num);
}

constexpr double PaperOf(Target to) { return to == e_cmyk ? 0 : 1; }

// Inks add up in CMYK; light passes through one after the other.
template <class Number>
void LayOver(Target to, const Number* ink, Number shows, Number* color) {
  for (int k = 0; k < to; ++k) {
    // With shows at 1, ink 0.5 over 0.5 gives 1 in CMYK and 0.25 in light; with shows at 0, both
    // give the ink alone, 0.5.
    const Number sum = to == e_cmyk ? ink[k] + color[k] * shows : ink[k] * (1 - (1 - color[k]) * shows);
    color[k] = std::min<Number>(1, sum);
  }
}

// Inks darken the paper. Lights, such as Red, Green and Blue, begin with black, and can't be laid over one another.
bool IsInk(const ColorSpace& space) {
  constexpr double kDarkestPaper = 0.9;  // some inks begin with the colour of their paper
  const double tint = 0;
  double gray;
  space.GetImpl().Convert(e_gray, &tint, &gray);
  return gray >= kDarkestPaper;
}

}  // namespace

DeviceN::DeviceN(SDF::Obj& array)
    : ColorSpaceImpl(array), m_components(CountNames(array)), m_tint(array, m_components) {
  const SDF::Obj& names = *array.GetAt(1);
  // Holds until a name other than None turns up; a space without components is not None.
  m_is_none = m_components > 0;
  m_channels.assign(m_components, -1);
  for (int i = 0; i < m_components; ++i) {
    const SDF::Obj& name = *names.GetAt(i);
    if (name.IsName() && !name.IsName("None")) m_is_none = false;
    const int channel = GetProcessChannel(name);
    // The first component to claim a channel keeps it; a later one with the same channel stays at
    // -1 in m_channels.
    if (channel < 0 || m_channel_map[channel]) continue;
    m_has_process = true;
    // Stored plus one, so that 0 can mean no component: if the second name has channel 0, this
    // entry is 2.
    m_channel_map[channel] = i + 1;
    m_channels[i] = channel;
  }
  ReadColorants(names);
}

SDF::Obj* DeviceN::FindAttribute(SDF::Key key) const {
  const SDF::Obj& array = *GetSDFObj();
  const SDF::Obj* attributes = array.Size() >= 5 ? array.GetAt(4) : nullptr;
  SDF::Obj* found = attributes && attributes->IsDict() ? attributes->FindObj(key) : nullptr;
  return found && found->IsDict() ? found : nullptr;
}

bool DeviceN::IsKnownColorant(StringRef name) const {
  if (GetProcessChannel(SDF::Name(name)) >= 0) return true;
  const SDF::Obj* process = FindAttribute("Process");
  const SDF::Obj* components = process && process->FindObj("ColorSpace") ? process->FindObj("Components") : nullptr;
  for (size_t i = 0; components && components->IsArray() && i < components->Size(); ++i)
    if (components->GetAt(i)->IsName(name)) return true;
  return false;
}

// An early return leaves m_colorants empty, so a single ink that can't be used sends the whole
// space to the tint transform.
void DeviceN::ReadColorants(const SDF::Obj& names) {
  const SDF::Obj* described = FindAttribute("Colorants");
  if (!described) {  // then all must be process colours of an NChannel space
    const SDF::Obj& array = *GetSDFObj();
    const SDF::Obj* subtype =
        array.Size() >= 5 && array.GetAt(4)->IsDict() ? array.GetAt(4)->FindObj("Subtype") : nullptr;
    if (!subtype || !subtype->IsName("NChannel") || !m_tint.GetAlternate() ||
        m_tint.GetAlternate().GetType() != ColorSpace::e_device_cmyk)
      return;
  }
  const SDF::Obj* hints = FindAttribute("MixingHints");
  const SDF::Obj* solidities = hints ? hints->FindObj("Solidities") : nullptr;

  std::vector<Colorant> colorants;
  for (int i = 0; i < m_components; ++i) {
    const SDF::Obj& name = *names.GetAt(i);
    SDF::Obj* space = described && name.IsName() ? described->FindObj(name.GetName()) : nullptr;
    const int channel = GetProcessChannel(name);
    if (!space && channel < 0) {
      // None adds no colour and is skipped; the others keep their place in the pixel through
      // Colorant::component.
      if (described && name.IsName("None")) continue;
      return;  // an ink that nothing is known of
    }
    const SDF::Obj* solidity = solidities && solidities->IsDict() ? solidities->FindObj(name.GetName()) : nullptr;
    colorants.push_back({i, ColorSpace(space), channel, solidity ? Clamp(solidity->GetNumber()) : 0});
    // The count is tested first because IsInk hands the space a single tint.
    if (space && (colorants.back().space.GetComponentNum() != 1 || !IsInk(colorants.back().space))) return;
  }
  m_colorants = std::move(colorants);
}

// The colour of an ink alone, and how much of what lies below it shows through.
double DeviceN::GetInk(const Colorant& colorant, double tint, Target to, double* ink) const {
  if (colorant.space) {
    colorant.space.GetImpl().Convert(to, &tint, ink);
  } else {
    double cmyk[4] = {};
    cmyk[colorant.channel] = tint;
    ColorSpace::CreateDeviceCMYK().GetImpl().Convert(to, cmyk, ink);
  }
  // Solidity 0.5 at tint 0.5 lets 0.75 through; solidity 0 hides nothing at any tint.
  return 1 - colorant.solidity * Clamp(tint);
}

void DeviceN::Convert(Target to, const double* in, double* out) const {
  if (m_colorants.empty()) return m_tint.Convert(to, in, out);
  // Gathered apart from out, which may be the same array as in and must not change while tints are
  // still being read.
  double color[4], ink[4];
  std::fill_n(color, 4, PaperOf(to));
  for (const Colorant& colorant : m_colorants) {
    const double shows = GetInk(colorant, in[colorant.component], to, ink);
    LayOver(to, ink, shows, color);
  }
  std::copy_n(color, to, out);
}

void DeviceN::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  if (m_colorants.empty())
    return m_tint.CanConvertRows() ? m_tint.ConvertRow(to, in, pixels, out) : ConvertPixels(to, in, pixels, out);
  const InkTable& table = m_inks[to].Get([&] { return MakeInkTable(to); });
  for (size_t i = 0; i < pixels; ++i, in += m_components, out += to) {
    float color[4];
    std::fill_n(color, 4, static_cast<float>(PaperOf(to)));
    const float* inks = table.data();
    for (const Colorant& colorant : m_colorants) {
      // An entry is the colour's numbers and then the share that shows. For CMYK that makes 5
      // floats, so tint 10 of the second colorant starts at (256 + 10) * 5 = 1330.
      const float* ink = inks + in[colorant.component] * (to + 1);
      LayOver(to, ink, ink[to], color);
      inks += 256 * (to + 1);
    }
    // Written once all tints of the pixel are read, so a row that gets no longer can be converted
    // in place.
    for (int k = 0; k < to; ++k) out[k] = ToByte(color[k]);
  }
}

// The order must match the walk in DoConvertRow: colorants from the lowest, and for each the tints
// 0 to 255.
DeviceN::InkTable DeviceN::MakeInkTable(Target to) const {
  InkTable table;
  for (const Colorant& colorant : m_colorants) {
    for (int i = 0; i < 256; ++i) {
      double ink[4];
      const double shows = GetInk(colorant, i / 255.0, to, ink);
      table.insert(table.end(), ink, ink + to);
      table.push_back(static_cast<float>(shows));
    }
  }
  return table;
}

}  // namespace qox::PDF::Color
