#include "graphics/cms/ColorManagement.h"

#include <gtest/gtest.h>

namespace qox::Lumosa {

TEST(ColorManagement, KeepsOneEngineOfTheWantedType) {
  static int prepared = 0;
  struct Engine : CMS::CMSBase {
    explicit Engine(CMS::EngineType t) : type(t) {}
    CMS::EngineType GetEngineType() const override { return type; }
    void PrepareDeviceTransforms() override { ++prepared; }
    CMS::EngineType type;
  };
  SetEngineFactory(
      [](CMS::EngineType type) -> std::unique_ptr<CMS::CMSBase> { return std::make_unique<Engine>(type); });
  EXPECT_EQ(GetColorManagementSystem(), nullptr);

  SetColorManagement(CMS::e_lcms);
  const auto first = GetColorManagementSystem();
  SetColorManagement(CMS::e_lcms);
  EXPECT_EQ(GetColorManagementSystem(), first);
  SetColorManagement(CMS::e_icm);
  EXPECT_EQ(GetColorManagementSystem()->GetEngineType(), CMS::e_icm);
  EXPECT_EQ(first->GetEngineType(), CMS::e_lcms);  // still there for those who use it

  ReleaseColorManagement();
  EXPECT_EQ(GetColorManagementSystem()->GetEngineType(), CMS::e_icm);
  EXPECT_EQ(prepared, 3);
  SetColorManagement(CMS::e_no_engine);
  EXPECT_EQ(GetColorManagementSystem(), nullptr);
  SetEngineFactory(nullptr);
}

}  // namespace qox::Lumosa
