/*
 * Checks how styles inherit: which base decides, how flags hide inherited ones, that circles are
 * refused, and that shared styles are copied before a change. The styles are built by hand, and
 * their results are read through Resolve, Get and GetFlags.
 */
#include "layout/styles/Style.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

constexpr auto kSize = &ResolvedFormat::size;
constexpr auto kBefore = &ResolvedParagraph::before;

TEST(StyleTest, WhatIsNotStatedComesFromTheNearestBase) {
  const auto root = std::make_shared<Style>(), first = std::make_shared<Style>(), second = std::make_shared<Style>();
  root->Set<kSize>(100).Set<kBefore>(1).Set<&ResolvedFormat::font>("Root");
  second->Set<kSize>(200).Set<kBefore>(2).Set<&ResolvedParagraph::after>(2);
  ASSERT_TRUE(first->AddBase(root));
  Style style;
  style.Set<kBefore>(3);
  // The sources are now style, first, root and second. So the size is the 100 of root, not the 200
  // of second, while after, which only second states, is still found.
  ASSERT_TRUE(style.AddBase(first) && style.AddBase(second));

  const ResolvedParagraph format = style.Resolve();
  EXPECT_EQ(format.text.size, 100) << "the base of the first base goes before the second one";
  EXPECT_EQ(format.text.font, "Root");
  EXPECT_EQ(format.before, 3);
  EXPECT_EQ(format.after, 2);
  EXPECT_EQ(format.tab_width, ResolvedParagraph().tab_width);

  root->Set<kSize>(110);
  EXPECT_EQ(style.Get<kSize>(), 110) << "a change reaches those that are based on it";
}

TEST(StyleTest, FlagsAreStatedInGroups) {
  const auto base = std::make_shared<Style>();
  base->SetFlags(e_bold | e_all_capitals | e_strike, true);
  Style style;
  style.AddBase(base);
  // States both kinds of capitals, so the large ones of the base are hidden, while its bold and
  // strike still come through.
  style.SetFlags(e_small_capitals | e_italic, true);
  EXPECT_EQ(style.GetFlags(), uint32_t{e_bold | e_strike | e_small_capitals | e_italic});
  // Bold is now stated as unset, which hides that of the base. The double strike then removes the
  // single one that was set just before.
  style.SetFlags(e_bold, false).SetFlags(e_strike, true).SetFlags(e_double_strike, true);
  EXPECT_EQ(style.GetFlags(), uint32_t{e_double_strike | e_small_capitals | e_italic});
}

TEST(StyleTest, CirclesAreRefused) {
  const auto a = std::make_shared<Style>(), b = std::make_shared<Style>(), c = std::make_shared<Style>();
  EXPECT_TRUE(b->AddBase(a));
  EXPECT_TRUE(c->AddBase(b));
  EXPECT_FALSE(a->AddBase(c));
  EXPECT_FALSE(a->AddBase(a));
}

TEST(StyleTest, LongChainsAndManyWaysToOneBase) {
  auto style = std::make_shared<Style>();
  style->Set<kSize>(100);
  // Each style has the one before as its base twice. A walk that didn't remember where it had been
  // would double its work with each link. The end of the test also frees the whole chain.
  for (int i = 0; i < 2000; ++i) {
    auto next = std::make_shared<Style>();
    next->AddBase(style);
    next->AddBase(style);
    style = std::move(next);
  }
  EXPECT_EQ(style->Resolve().text.size, 100);
}

TEST(StyleTest, ChangesOfOneOwnerDontReachOthers) {
  auto one = std::make_shared<Style>();
  std::shared_ptr<Style> other = one;
  // Two pointers share the style here, so Own gives one a copy and other keeps the default size.
  Own(one).Set<kSize>(100);
  EXPECT_NE(other->Get<kSize>(), 100);
  const Style* own = one.get();
  EXPECT_EQ(&Own(one), own) << "nobody shares it any more";
}

}  // namespace
}  // namespace qox::Layout
