// What every kind of colour space does. An implementation is shared by all handles and threads, so conversions never
// change it, but for results that are kept.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "pdf/colour/ColorSpace.h"
#include "pdf/colour/KeptWithEngine.h"

namespace qox::PDF::Color {

// The device colours that everything is converted to, by the number of their components.
enum Target { e_gray = 1, e_rgb = 3, e_cmyk = 4 };

constexpr int kMostComponents = 32;

class ColorSpaceImpl : public SDF::SharedResource {
public:
  static std::unique_ptr<ColorSpaceImpl> Create(SDF::Obj& object);

  SDF::Obj* GetSDFObj() const override { return m_object; }
  SDF::Document* GetDoc() const override;

  virtual ColorSpace::Type GetType() const = 0;
  virtual int GetComponentNum() const = 0;  // at most kMostComponents
  virtual void InitColor(ColorPt& color) const = 0;
  virtual void InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const;

  // One colour. Both arrays may be the same.
  virtual void Convert(Target to, const double* in, double* out) const = 0;
  // A row of whole pixels, `size` bytes long. Both buffers may be the same.
  void ConvertRow(Target to, const uint8_t* in, size_t size, uint8_t* out) const;

  virtual ColorSpace GetAlternateColorSpace() const { return {}; }
  virtual void SetAlternateColorSpace(const ColorSpace&) {}
  virtual ColorSpace GetBaseColorSpace() const { return {}; }
  virtual void SetBaseColorSpace(const ColorSpace&) {}
  virtual int GetHighVal() const;
  virtual const uint8_t* GetLookupTable() const;
  virtual void GetBaseColor(uint8_t index, ColorPt& color) const;
  virtual int GetBaseCompNum() const;
  virtual Function GetTintFunction() const;
  virtual bool IsAll() const;
  virtual bool IsNone() const;
  virtual const int32_t* GetCmykChannelMap() const { return nullptr; }
  virtual const int32_t* GetComponentChannels() const { return nullptr; }

protected:
  explicit ColorSpaceImpl(SDF::Obj& object) noexcept : m_object(&object) {}

  friend class ColorSpaceWithTransfer;
  // The buffers are the same only if the row gets no longer. By default, pixel by pixel; long rows of one component go
  // through a table.
  virtual void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const;
  void ConvertPixels(Target to, const uint8_t* in, size_t pixels, uint8_t* out, bool round = false) const;

  // For spaces of one component: what all 256 bytes become, one after the other.
  using Table = std::vector<uint8_t>;
  const Table& GetTable(Target to) const;
  virtual void FillTable(Target to, uint8_t* table) const;
  void DropTables();

private:
  SDF::Obj* m_object;
  KeptWithEngine<Table> m_tables[e_cmyk + 1];
};

constexpr double Clamp(double x) noexcept { return x > 0 ? std::min(x, 1.0) : 0; }  // 0 for what is no number
constexpr uint8_t ToByte(double x) noexcept { return static_cast<uint8_t>(Clamp(x) * 255); }
constexpr double Luminance(const double* rgb) noexcept { return 0.299 * rgb[0] + 0.587 * rgb[1] + 0.114 * rgb[2]; }

// Finishes a conversion that has computed RGB. Both arrays may be the same.
void FromRGB(Target to, const double* rgb, double* out);

}  // namespace qox::PDF::Color
