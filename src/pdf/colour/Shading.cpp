/*
 * Gives typed access to shading dictionaries. A Shading finds or creates the shared implementation
 * for its object, and the factory picks the class by the type number. The base class answers what
 * shadings have in common and refuses the rest, so a type overrides just what it supports. Most
 * entries are read from the dictionary at each call, while the functions are loaded once, on
 * construction.
 */
#include "pdf/colour/Shading.h"

#include "base/core/Exception.h"
#include "pdf/colour/MeshShading.h"
#include "pdf/colour/NumberArrays.h"
#include "pdf/colour/ShadingFunctions.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {
namespace Shd {
namespace {

// As it never returns, the refusing methods below need no return value.
[[noreturn, gnu::cold]] void NotForThisType(const char* operation) {
  QOX_FAIL("%s() can't be applied to this shading type", operation);
}

// What axial, radial and function-based shadings share: functions that give the colour of a place.
class ShadingWithFunctions : public ShadingImpl {
protected:
  // Functions with the wrong number of inputs are refused here, so that the evaluations can rely
  // on the count: 1 along a line, 2 for a place in the plane.
  ShadingWithFunctions(SDF::Obj& dict, int inputs) : ShadingImpl(dict), m_functions(*dict.Get("Function").Value()) {
    QOX_REQUIRE(m_functions.Fit(inputs), "The functions do not fit the shading");
  }
  void Eval(const double* in, ColorPt& color) const { m_functions.Eval(in, color); }
  int EvalMany(const double* in, size_t stride, size_t count, std::vector<double>& colors) const {
    return m_functions.EvalMany(in, stride, count, colors);
  }

private:
  ShadingFunctions m_functions;
};

// Axial and radial shadings differ in their geometry only: in both, one parameter t selects the
// colour, and Domain and Extend have an entry for the start and one for the end.
class ShadingAlongLine : public ShadingWithFunctions {
public:
  explicit ShadingAlongLine(SDF::Obj& dict) : ShadingWithFunctions(dict, 1) {}

  double GetParamStart() const override { return GetParam(0); }
  double GetParamEnd() const override { return GetParam(1); }
  bool IsExtendStart() const override { return IsExtended(0); }
  bool IsExtendEnd() const override { return IsExtended(1); }
  void GetColor(double t, ColorPt& color) const override { Eval(&t, color); }

protected:
  double GetCoord(int i) const { return GetSDFObj()->Get("Coords").Value()->GetAt(i)->GetNumber(); }

private:
  // Without a Domain the parameter runs from 0 to 1, which is just the index of the end.
  double GetParam(int end) const {
    const SDF::Obj* domain = GetSDFObj()->FindObj("Domain");
    return domain ? domain->GetAt(end)->GetNumber() : end;
  }
  // Without the entry, the shading stops at both ends.
  bool IsExtended(int end) const {
    const SDF::Obj* extend = GetSDFObj()->FindObj("Extend");
    return extend && extend->GetAt(end)->GetBool();
  }
};

class AxialShading final : public ShadingAlongLine {
public:
  using ShadingAlongLine::ShadingAlongLine;
  ShadingKind GetType() const override { return ShadingKind::Axial; }
  AxialCoords GetAxialCoords() const override { return {GetCoord(0), GetCoord(1), GetCoord(2), GetCoord(3)}; }
};

class RadialShading final : public ShadingAlongLine {
public:
  using ShadingAlongLine::ShadingAlongLine;
  ShadingKind GetType() const override { return ShadingKind::Radial; }
  RadialCoords GetRadialCoords() const override {
    return {GetCoord(0), GetCoord(1), GetCoord(2), GetCoord(3), GetCoord(4), GetCoord(5)};
  }
};

class FunctionShading final : public ShadingWithFunctions {
public:
  explicit FunctionShading(SDF::Obj& dict) : ShadingWithFunctions(dict, 2) {}
  ShadingKind GetType() const override { return ShadingKind::FunctionBased; }

  void GetColor(double x, double y, ColorPt& color) const override {
    const double place[] = {x, y};
    Eval(place, color);
  }
  // The places are pairs of x and y, one after the other, hence the stride of 2: six numbers are
  // three places.
  int GetColors(const std::vector<double>& places, std::vector<double>& colors) const override {
    return EvalMany(places.data(), 2, places.size() / 2, colors);
  }
  Domain GetDomain() const override {
    const SDF::Obj* domain = GetSDFObj()->FindObj("Domain");
    // The default is the unit square, as the lower and upper limit of x, then those of y.
    if (!domain) return {0, 1, 0, 1};
    const auto number = [&](int i) { return domain->GetAt(i)->GetNumber(); };
    return {number(0), number(1), number(2), number(3)};
  }
  Matrix2D GetMatrix() const override {
    const SDF::Obj* matrix = GetSDFObj()->FindObj("Matrix");
    if (!matrix) return {};
    const auto number = [&](int i) { return matrix->GetAt(i)->GetNumber(); };
    return {number(0), number(1), number(2), number(3), number(4), number(5)};
  }
};

}  // namespace

// The types 4 and 5 share one maker, as do 6 and 7, which look at the type again where they
// differ. A number outside 1 to 7 arrives as NoKind and fails.
std::unique_ptr<ShadingImpl> ShadingImpl::Create(SDF::Obj& object) {
  switch (Shading::GetTypeFromObj(object)) {
    case ShadingKind::FunctionBased:
      return std::make_unique<FunctionShading>(object);
    case ShadingKind::Axial:
      return std::make_unique<AxialShading>(object);
    case ShadingKind::Radial:
      return std::make_unique<RadialShading>(object);
    case ShadingKind::FreeFormMesh:
    case ShadingKind::LatticeFormMesh:
      return MakeTriangleShading(object);
    case ShadingKind::CoonsMesh:
    case ShadingKind::TensorMesh:
      return MakePatchShading(object);
    default:
      QOX_FAIL("Unknown shading type.");
  }
}

SDF::Document* ShadingImpl::GetDoc() const { return m_object.GetDoc(); }
ColorSpace ShadingImpl::GetBaseColorSpace() const { return ColorSpace(m_object.Get("ColorSpace").Value()); }
bool ShadingImpl::HasBBox() const { return m_object.FindObj("BBox"); }
bool ShadingImpl::HasBackground() const { return m_object.FindObj("Background"); }

SDF::RectArray ShadingImpl::GetBBox() const { return SDF::RectArray(m_object.FindObj("BBox")); }

// Without the entry the result is a default colour, so HasBackground has to tell whether there is
// one. Otherwise there must be one number for each component of the colour space, such as four for
// CMYK; a different count throws.
ColorPt ShadingImpl::GetBackground() const {
  ColorPt color;
  const SDF::Obj* background = m_object.FindObj("Background");
  if (!background) return color;
  const int size = static_cast<int>(background->Size());
  QOX_REQUIRE(size == GetBaseColorSpace().GetComponentNum(), "Invalid background color in shading dictionary");
  color.SetColorantNum(size);
  for (int i = 0; i < size; ++i) color[i] = background->GetAt(i)->GetNumber();
  return color;
}

bool ShadingImpl::GetAntialias() const {
  const SDF::Obj* antialias = m_object.FindObj("AntiAlias");
  return antialias && antialias->GetBool();
}

// From here on, the defaults for what only some types have. Reaching one means that the caller
// didn't check the type first, and it throws with the name of the operation.
double ShadingImpl::GetParamStart() const { NotForThisType("GetParamStart"); }
double ShadingImpl::GetParamEnd() const { NotForThisType("GetParamEnd"); }
bool ShadingImpl::IsExtendStart() const { NotForThisType("IsExtendStart"); }
bool ShadingImpl::IsExtendEnd() const { NotForThisType("IsExtendEnd"); }
void ShadingImpl::GetColor(double, ColorPt&) const { NotForThisType("GetColor"); }
void ShadingImpl::GetColor(double, double, ColorPt&) const { NotForThisType("GetColor"); }
int ShadingImpl::GetColors(const std::vector<double>&, std::vector<double>&) const { NotForThisType("GetColor"); }
AxialCoords ShadingImpl::GetAxialCoords() const { NotForThisType("GetCoords"); }
RadialCoords ShadingImpl::GetRadialCoords() const { NotForThisType("GetCoords"); }
Domain ShadingImpl::GetDomain() const { NotForThisType("GetDomain"); }
Matrix2D ShadingImpl::GetMatrix() const { NotForThisType("GetMatrix"); }
MeshRef ShadingImpl::GetGouraudMesh() { NotForThisType("GetGouraudMesh"); }
std::vector<MeshRef> ShadingImpl::GetGouraudMeshes(const Matrix2D&, const Rect&, double, bool) {
  NotForThisType("GetGouraudMeshes");
}

}  // namespace Shd

// The file counts from 1 and the enumeration from 0: type 2 becomes Axial, with the value 1. A
// fraction is cut off first, and a number beyond 32 bits turns into INT32_MIN, which is NoKind
// like others out of range.
ShadingKind Shading::GetTypeFromObj(const SDF::Obj& object) {
  const int32_t type = ToInt32(object.Get("ShadingType").Value()->GetNumber());
  return type >= 1 && type <= 7 ? static_cast<ShadingKind>(type - 1) : ShadingKind::NoKind;
}

// Null makes an empty shading, which fails when it is used, not here. Otherwise the cache is asked
// first, so that shadings of the same object share one implementation with what it has already
// read. If creation throws, nothing is attached.
Shading::Shading(SDF::Obj* object) {
  if (!object) return;
  m_ref.FindCached(object);
  if (!m_ref) m_ref.AttachCached(Shd::ShadingImpl::Create(*object));
  // The cached entry may be of another class when the object has been used as something else. This
  // check is what allows the static_cast in Get.
  QOX_REQUIRE(dynamic_cast<Shd::ShadingImpl*>(m_ref.get()), "Corrupt SH");
}

Shd::ShadingImpl& Shading::Get() const {
  QOX_REQUIRE_AS("m_ref", m_ref, "NULL Shading");
  return static_cast<Shd::ShadingImpl&>(*m_ref.get());
}

}  // namespace qox::PDF
