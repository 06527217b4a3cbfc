/*
 * Drives the C iterator functions with two small PolyIterator classes, one that counts down and
 * one that is empty. The C functions check for the end and for null before they reach the virtual
 * methods, and assignment relies on SameKind to refuse an iterator of another class.
 */
#include "api/frame/PolyIterator.h"

#include <gtest/gtest.h>

#include "lumosa/QOX_Error.h"
#include "lumosa/QOX_Iterator.h"

namespace qox::api {
namespace {

// Counts down to zero.
class Countdown final : public PolyIterator {
public:
  // Countdown(2) yields 2, then 1, and is at its end when 0 is left.
  explicit Countdown(int from) : m_left(from) {}
  void Next() override { --m_left; }
  bool HasNext() const override { return m_left != 0; }
  // Points into the iterator itself, so the item changes with Next and dies with the iterator.
  void* Current() override { return &m_left; }
  void Assign(const PolyIterator& source) override {
    m_left = SameKind<Countdown>(source, "qox::Countdown::Assign").m_left;
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<Countdown>(*this); }

private:
  int m_left;
};

class Empty final : public PolyIterator {
public:
  void Next() override {}
  bool HasNext() const override { return false; }
  void* Current() override { return nullptr; }
  // There is no place to copy; the call is made only for its check of the class.
  void Assign(const PolyIterator& source) override { SameKind<Empty>(source, "qox::Empty::Assign"); }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<Empty>(); }
};

// Gives -1 on an error, a value that a countdown from a positive number does not reach.
int CurrentOf(QOX_Iterator it) {
  void* item = nullptr;
  return QOX_IteratorCurrent(it, &item) ? -1 : *static_cast<int*>(item);
}

}  // namespace

TEST(Iterators, WalkToTheEndAndNoFurther) {
  const QOX_Iterator it = NewHandle(std::make_unique<Countdown>(2));
  EXPECT_EQ(CurrentOf(it), 2);
  EXPECT_EQ(QOX_IteratorNext(it), nullptr);
  EXPECT_EQ(CurrentOf(it), 1);
  EXPECT_EQ(QOX_IteratorNext(it), nullptr);
  bool more = true;
  EXPECT_EQ(QOX_IteratorHasNext(it, &more), nullptr);
  EXPECT_FALSE(more);
  EXPECT_EQ(CurrentOf(it), -1);
  // Next is refused at the end; otherwise m_left would pass zero and HasNext would turn true
  // again.
  EXPECT_STREQ(QOX_GetMessage(QOX_IteratorNext(it)), "The iterator is at its end");
  EXPECT_NE(QOX_IteratorNext(nullptr), nullptr);
  EXPECT_EQ(QOX_IteratorDestroy(it), nullptr);
}

TEST(Iterators, AssignCopiesThePlaceMakesOrDestroys) {
  const QOX_Iterator source = NewHandle(std::make_unique<Countdown>(5));
  QOX_Iterator target = nullptr;
  // Assigning nothing to nothing succeeds and leaves the target null.
  EXPECT_EQ(QOX_IteratorAssign(nullptr, &target), nullptr);
  EXPECT_EQ(QOX_IteratorAssign(source, &target), nullptr);
  // Only the copy moves on: it stands at 4 while the source stays at 5.
  QOX_IteratorNext(target);
  EXPECT_EQ(CurrentOf(target), 4);
  EXPECT_EQ(CurrentOf(source), 5);

  const QOX_Iterator other = NewHandle(std::make_unique<Empty>());
  // The classes differ, so the target keeps both its object and its place.
  const QOX_Exception error = QOX_IteratorAssign(other, &target);
  EXPECT_STREQ(QOX_GetMessage(error), "Iterator types do not match.");
  EXPECT_STREQ(QOX_GetFileName(error), "QOX_PolymorphicIterator");
  EXPECT_STREQ(QOX_GetFunction(error), "qox::Countdown::Assign");
  EXPECT_EQ(CurrentOf(target), 4);

  // With equal classes the existing object is reused: the handle stays and its place goes from 4
  // back to 5.
  const QOX_Iterator before = target;
  EXPECT_EQ(QOX_IteratorAssign(source, &target), nullptr);
  EXPECT_EQ(target, before);
  EXPECT_EQ(CurrentOf(target), 5);
  // A null source destroys the target and clears the handle, which is why only the other two are
  // destroyed below.
  EXPECT_EQ(QOX_IteratorAssign(nullptr, &target), nullptr);
  EXPECT_EQ(target, nullptr);
  QOX_IteratorDestroy(source);
  QOX_IteratorDestroy(other);
}

}  // namespace qox::api
