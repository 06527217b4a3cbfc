/*
 * Tests the filter over a client's C callbacks with a stream kept in a string. The callbacks log
 * their names and the sizes asked for, so a test can check both the data and the exact calls that
 * reached the client. Calls hands out the log and empties it, which lets consecutive checks each
 * see their own part. Lowering the client's room makes reads and writes fall short.
 */
#include "io/streams/CWrapFilterBase.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {
namespace {

// A client's stream, and what was called.
struct Client {
  std::string data = {};
  int64_t position = 0;
  std::string calls = {};
  size_t room = SIZE_MAX;  // for what one call reads or writes
};

Client& Of(void* stream) { return *static_cast<Client*>(stream); }

const FilterCallbacks kCallbacks = {
    [](void* s, int32_t offset, int32_t origin) {
      Client& c = Of(s);
      // Origin 0 counts from the start, 1 from the current position, others from the end. The
      // position is 64 bits wide although a single offset has 32.
      c.position = offset + (origin == 0 ? 0 : origin == 1 ? c.position : static_cast<int64_t>(c.data.size()));
      c.calls += "seek ";
      return 0;
    },
    [](void* s) { return Of(s).position; },
    nullptr,
    [](void* s) {
      Of(s).calls += "flush ";
      return 0;
    },
    [](void* to, uint64_t, uint64_t count, void* s) {
      Client& c = Of(s);
      // The check keeps copy from throwing when the position is behind the data; a read there
      // gives 0 bytes.
      const size_t n = c.position < static_cast<int64_t>(c.data.size())
                           ? c.data.copy(static_cast<char*>(to), std::min<size_t>(count, c.room), c.position)
                           : 0;
      c.position += n;
      // Logs the size asked for, not the size given.
      c.calls += "read" + std::to_string(count) + " ";
      return uint64_t{n};
    },
    [](const void* from, uint64_t, uint64_t count, void* s) {
      Client& c = Of(s);
      const size_t n = std::min<size_t>(count, c.room);
      // Overwrites from the position on; replace stops at the old end, so longer input lengthens
      // the data.
      c.data.replace(std::min<size_t>(c.position, c.data.size()), n, static_cast<const char*>(from), n);
      c.position += n;
      c.calls += "write" + std::to_string(count) + " ";
      return uint64_t{n};
    },
    nullptr,
    [](void* s) { Of(s).calls += "release "; },
};

std::string Calls(Client& client) { return std::exchange(client.calls, ""); }

}  // namespace

TEST(CWrapFilterBase, ReadsInBlocks) {
  // The client stands at 50, yet 3000 bytes are expected: the filter has to seek to the start
  // itself.
  Client client{std::string(3000, 'x'), 50};
  std::unique_ptr<Filter> last;
  {
    CWrapFilterBase filter(CWrapFilterBase::e_read_mode, &client, kCallbacks);
    EXPECT_EQ(Rest(filter).size(), 3000u);
    // Two reads give 2048 bytes and the third 952 of 1024, so the filter asks for the missing 72.
    // It gets none.
    EXPECT_EQ(Calls(client), "seek read1024 read1024 read1024 read72 seek read1024 seek ");
    filter.Seek(0, Filter::e_begin);
    filter.SetStreamLength(1500);
    EXPECT_EQ(Rest(*filter.CreateInputIterator()).size(), 1500u);
    // The limit of 1500 passes to the iterator: 1024 + 476, so the second read asks for no byte
    // beyond it.
    EXPECT_EQ(Calls(client), "seek read1024 read476 ");
    filter.Size();
    filter.Consume(10);
    filter.Seek(5, Filter::e_cur);  // from where this filter stands, not the client
    EXPECT_EQ(filter.Tell(), 15);
    last = filter.CreateInputIterator();
    Calls(client);
  }
  EXPECT_EQ(Calls(client), "");  // others read on
  // The last iterator keeps the client in use after the first filter is gone; release comes once,
  // with the last of them.
  last.reset();
  EXPECT_EQ(Calls(client), "release ");
}

TEST(CWrapFilterBase, FillsItsWindowFromSmallPieces) {
  Client client{std::string(3000, 'x')};
  // Filling 1024 bytes takes at least 147 reads, since 146 of them give no more than 1022.
  client.room = 7;
  CWrapFilterBase filter(CWrapFilterBase::e_read_mode, &client, kCallbacks);
  EXPECT_EQ(filter.Size(), 1024u);
}

TEST(CWrapFilterBase, TellsErrorsFromTheEnd) {
  Client client{std::string(3000, 'x')};
  CWrapFilterBase filter(CWrapFilterBase::e_read_mode, &client, kCallbacks);
  filter.Consume(filter.Size());
  // 1976 bytes are still to come, so a read of 0 is a failure here and not the end.
  client.room = 0;
  EXPECT_THROW(filter.Size(), Common::ReadFailure);
}

TEST(CWrapFilterBase, WritesInBlocks) {
  Client client;
  CWrapFilterBase filter(CWrapFilterBase::e_write_mode, &client, kCallbacks);
  Write(filter, std::string(2500, 'x'));
  // 2500 is 1024 + 1024 + 452; the last part leaves with the flush.
  EXPECT_EQ(Calls(client), "write1024 write1024 write452 flush ");
  FilterWriter writer(filter);
  writer.WriteString("abc");
  // "abc" has to reach the client at 2500 before the position changes, or it would land at the
  // start.
  writer.Seek(0, Filter::e_begin);
  writer.WriteString("def");
  writer.Flush();
  EXPECT_EQ(client.data, "def" + std::string(2497, 'x') + "abc");
  // The client takes one byte of four, and a short write must throw.
  client.room = 1;
  EXPECT_THROW(Write(filter, "lost"), Common::Exception);
}

TEST(CWrapFilterBase, ReachesBeyondTwoGigabytes) {
  Client client;
  CWrapFilterBase filter(CWrapFilterBase::e_read_mode, &client, kCallbacks);
  // One callback offset reaches 2147483647 at most, so this distance takes at least three seeks.
  filter.Seek(5'000'000'000, Filter::e_begin);
  EXPECT_EQ(client.position, 5'000'000'000);
}

TEST(CWrapFilterBase, StreamsThatCannotSeek) {
  Client client{"0123456789"};
  FilterCallbacks callbacks = kCallbacks;
  // Without these two callbacks there can be no second reader and no seeking, but reading straight
  // through still works. The failed calls before it must not use up data.
  callbacks.m_seek = nullptr;
  callbacks.m_tell = nullptr;
  CWrapFilterBase filter(CWrapFilterBase::e_read_mode, &client, callbacks);
  EXPECT_THROW(filter.CreateInputIterator(), Common::Exception);
  EXPECT_THROW(filter.Seek(0, Filter::e_begin), Common::Exception);
  EXPECT_EQ(Rest(filter), "0123456789");
}

}  // namespace qox::Filters
