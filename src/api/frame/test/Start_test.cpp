/*
 * Checks the start and stop of the library: undoing a failed start, forgetting paths, ending
 * tasks, and the text that switches GDI off.
 */
#include <gtest/gtest.h>

#include "api/frame/Lumosa.h"
#include "base/sys/Settings.h"
#include "base/sys/Task.h"

namespace qox::Lumosa {

TEST(Start, AStepThatFailsUndoesTheStart) {
  for (size_t failing = 0; failing < GetSteps().size(); ++failing) {
    std::vector<Step> steps(GetSteps().begin(), GetSteps().end());
    // Replaces the start of one step after another, even where a step had none. The check inside
    // runs on the starting thread, which the recursive lock lets through.
    steps[failing].start = [] {
      EXPECT_FALSE(IsInitialized());
      throw std::runtime_error("no");
    };
    EXPECT_THROW(Initialize(nullptr, steps), std::runtime_error) << steps[failing].name;
    EXPECT_FALSE(IsInitialized());
    Initialize(nullptr);
    EXPECT_TRUE(IsInitialized());
    // A mode above 0 makes Terminate return without stopping anything.
    Terminate(1);
    EXPECT_TRUE(IsInitialized());
    Terminate(0);
    EXPECT_FALSE(IsInitialized());
  }
}

TEST(Start, PathsAreForgottenAtTheStop) {
  Initialize(nullptr);
  const std::string temp = GetTempPath();
  EXPECT_NE(temp, "");
  // While the library runs, a missing path is accepted too; after the stop, only an existing one
  // gives true.
  EXPECT_TRUE(SetResourcesPath("/nonexistent/x"));
  SetTempPath("/");
  Terminate(0);
  EXPECT_FALSE(SetResourcesPath("/nonexistent/x"));
  EXPECT_EQ(GetResourcesPath(), "");
  EXPECT_EQ(GetTempPath(), "");
  Initialize(nullptr);
  EXPECT_EQ(GetResourcesPath(), "");
  EXPECT_EQ(GetTempPath(), temp);
  Terminate(0);
}

TEST(Start, AStopEndsTheTasksThatRun) {
  struct Curious : iTask {
    // Asks for the state lock. If Terminate held it while waiting for this task, both would wait
    // forever.
    bool Run() override { return IsInitialized(), true; }
  };
  Initialize(nullptr);
  const auto task = std::make_shared<Curious>();
  SoloTaskRunner::Instance()->Run(task);
  Terminate(0);
  EXPECT_EQ(task.use_count(), 1);
  EXPECT_EQ(SoloTaskRunner::Instance(), nullptr);
}

TEST(Start, OnlyTheExactSuffixSwitchesDrawingServicesOff) {
  for (const char* text : {"disablegdi", "key DisableGD", "DisableGDI "}) Initialize(text);
  EXPECT_TRUE(GetSwitches().m_use_gdi);
  Initialize("key DisableGDI");
  EXPECT_FALSE(GetSwitches().m_use_gdi);
  // Set back by hand, so that later tests find the switch on.
  GetSwitches().m_use_gdi = true;
  Terminate(0);
}

}  // namespace qox::Lumosa
