// Which layers show, and what is marked with them.
#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "pdf/ocg/OCMD.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::OCG {
namespace {

using SDF::N;
using SDF::Obj;

TEST(Layers, MembershipsFollowTheirPolicyOrExpression) {
  PDFDoc doc;
  SDF::Document& impl = doc.GetDocument();
  Config config = Config::Create(impl, true);
  Group on = Group::Create(impl, u"on"), off = Group::Create(impl, u"off");
  off.SetInitialState(config, false);
  // Made after off got its initial state, because the context takes its states from the
  // configuration.
  Context context(config);

  Obj* both = doc.GetDocument().CreateIndirectArray();
  both->PushBack(on.GetSDFObj());
  both->PushBack(off.GetSDFObj());
  // With one group on and the other off, both Any policies hold and both All policies fail.
  const bool visible[] = {false, true, true, false};  // AllOn, AnyOn, AnyOff, AllOff
  for (uint32_t policy = 0; policy < 4; ++policy)
    EXPECT_EQ(context.IsVisible(OCMD::Create(impl, both, policy).GetSDFObj()), visible[policy]) << policy;

  // on and not off; then an operator that doesn't exist, for which the policy holds
  OCMD membership = OCMD::Create(impl, both, OCMD::e_AllOn);
  Obj* expression = membership.GetSDFObj()->PutArray(N::VE);
  expression->PushBackName("And");
  expression->PushBack(on.GetSDFObj());
  Obj* inner = expression->PushBackArray();
  inner->PushBackName("Not");
  inner->PushBack(off.GetSDFObj());
  EXPECT_TRUE(context.IsVisible(membership.GetSDFObj()));
  expression->GetAt(0)->SetName("Xor");
  EXPECT_FALSE(context.IsVisible(membership.GetSDFObj()));

  // Hidden content stays hidden whatever lies inside it.
  context.PushOC(off.GetSDFObj());
  context.PushOC(on.GetSDFObj());
  EXPECT_FALSE(context.IsCurrentlyVisible());
  context.PopOC();
  context.PopOC();
  // One pop more than there were pushes. It must leave the content visible rather than upset the
  // count.
  context.PopOC();
  EXPECT_TRUE(context.IsCurrentlyVisible());

  for (const uint32_t mode : {0, 1, 2}) {  // as set, all, none
    context.SetOCDrawMode(mode);
    context.PushOC(off.GetSDFObj());
    EXPECT_EQ(context.IsCurrentlyVisible(), mode == 1) << mode;
    context.PopOC();
    context.PushOC(on.GetSDFObj());
    EXPECT_EQ(context.IsCurrentlyVisible(), mode != 2) << mode;
    context.PopOC();
  }
}

TEST(Layers, ListsForReadersTellWhatShows) {
  PDFDoc doc;
  SDF::Document& impl = doc.GetDocument();
  Config config = Config::Create(impl, true);
  const Group on = Group::Create(impl, u"on"), off = Group::Create(impl, u"off"), unlisted = Group::Create(impl, u"no");
  Context context(config);
  // Only the context changes here, not the configuration, so the lists must be filled from the
  // current state.
  context.SetState(off.GetSDFObj(), false);
  Obj* order = doc.GetDocument().CreateIndirectArray();
  order->PushBackString("Label");
  order->PushBack(on.GetSDFObj());
  Obj* inner = order->PushBackArray();
  inner->PushBack(off.GetSDFObj());
  // The list now contains itself, and the walk through it has to end all the same.
  inner->PushBack(order);
  // Both listed groups start with the opposite of their state, so the checks below fail unless the
  // values are really written. The unlisted one keeps the false it came with.
  std::map<const Obj*, bool> shown = {{on.GetSDFObj(), false}, {off.GetSDFObj(), true}, {unlisted.GetSDFObj(), false}};
  SetOCOrderVisibility(order, context, shown);
  EXPECT_TRUE(shown[on.GetSDFObj()]);
  EXPECT_FALSE(shown[off.GetSDFObj()]);
  EXPECT_FALSE(shown[unlisted.GetSDFObj()]);
  SetOCOrderVisibility(nullptr, context, shown);
}

TEST(Layers, AUsageTurnsOnWhatItListsUnlessAGroupSaysOff) {
  PDFDoc doc;
  Config config = Config::Create(doc.GetDocument(), true);
  Group silent = Group::Create(doc.GetDocument(), u"silent"), draft = Group::Create(doc.GetDocument(), u"draft");
  silent.SetInitialState(config, false);
  // This group's own usage says that it is off in print. silent has no such entry, so being listed
  // is enough to turn it on.
  draft.GetSDFObj()->PutDict(N::Usage)->PutDict("Print")->PutName("PrintState", N::OFF);
  Obj* usage = config.GetSDFObj()->PutArray(N::AS)->PushBackDict();
  usage->PutName(N::Event, "Print");
  usage->PutArray(N::Category)->PushBackName("Print");
  Obj* groups = usage->PutArray(N::OCGs);
  groups->PushBack(silent.GetSDFObj());
  groups->PushBack(draft.GetSDFObj());

  Context context(config);
  // The only usage entry is for the event Print, so viewing must leave draft on.
  context.AdjustState(Context::e_view);
  EXPECT_TRUE(context.GetState(draft.GetSDFObj()));
  // Now the entry applies: silent was off at first and is turned on, while draft follows its own
  // PrintState and goes off.
  context.AdjustState(Context::e_print);
  EXPECT_FALSE(context.GetState(draft.GetSDFObj()));
  EXPECT_TRUE(context.GetState(silent.GetSDFObj()));
}

}  // namespace
}  // namespace qox::PDF::OCG
