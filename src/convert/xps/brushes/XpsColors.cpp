/*
 * Reads colour strings into values with a colour space. The prefix of the text picks the way, and
 * the results are sRGB, save for inks that the caller wants kept, which stay in the space of their
 * own profile. Profiles are read once for each part and spaces are shared between colours, so a
 * page with many colours doesn't repeat that work.
 */
#include "convert/xps/brushes/XpsColors.h"

#include "convert/xps/package/XpsValues.h"
#include "graphics/cms/ProfileFile.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/colour/ColorSpace.h"

namespace qox::XPS {
namespace {

constexpr size_t kLargestProfile = 64 << 20;

// The index counts pairs of digits: in 80FF0000 index 1 is FF, which gives 1.
double GetByte(StringRef digits, uint32_t index) {
  uint32_t byte = 255;
  digits.SubView(static_cast<int32_t>(index * 2), 2).ParseHexUInt32(&byte);
  return byte / 255.;
}

// The sRGB curve from linear light to stored level: 0.5 becomes about 0.735. Clamping comes first,
// so the power never gets a negative base.
double GetLevelOfLight(double light) {
  light = std::clamp(light, 0., 1.);
  return light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
}

std::vector<double> ReadNumbers(StringRef text) {
  std::vector<double> numbers;
  for (NumberReader reader(text); const auto number = reader.Next();) numbers.push_back(*number);
  return numbers;
}

SDF::Obj& MakeSpace(SDF::Document& doc, const std::vector<unsigned char>& profile) {
  return *PDF::ColorSpace::CreateICC(doc, profile.data(), profile.size()).GetSDFObj();
}

}  // namespace

SDF::Obj& XpsColors::GetScreenSpace() {
  return m_spaces.Get({}, [&]() -> SDF::Obj& { return MakeSpace(m_doc, CMS::MakeScreenProfileFile()); });
}

XpsColor XpsColors::MakeScreenColor(double red, double green, double blue, double opacity) {
  return {&GetScreenSpace(), 3, {red, green, blue}, std::clamp(opacity, 0., 1.)};
}

XpsColor XpsColors::Read(StringRef text, StringRef part, bool keeps_inks) {
  text = text.Trim(" \t\r\n");
  if (text.ConsumePrefix("sc#")) {
    const std::vector<double> values = ReadNumbers(text);
    QOX_REQUIRE(values.size() == 3 || values.size() == 4, "Color string: wrong pattern");
    // Counted from the end, since the opacity is optional and stands in front: of four values the
    // light starts at values[1], of three at values[0].
    const double* const light = &values[values.size() - 3];
    return MakeScreenColor(GetLevelOfLight(light[0]), GetLevelOfLight(light[1]), GetLevelOfLight(light[2]),
                           values.size() == 4 ? values[0] : 1);
  }
  if (text.ConsumePrefix("ContextColor ")) return ReadOfProfile(text.TrimStart(" "), part, keeps_inks);
  const bool is_hex = text.ConsumePrefix("#");
  if (is_hex && text.size() == 6) return MakeScreenColor(GetByte(text, 0), GetByte(text, 1), GetByte(text, 2), 1);
  // With eight digits the first pair is the opacity, so the colour starts one pair later:
  // #80FF0000 is red at 128/255.
  if (is_hex && text.size() == 8)
    return MakeScreenColor(GetByte(text, 1), GetByte(text, 2), GetByte(text, 3), GetByte(text, 0));
  return MakeScreenColor(1, 1, 1, 1);
}

XpsColor XpsColors::ReadOfProfile(StringRef text, StringRef part, bool keeps_inks) {
  const StringRef name = text.TakeUntilChar(' ');
  opc::Part& file = m_package.GetLinked(part, name);
  const Profile& profile = GetProfile(file);
  std::vector<double> values = ReadNumbers(text);
  // The extra value is the opacity in front: a profile of four inks needs five numbers. The values
  // are read by index below, so this check has to come before.
  QOX_REQUIRE(values.size() == static_cast<size_t>(profile.count) + 1,
              "A color has other components than its profile %s", name.ToStdString().c_str());
  for (double& value : values) value = std::clamp(value, 0., 1.);
  if (keeps_inks && profile.is_of_inks) {
    SDF::Obj& space =
        m_spaces.Get(file.Name().ToStdString(), [&]() -> SDF::Obj& { return MakeSpace(m_doc, profile.file); });
    return {&space, 4, {values[1], values[2], values[3], values[4]}, values[0]};
  }
  double rgb[3];
  // Starts behind the opacity, which is no component of the profile.
  profile.to_screen->Transform(&values[1], rgb);
  return MakeScreenColor(rgb[0], rgb[1], rgb[2], values[0]);
}

const XpsColors::Profile& XpsColors::GetProfile(opc::Part& part) {
  if (const auto known = m_profiles.find(&part); known != m_profiles.end()) return known->second;
  Profile profile;
  const auto stream = part.Open();
  if (stream) profile.file = Filters::ReadAll(*stream, kLargestProfile);
  const CMS::ProfileRef read = m_engine.CreateProfile(profile.file.data(), profile.file.size());
  QOX_REQUIRE(read, "Failed to open input icc profile");
  profile.count = read->GetComponentNum();
  profile.is_of_inks = read->GetColorSpace() == CMS::ColorProfile::e_cmyk;
  profile.to_screen = m_engine.CreateTransform(read, m_engine.GetRGBProfile());
  QOX_REQUIRE(profile.to_screen, "Color transformation failed");
  // Only inks put their profile into the document later; for others the transform is enough, and
  // the bytes can go.
  if (!profile.is_of_inks) profile.file = {};
  // Stored only after every check has passed, so a profile that fails leaves no entry. References
  // to other entries of the map stay valid.
  return m_profiles.emplace(&part, std::move(profile)).first->second;
}

}  // namespace qox::XPS
