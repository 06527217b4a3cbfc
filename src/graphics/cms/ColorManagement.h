// The process has one colour engine or none. This is its holder; the engines stand beside it.
#pragma once

#include <cstdint>
#include <memory>

namespace qox::CMS {

enum EngineType : int32_t { e_lcms = 0, e_icm = 1, e_no_engine = 2 };

class CMSBase {
public:
  virtual ~CMSBase() = default;
  virtual EngineType GetEngineType() const = 0;
  // Builds the transforms between the device colour spaces, so that the first conversion need not wait for them.
  virtual void PrepareDeviceTransforms() = 0;
};

}  // namespace qox::CMS

namespace qox::Lumosa {

// Makes the engine of a type; null when this build has none.
using EngineFactory = std::unique_ptr<CMS::CMSBase> (*)(CMS::EngineType type);
void SetEngineFactory(EngineFactory factory);

// Takes another engine, and with it other default profiles. The type stays when the library stops; the same type again
// keeps the engine.
void SetColorManagement(CMS::EngineType type);

// The engine, made on demand; null when none is wanted, as at first. It lives as long as somebody holds it.
std::shared_ptr<CMS::CMSBase> GetColorManagementSystem();

void ReleaseColorManagement() noexcept;

}  // namespace qox::Lumosa
