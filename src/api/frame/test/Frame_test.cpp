/*
 * Checks how Guard turns what a callable throws into a QOX_Exception that the C getters can read,
 * and when two errors share one object. Null stands for success, and the getters accept it.
 */
#include "api/frame/Frame.h"

#include <gtest/gtest.h>

#include <thread>

#include "lumosa/QOX_Error.h"

namespace qox::api {

TEST(ErrorObjects, TellWhatWasThrown) {
  EXPECT_EQ(Guard([] {}), nullptr);

  // A backslash separates folders as well as a slash does, so "a/b\\Some" is reported as "Some".
  const QOX_Exception ours = Guard([] { throw Common::BadAllocException("room", 12, "a/b\\Some", "F", 64); });
  EXPECT_STREQ(QOX_GetMessage(ours), "Bad Allocation");
  EXPECT_STREQ(QOX_GetCondExpr(ours), "room");
  EXPECT_STREQ(QOX_GetFileName(ours), "Some");
  EXPECT_STREQ(QOX_GetFunction(ours), "F");
  EXPECT_EQ(QOX_GetLineNum(ours), 12u);
  EXPECT_EQ(QOX_GetErrorCode(ours), 64u);
  EXPECT_STREQ(QOX_GetFullMessage(ours), Common::Exception("room", 12, "Some", "F", "Bad Allocation", 64).what());

  const QOX_Exception standard = Guard([] { throw std::out_of_range("too far"); });
  EXPECT_STREQ(QOX_GetMessage(standard), "too far");
  EXPECT_STREQ(QOX_GetFileName(standard), "");
  EXPECT_STREQ(QOX_GetMessage(Guard([] { throw 5; })), "An Unknown Exception Occurred\n");
  EXPECT_STREQ(QOX_GetMessage(nullptr), "");
}

// Another function ("g") or error code (2) still yields the first object, which keeps its code 1.
// Another condition or line makes a new one.
TEST(ErrorObjects, AreSharedByWhereAndWhyTheyHappenedAndTheFirstStays) {
  const QOX_Exception first = QOX_CreateExceptionEx("c", "dir/File", 3, "f", "same", 1);
  EXPECT_EQ(QOX_CreateExceptionEx("c", "File", 3, "g", "same", 2), first);
  EXPECT_NE(QOX_CreateException("other", "File", 3, "f", "same"), first);
  EXPECT_EQ(QOX_GetErrorCode(first), 1u);
  EXPECT_NE(QOX_CreateException("c", "File", 4, "f", "same"), first);
  EXPECT_NE(Guard([] { throw std::runtime_error("same"); }), first);

  // With the stored errors gone, the same place makes a fresh object, and this time code 2 is the
  // one kept.
  ClearErrors();
  EXPECT_EQ(QOX_GetErrorCode(QOX_CreateExceptionEx("c", "File", 3, "f", "same", 2)), 2u);
}

TEST(ErrorObjects, MemoryThatRanOutIsReportedWithoutMemory) {
  const QOX_Exception error = Guard([] { throw std::bad_alloc(); });
  EXPECT_STREQ(QOX_GetMessage(error), "bad allocation");
  EXPECT_STREQ(QOX_GetFullMessage(error), Common::Exception("", 0, "", "", "bad allocation", 0).what());
}

TEST(ErrorObjects, ACancelledThreadUnwindsThroughTheFrame) {
  bool unwound = false;
  pthread_t thread;
  pthread_create(
      &thread, nullptr,
      [](void* flag) -> void* {
        struct AtEnd {
          bool* flag;
          ~AtEnd() { *flag = true; }
        } end{static_cast<bool*>(flag)};
        // glibc carries out pthread_exit by unwinding the stack, and aborts the process if a
        // catch-all swallows that. Guard must therefore let it pass, and the return below is not
        // reached.
        Guard([] { pthread_exit(nullptr); });
        return flag;
      },
      &unwound);
  // Starts as a non-null address, so that the null found later must come from pthread_exit.
  void* result = &thread;
  pthread_join(thread, &result);
  EXPECT_TRUE(unwound);
  EXPECT_EQ(result, nullptr);
}

}  // namespace qox::api
