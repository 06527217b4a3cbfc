/*
 * Tries out ShownDocument and News with real threads. Atomic counters show how far the tasks have
 * come, and the tests spin on them before they take the next step. Several tests would hang rather
 * than fail if a wake-up or a count were lost.
 */
#include "viewer/core/ShownDocument.h"

#include <gtest/gtest.h>

#include <thread>

#include "sdf/doc/Document.h"
#include "viewer/changes/News.h"

namespace qox::View {
namespace {

// Start calls shared_from_this, so the object has to be held by a shared_ptr.
std::shared_ptr<ShownDocument> Show() { return std::make_shared<ShownDocument>(MakeRef<SDF::Document>()); }

TEST(ShownDocument, ClosingWakesAllTasksAndWaitsForThem) {
  const auto shown = Show();
  std::atomic<int> begun = 0, ended = 0;
  for (int i = 0; i < 4; ++i)
    shown->Start("waits", [&](ShownDocument& doc) {
      ++begun;
      // The condition is never true, so nothing but closing ends this wait.
      EXPECT_FALSE(doc.Wait([] { return false; }));
      ++ended;
    });
  // While this is held, the fifth task can't get its ReadLock and has to give up when the document
  // closes.
  const std::lock_guard writing(shown->GetDocument().lock);  // closing comes along with it
  shown->Start("reads", [&](ShownDocument& doc) {
    ++begun;
    const ReadLock reading(doc);
    EXPECT_FALSE(reading);
    ++ended;
  });
  while (begun < 5) std::this_thread::yield();
  shown->Close();
  EXPECT_EQ(ended, 5);
  shown->Start("too late", [&](ShownDocument&) { ++ended; });
  shown->OnClose([&] { ++ended; });
  shown->Close();
  // The late task is refused and the late stop runs at once, which makes 5 + 1. The second Close
  // doesn't run it again.
  EXPECT_EQ(ended, 6);
}

TEST(ShownDocument, TasksMayCloseIt) {
  const auto shown = Show();
  std::atomic<int> closed = 0;
  // The first task may close the document before the second is started, which is then refused. The
  // loop below is therefore content with one.
  for (int i = 0; i < 2; ++i)
    shown->Start("closes", [&](ShownDocument& doc) {
      doc.Close();
      ++closed;
    });
  while (closed < 2 && !(shown->IsClosed() && closed == 1)) std::this_thread::yield();
  shown->Close();
}

TEST(ShownDocument, ATaskBeginsAnewWhenItsDataIsThere) {
  const auto shown = Show();
  std::atomic<int> runs = 0;
  std::atomic<bool> has_data = false;
  shown->Start("reads", [&](ShownDocument&) {
    ++runs;
    // The first run throws, fetching sets the flag, and the second run gets through.
    if (!has_data) throw MissingData{[&] { return has_data = true; }};
  });
  while (runs < 2) std::this_thread::yield();
  shown->Close();
  EXPECT_EQ(runs, 2);
}

TEST(ShownDocument, WhoLocksAtOnceInterruptsTheTasks) {
  const auto shown = Show();
  std::atomic<bool> reads = false;
  shown->Start("reads", [&](ShownDocument& doc) {
    const ReadLock reading(doc);
    reads = true;
    while (!doc.WantedFlag()) std::this_thread::yield();
  });
  while (!reads) std::this_thread::yield();
  // The task keeps its lock until the flag is set, so this returns only if the flag goes up before
  // the wait.
  shown->LockAtOnce();
  EXPECT_FALSE(shown->WantedFlag());
  // LockAtOnce leaves the document locked for its caller, who has to unlock it.
  shown->GetDocument().lock.unlock();
  shown->Close();
}

TEST(News, AReportThatFailsHoldsNobodyUp) {
  News news;
  news.SetReport([] { throw std::runtime_error("failed"); });
  // On a thread of its own, as EndReports doesn't wait for calls of the thread it runs on. A call
  // left open by the exception would block it forever.
  std::thread([&] { EXPECT_THROW(news.Add([](News::Items&) {}), std::runtime_error); }).join();
  news.EndReports();
}

}  // namespace
}  // namespace qox::View
