// The way with the fewest changes is found from both ends at once (E. Myers, "An O(ND) difference algorithm and its
// variations"). Where the two searches meet, both sequences are cut, and the halves are compared on their own.
//
// Search number d holds, for each diagonal k = x - y, how far in `a` one gets with d changes.
#include "text/diff/CommonParts.h"

#include <algorithm>
#include <unordered_set>

#include "base/core/Exception.h"

namespace qox::PDF::Text {
namespace {

using Sequence = std::span<const uint32_t>;

constexpr int64_t kMaxSteps = 100'000'000;
constexpr int32_t kMaxChanges = 15'000;  // from each end

class Comparer {
public:
  std::vector<CommonPart> parts;

  void Compare(Sequence a, Sequence b, size_t a_begin, size_t b_begin) {
    const size_t front = std::ranges::mismatch(a, b).in1 - a.begin();
    Add(a_begin, b_begin, front);
    a = a.subspan(front);
    b = b.subspan(front);
    a_begin += front;
    b_begin += front;
    const auto [a_end, b_end] = std::mismatch(a.rbegin(), a.rend(), b.rbegin(), b.rend());
    const size_t back = a_end - a.rbegin();
    a = a.first(a.size() - back);
    b = b.first(b.size() - back);
    if (size_t x, y; !a.empty() && !b.empty() && FindMiddle(a, b, x, y)) {
      Compare(a.first(x), b.first(y), a_begin, b_begin);
      Compare(a.subspan(x), b.subspan(y), a_begin + x, b_begin + y);
    }
    Add(a_begin + a.size(), b_begin + b.size(), back);
  }

private:
  void Add(size_t a, size_t b, size_t length) {
    if (!length) return;
    if (!parts.empty() && parts.back().a + parts.back().length == a && parts.back().b + parts.back().length == b) {
      parts.back().length += length;
    } else {
      parts.push_back({a, b, length});
    }
  }

  // One of the two searches. The one from the back sees both sequences in reverse.
  struct Search {
    std::vector<int32_t> reach;
    int32_t first = 0, last = 0;  // diagonals that ran out of the sequences don't go on
  };

  // How many values are equal from there on
  static int32_t CountEqual(const uint32_t* a, const uint32_t* b, int32_t most, bool is_back) {
    int32_t count = 0;
    if (is_back) {
      while (count < most && a[-count] == b[-count]) ++count;
    } else {
      while (count < most && a[count] == b[count]) ++count;
    }
    return count;
  }

  // Where both sequences are cut. False when the steps are used up, or when nothing is common.
  bool FindMiddle(Sequence a, Sequence b, size_t& cut_a, size_t& cut_b) {
    const auto n = static_cast<int32_t>(a.size()), m = static_cast<int32_t>(b.size());
    const int32_t most = std::min((n + m + 1) / 2, kMaxChanges), delta = n - m;
    const int32_t zero = most + 1, size = 2 * zero + 1;
    Search searches[2];
    for (Search& search : searches) {
      search.reach.assign(size, -1);
      search.reach[zero + 1] = 0;
    }
    for (int32_t d = 0; d < most; ++d) {
      for (const bool is_back : {false, true}) {
        Search& search = searches[is_back];
        int32_t* const reach = search.reach.data() + zero;
        const int32_t* const other = searches[!is_back].reach.data();
        const bool may_meet = (delta % 2 != 0) != is_back;
        for (int32_t k = -d + search.first; k <= d - search.last; k += 2) {
          int32_t x = k == -d || (k != d && reach[k - 1] < reach[k + 1]) ? reach[k + 1] : reach[k - 1] + 1;
          if (const int32_t y = x - k; x < n && y < m) {
            const int32_t equal = CountEqual(a.data() + (is_back ? n - 1 - x : x), b.data() + (is_back ? m - 1 - y : y),
                                             std::min(n - x, m - y), is_back);
            x += equal;
            m_steps += equal;
          }
          reach[k] = x;
          const int32_t y = x - k, across = zero + delta - k;
          if (x > n) {
            search.last += 2;
          } else if (y > m) {
            search.first += 2;
          } else if (may_meet && across >= 0 && across < size && other[across] != -1 && x + other[across] >= n) {
            cut_a = static_cast<size_t>(is_back ? n - x : x);
            cut_b = static_cast<size_t>(is_back ? m - y : y);
            return true;
          }
        }
      }
      if ((m_steps += 2 * d) > kMaxSteps) return false;
    }
    return false;
  }

  int64_t m_steps = 0;
};

// What the other sequence has, too. All else is a change in any case, and needn't be compared.
std::vector<size_t> FindShared(Sequence sequence, Sequence other) {
  const std::unordered_set<uint32_t> values(other.begin(), other.end());
  std::vector<size_t> places;
  for (size_t i = 0; i < sequence.size(); ++i) {
    if (values.contains(sequence[i])) places.push_back(i);
  }
  return places;
}

std::vector<uint32_t> Pick(Sequence sequence, const std::vector<size_t>& places) {
  std::vector<uint32_t> values;
  values.reserve(places.size());
  for (const size_t place : places) values.push_back(sequence[place]);
  return values;
}

}  // namespace

std::vector<CommonPart> FindCommonParts(Sequence a, Sequence b) {
  QOX_REQUIRE(a.size() + b.size() < INT32_MAX, "The texts are too long to be compared");
  const std::vector<size_t> a_places = FindShared(a, b), b_places = FindShared(b, a);
  const std::vector<uint32_t> a_shared = Pick(a, a_places), b_shared = Pick(b, b_places);
  Comparer comparer;
  comparer.Compare(a_shared, b_shared, 0, 0);
  std::vector<CommonPart> parts;
  for (const CommonPart& part : comparer.parts) {
    for (size_t i = 0; i < part.length; ++i) {
      const size_t at_a = a_places[part.a + i], at_b = b_places[part.b + i];
      if (!parts.empty() && parts.back().a + parts.back().length == at_a &&
          parts.back().b + parts.back().length == at_b) {
        ++parts.back().length;
      } else {
        parts.push_back({at_a, at_b, 1});
      }
    }
  }
  return parts;
}

}  // namespace qox::PDF::Text
