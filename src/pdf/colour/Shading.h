// Shadings: smooth colours over an area. All handles of one object share one implementation.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/values/ColorPt.h"
#include "base/values/Matrix2D.h"
#include "pdf/colour/ColorSpace.h"
#include "sdf/doc/SharedResource.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

enum class ShadingKind : int32_t {
  FunctionBased,
  Axial,
  Radial,
  FreeFormMesh,
  LatticeFormMesh,
  CoonsMesh,
  TensorMesh,
  NoKind
};

namespace Shd {

struct GouraudMesh;  // triangles with colours at their corners
using MeshRef = std::shared_ptr<const GouraudMesh>;

struct AxialCoords {
  double x0, y0, x1, y1;
};
struct RadialCoords {
  double x0, y0, r0, x1, y1, r1;
};
struct Domain {
  double xmin, xmax, ymin, ymax;
};

// What all kinds have. An operation that the kind lacks raises an error.
class ShadingImpl : public SDF::SharedResource {
public:
  static std::unique_ptr<ShadingImpl> Create(SDF::Obj& object);

  SDF::Obj* GetSDFObj() const override { return &m_object; }
  SDF::Document* GetDoc() const override;
  virtual ShadingKind GetType() const = 0;

  ColorSpace GetBaseColorSpace() const;
  bool HasBBox() const;
  SDF::RectArray GetBBox() const;  // zeros without one
  bool HasBackground() const;
  ColorPt GetBackground() const;  // in the colour space of the shading; four zeros without one
  bool GetAntialias() const;

  // Axial and radial
  virtual double GetParamStart() const;
  virtual double GetParamEnd() const;
  virtual bool IsExtendStart() const;
  virtual bool IsExtendEnd() const;
  virtual void GetColor(double t, ColorPt& color) const;
  virtual AxialCoords GetAxialCoords() const;
  virtual RadialCoords GetRadialCoords() const;

  // Function-based
  virtual void GetColor(double x, double y, ColorPt& color) const;
  // Of many places, x and y in turn; answers how many numbers each colour has.
  virtual int GetColors(const std::vector<double>& places, std::vector<double>& colors) const;
  virtual Domain GetDomain() const;
  virtual Matrix2D GetMatrix() const;

  // Triangle meshes
  virtual MeshRef GetGouraudMesh();
  // Patch meshes: a mesh for each patch that shows in the clip, a rectangle of the device; `tolerance` in its units.
  virtual std::vector<MeshRef> GetGouraudMeshes(const Matrix2D& to_device, const Rect& clip, double tolerance,
                                                bool resolve_folds);

protected:
  explicit ShadingImpl(SDF::Obj& object) noexcept : m_object(object) {}

private:
  SDF::Obj& m_object;
};

}  // namespace Shd

class Shading {
public:
  Shading() noexcept = default;
  // What is shared for the object, or made from it; null gives an empty handle.
  explicit Shading(SDF::Obj* object);
  static ShadingKind GetTypeFromObj(const SDF::Obj& object);

  explicit operator bool() const noexcept { return static_cast<bool>(m_ref); }
  SDF::Obj* GetSDFObj() const { return m_ref ? m_ref.get()->GetSDFObj() : nullptr; }
  Shd::ShadingImpl& Get() const;  // raises an error for an empty handle
  Shd::ShadingImpl* operator->() const { return &Get(); }

  // The space of its colours. Content may mean another one than the shading names; only this handle knows it then.
  ColorSpace GetColorSpace() const { return m_space ? m_space : Get().GetBaseColorSpace(); }
  void SetColorSpace(const ColorSpace& space) { m_space = space; }

private:
  SDF::SharedResourceRef m_ref;
  ColorSpace m_space;
};

}  // namespace qox::PDF
