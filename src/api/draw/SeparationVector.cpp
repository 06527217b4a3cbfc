#include "api/draw/SeparationVector.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/PolyVector.h"
#include "lumosa/QOX_PDFRasterizer.h"
#include "lumosa/QOX_UString.h"

using namespace qox;
using namespace qox::api;

namespace {

class PolyVectorSeparation final : public PolyVectorValues<QOX_Separation> {
public:
  using PolyVectorValues::PolyVectorValues;
  void Add(const PDF::Separation& from) {
    const std::vector<uint8_t> plane = from.GetPlane();
    const auto [c, m, y, k] = from.cmyk;
    QOX_Separation& to =
        m_items.emplace_back(QOX_Separation{nullptr, static_cast<uint32_t>(plane.size()), nullptr, c, m, y, k});
    to.data = new uint8_t[plane.size()];
    std::copy(plane.begin(), plane.end(), to.data);
    to.separation_name = NewHandle(UString(StringRef(from.name)));
  }
  void DestroyContents() override {
    for (QOX_Separation& separation : m_items) {
      QOX_SeparationDestroy(&separation);
      QOX_UStringDestroy(separation.separation_name);
    }
    m_items.clear();
  }
};

}  // namespace

QOX_Vector api::NewVector(const std::vector<PDF::Separation>& separations) {
  auto vector = std::make_unique<PolyVectorSeparation>(std::vector<QOX_Separation>());
  try {
    for (const PDF::Separation& separation : separations) vector->Add(separation);
  } catch (...) {
    vector->DestroyContents();
    throw;
  }
  return NewHandle(std::unique_ptr<PolyVector>(std::move(vector)));
}

QOX_Exception QOX_SeparationDestroy(QOX_Separation* separation) {
  return Guard([&] { delete[] Unwrap<QOX_Separation>(separation).data; });
}
