// Nodes of the page tree are told apart by what they have: files often lack the right /Type.
//
// A damaged tree may lead back to its own beginning. A node that is on the path already is passed over; and between two
// pages the walk enters no more nodes than the document has objects.
#include "pdf/doc/PageIterator.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/BlankPage.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr size_t kMaxDepth = 10000;
constexpr uint32_t kFlatTree = 1001;  // so many pages in one node are not looked at one by one

bool IsPage(const Obj& node) {
  const Obj* type = node.FindObj(N::Type);
  return (type && type->IsName(N::Page)) || (!node.FindObj(N::Kids) && SDF::IsPageWithoutKids(node));
}

class PageIteratorImpl final : public iPageIteratorImpl {
public:
  PageIteratorImpl(Obj* root, uint32_t number) : m_root(root), m_page(root) {
    if (Obj* page = root ? Find(number) : nullptr) {
      m_page = page;
      m_page_number = number;
    }
  }

  uint32_t GetPageNumber() const override { return m_page_number; }
  Page Current() const override { return m_page; }
  std::unique_ptr<iPageIteratorImpl> Clone() const override { return std::make_unique<PageIteratorImpl>(*this); }

  uint32_t GetKidsIndexStackSize() const override { return static_cast<uint32_t>(m_path.size()); }
  uint32_t GetKidsIndex(int32_t stack_idx) const override { return static_cast<uint32_t>(LevelAt(stack_idx).index); }
  Obj* GetNode(int32_t stack_idx) const override { return LevelAt(stack_idx).node; }

  bool IsPathValid() const override {
    for (size_t i = 0; i < m_path.size(); ++i) {
      const auto [index, node] = m_path[i];
      const Obj* kids = SDF::GetPageKids(*node);
      if (!kids || static_cast<size_t>(index) >= kids->Size()) return false;
      const Obj* next = i + 1 < m_path.size() ? m_path[i + 1].node : m_page;
      if (!KidAt(*kids, index)->IsEqual(next)) return false;
    }
    return m_root->IsEqual(m_root->RequireDoc().GetRoot()->FindObj(N::Pages));
  }

  void increment() override {
    QOX_REQUIRE(m_page && m_page_number > 0, "Invalid increment operation");
    // The count is asked for again only where the last answer ends: for a damaged tree it takes a walk.
    if (m_page_number >= m_known_count) m_known_count = SDF::GetPageCount(*m_root);
    Obj* next = m_page_number < m_known_count ? Step(1) : nullptr;
    m_page = next ? next : m_root;
    m_page_number = next ? m_page_number + 1 : 0;
  }

  void decrement() override {
    QOX_REQUIRE_AS("m_page", m_page, "Invalid decrement operation");
    if (m_page_number == 0) {
      m_page_number = SDF::GetPageCount(*m_root);
      m_page = Find(m_page_number);
      if (!m_page && m_page_number) m_page = FindLast();
      return;
    }
    m_page = Step(-1);
    if (!m_page) QOX_FAIL("Invalid decrement operation");
    --m_page_number;
  }

  Obj* RemoveEntry() override {
    if (m_path.empty()) return nullptr;
    std::vector<Obj*> counts;
    for (const Level& level : m_path) counts.push_back(level.node->Get(N::Count).Value());
    const Level at = m_path.back();
    Obj* kids = at.node->Get(N::Kids).Value();
    Obj* page = kids->GetAt(at.index);
    const bool is_indirect = page->IsIndirect();
    increment();
    counts.front()->SetNumber(SDF::GetPageCount(*m_root));  // a damaged tree may say anything
    kids->EraseAt(at.index);
    for (Obj* count : counts) count->SetNumber(std::max(count->GetNumber() - 1, 0.0));
    m_known_count = 0;
    return is_indirect ? page : nullptr;
  }

  void FixParentLinks() override {
    Obj* child = m_page;
    for (size_t i = m_path.size(); i-- > 0; child = m_path[i].node) {
      if (child->IsDummyPage()) continue;
      const Obj* parent = child->FindObj(N::Parent);
      if (!parent || !parent->IsEqual(m_path[i].node)) child->Put(N::Parent, m_path[i].node);
    }
  }

private:
  struct Level {
    int64_t index;  // in the node's /Kids
    Obj* node;
  };

  const Level& LevelAt(int32_t stack_idx) const {
    QOX_REQUIRE(stack_idx >= 0 && stack_idx < int(m_path.size()), "Invalid index in Kids index stack.");
    return m_path[stack_idx];
  }

  // What stands at the place, or a blank page for what is none: the pages behind it keep their numbers.
  Obj* KidAt(const Obj& kids, size_t index) const {
    Obj* kid = kids.GetAt(index);
    try {
      if (!(kid->IsIndirect() && kid->IsFree()) && kid->IsDict()) return kid;
    } catch (const Common::Exception&) {
    }
    return SDF::GetDummyPage(m_root->RequireDoc());
  }

  bool CanEnter(const Obj& node) const {
    return m_path.size() < kMaxDepth &&
           std::ranges::none_of(m_path, [&](const Level& level) { return level.node->IsEqual(&node); });
  }

  // Subtrees before the page are skipped by their /Count.
  Obj* Find(uint32_t number) {
    m_path.clear();
    if (!number) return nullptr;
    const Obj* kids = SDF::GetPageKids(*m_root);
    if (!kids) {
      if (number == 1 && IsPage(*m_root)) return m_root;
      QOX_FAIL("Page root is not valid.");
    }
    if (kids->Size() >= kFlatTree && SDF::GetPageCount(*m_root) == kids->Size()) {
      if (number > kids->Size()) return nullptr;
      Obj* kid = KidAt(*kids, number - 1);
      if (IsPage(*kid)) {
        m_path.push_back({number - 1, m_root});
        return kid;
      }
    }
    m_path.push_back({0, m_root});
    uint64_t before = 0;
    for (int64_t i = 0; i < static_cast<int64_t>(kids->Size()); ++i) {
      m_path.back().index = i;
      Obj* kid = KidAt(*kids, i);
      if (IsPage(*kid)) {
        if (++before == number) return kid;
        continue;
      }
      const Obj* count = kid->FindObj(N::Count);
      const Obj* grandkids = SDF::GetPageKids(*kid);
      if (!count || !count->IsNumber() || !grandkids) continue;
      const double end = static_cast<double>(before) + std::max(std::trunc(count->GetNumber()), 0.0);
      if (number > end) {
        before = static_cast<uint64_t>(end);
      } else if (CanEnter(*kid)) {
        m_path.push_back({0, kid});
        kids = grandkids;
        i = -1;
      }
    }
    m_path.clear();
    return nullptr;
  }

  // The last page of a tree whose counts are wrong.
  Obj* FindLast() {
    const Obj* kids = SDF::GetPageKids(*m_root);
    m_path.assign(kids ? 1 : 0, {kids ? static_cast<int64_t>(kids->Size()) : 0, m_root});
    return Step(-1);
  }

  // Goes to the next page in this direction; null when there is none.
  Obj* Step(int direction) {
    if (m_path.empty()) return nullptr;
    uint64_t nodes_left = m_root->RequireDoc().xref.GetSize();
    m_path.back().index += direction;
    while (true) {
      const auto [index, node] = m_path.back();
      const Obj* kids = SDF::GetPageKids(*node);
      if (!kids || index < 0 || index >= static_cast<int64_t>(kids->Size())) {
        if (m_path.size() < 2) return nullptr;
        m_path.pop_back();
        m_path.back().index += direction;
        continue;
      }
      Obj* kid = KidAt(*kids, index);
      if (IsPage(*kid)) return kid;
      const Obj* grandkids = SDF::GetPageKids(*kid);
      if (grandkids && grandkids->Size() && nodes_left && CanEnter(*kid)) {
        --nodes_left;
        m_path.push_back({direction > 0 ? 0 : static_cast<int64_t>(grandkids->Size()) - 1, kid});
      } else {
        m_path.back().index += direction;
      }
    }
  }

  std::vector<Level> m_path;  // from the root to the node that has the page
  Obj* m_root;
  Obj* m_page;  // at the end, the root
  uint32_t m_page_number = 0;
  uint32_t m_known_count = 0;
};

}  // namespace

PageIterator::PageIterator(Obj* page_root, uint32_t number)
    : m_impl(std::make_unique<PageIteratorImpl>(page_root, number)) {}

void PageIterator::Advance(int32_t count) {
  for (; count > 0; --count) ++*this;
  for (; count < 0; ++count) --*this;
}

}  // namespace qox::PDF
