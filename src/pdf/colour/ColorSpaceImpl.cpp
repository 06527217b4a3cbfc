/*
 * Chooses the class for a colour space object and supplies the row conversion that the classes
 * share. ConvertRow makes a copy where working in place would destroy input, then calls
 * DoConvertRow, which a class may override. The version here sends long rows of one component
 * through a table of 256 results and the rest through ConvertPixels, which calls the class's own
 * Convert. The tables are filled through ConvertPixels too, so both ways give the same bytes.
 * FromRGB is the last step for spaces that arrive at RGB first.
 */
#include "pdf/colour/ColorSpaceImpl.h"

#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "graphics/cms/ColorManagement.h"
#include "pdf/colour/CalibratedSpaces.h"
#include "pdf/colour/DeviceN.h"
#include "pdf/colour/DeviceSpaces.h"
#include "pdf/colour/ICC.h"
#include "pdf/colour/Indexed.h"
#include "pdf/colour/Separation.h"
#include "pdf/colour/UnderConstruction.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Color {
namespace {

constexpr size_t kLongRow = 64;  // pixels that are worth a table

// Being noreturn, it lets the functions below that return a value end without a return statement.
[[noreturn, gnu::cold]] void NotForThisType(const char* operation) {
  QOX_FAIL("%s() can't be applied to this type of color space.", operation);
}

// With the size known at compile time, the memcpy can become a plain move of 1, 3 or 4 bytes.
template <int size>
void LookUp(const uint8_t* table, const uint8_t* in, size_t pixels, uint8_t* out) {
  for (size_t i = 0; i < pixels; ++i) std::memcpy(out + i * size, table + in[i] * size, size);
}

}  // namespace

std::unique_ptr<ColorSpaceImpl> ColorSpaceImpl::Create(SDF::Obj& object) {
  // Stands until the constructor called below has returned, so it spans any spaces made in
  // between.
  const UnderConstruction guard(object);
  switch (ColorSpace::GetType(&object)) {
    case ColorSpace::e_device_gray:
      return std::make_unique<DeviceGray>(object);
    case ColorSpace::e_device_rgb:
      return std::make_unique<DeviceRGB>(object);
    case ColorSpace::e_device_cmyk:
      return std::make_unique<DeviceCMYK>(object);
    case ColorSpace::e_cal_gray:
      return std::make_unique<CalGray>(object);
    case ColorSpace::e_cal_rgb:
      return std::make_unique<CalRGB>(object);
    case ColorSpace::e_lab:
      return std::make_unique<Lab>(object);
    case ColorSpace::e_icc:
      return std::make_unique<ICC>(object);
    case ColorSpace::e_indexed:
      return std::make_unique<Indexed>(object);
    case ColorSpace::e_pattern:
      return std::make_unique<Pattern>(object);
    case ColorSpace::e_separation:
      return std::make_unique<Separation>(object);
    case ColorSpace::e_device_n:
      return std::make_unique<DeviceN>(object);
    case ColorSpace::e_null:
      break;
  }
  QOX_FAIL("Unknown color space.");
}

SDF::Document* ColorSpaceImpl::GetDoc() const { return m_object->GetDoc(); }

// `range` is the width, not the upper end: components run from low to low + range, here 0 to 1.
void ColorSpaceImpl::InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const {
  low.assign(GetComponentNum(), 0);
  range.assign(GetComponentNum(), 1);
}

void ColorSpaceImpl::ConvertRow(Target to, const uint8_t* in, size_t size, uint8_t* out) const {
  const int components = GetComponentNum();
  // A pattern without an underlying space has none, and the division below would fail.
  if (components == 0) return;
  std::vector<uint8_t> copy;
  // From RGB to CMYK, for example, the first pixel's black would land on the second pixel's red.
  // With as many bytes out as in, or fewer, writing stays behind.
  if (in == out && to > components) {  // writing would overtake reading
    copy.assign(in, in + size);
    in = copy.data();
  }
  DoConvertRow(to, in, size / components, out);
}

void ColorSpaceImpl::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  // One byte has just 256 values, so a table covers them all; for a short row, filling it would
  // cost more than it saves.
  if (GetComponentNum() != 1 || pixels < kLongRow) return ConvertPixels(to, in, pixels, out);
  const Table& table = GetTable(to);
  switch (to) {
    case e_gray:
      return LookUp<e_gray>(table.data(), in, pixels, out);
    case e_rgb:
      return LookUp<e_rgb>(table.data(), in, pixels, out);
    case e_cmyk:
      return LookUp<e_cmyk>(table.data(), in, pixels, out);
  }
}

void ColorSpaceImpl::ConvertPixels(Target to, const uint8_t* in, size_t pixels, uint8_t* out, bool round) const {
  const int components = GetComponentNum();
  // `last` is a copy because in place, writing the result may overwrite the pixel that the next
  // one is compared with.
  uint8_t last[kMostComponents], result[e_cmyk];
  for (size_t i = 0; i < pixels; ++i, in += components, out += to) {
    // Runs of equal pixels are converted once. The first pixel has nothing to compare with, as
    // `last` is still unset.
    if (i == 0 || std::memcmp(last, in, components) != 0) {
      std::memcpy(last, in, components);
      double color[kMostComponents];
      for (int k = 0; k < components; ++k) color[k] = in[k] / 255.0;
      // Input and output are the same array, so every Convert has to read its components before it
      // writes.
      Convert(to, color, color);
      for (int k = 0; k < to; ++k)
        result[k] = round ? static_cast<uint8_t>(std::nearbyint(Clamp(color[k]) * 255)) : ToByte(color[k]);
    }
    std::memcpy(out, result, to);
  }
}

const ColorSpaceImpl::Table& ColorSpaceImpl::GetTable(Target to) const {
  return m_tables[to].Get([&] {
    // `to` bytes for each input byte: 768 for RGB, with the result of byte i at 3 * i.
    Table table(256 * to);
    FillTable(to, table.data());
    return table;
  });
}

void ColorSpaceImpl::FillTable(Target to, uint8_t* table) const {
  uint8_t all[256];
  for (int i = 0; i < 256; ++i) all[i] = static_cast<uint8_t>(i);
  // Not DoConvertRow: 256 pixels are a long row, and it would ask for the very table being filled.
  ConvertPixels(to, all, 256, table);
}

// Tables hold finished bytes. After a change to what Convert depends on, long rows would keep the
// old colours while short ones showed the new.
void ColorSpaceImpl::DropTables() {
  for (auto& table : m_tables) table.Drop();
}

int ColorSpaceImpl::GetHighVal() const { NotForThisType("GetHighVal"); }
const uint8_t* ColorSpaceImpl::GetLookupTable() const { NotForThisType("GetLookupTable"); }
void ColorSpaceImpl::GetBaseColor(uint8_t, ColorPt&) const { NotForThisType("GetBaseColor"); }
int ColorSpaceImpl::GetBaseCompNum() const { NotForThisType("GetBaseCompNum"); }
Function ColorSpaceImpl::GetTintFunction() const { NotForThisType("GetTintFunction"); }
bool ColorSpaceImpl::IsAll() const { NotForThisType("IsAll"); }
bool ColorSpaceImpl::IsNone() const { NotForThisType("IsNone"); }

void FromRGB(Target to, const double* rgb, double* out) {
  switch (to) {
    case e_gray:
      out[0] = Luminance(rgb);
      break;
    case e_rgb:
      std::copy_n(rgb, 3, out);
      break;
    case e_cmyk:
      if (const auto* transform = Lumosa::GetDeviceTransform(CMS::e_rgb_to_cmyk)) return transform->Transform(rgb, out);
      // Without a transform, the part common to all three inks becomes black: RGB 0.2, 0.5, 0.6
      // gives 0.8, 0.5, 0.4, thus black 0.4 and CMY 0.4, 0.1, 0.
      const double c = Clamp(1 - rgb[0]), m = Clamp(1 - rgb[1]), y = Clamp(1 - rgb[2]);
      const double k = std::min({c, m, y});
      out[0] = c - k;
      out[1] = m - k;
      out[2] = y - k;
      out[3] = k;
      break;
  }
}

}  // namespace qox::PDF::Color
