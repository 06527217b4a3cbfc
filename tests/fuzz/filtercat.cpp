// filtercat dec:Flate,png:4:3:8 <in >out    undoes the stages
// filtercat enc:Flate,A85 <in >out          applies them
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "FilterChain.h"
#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"

using namespace qox::Filters;

namespace {

// The start of a chain: it has no filter attached and fills its buffer of 64 KB from the system. A
// read may bring fewer bytes than asked for, and 0 at the end of input is passed on as the end of
// data.
class StandardInput : public BufFilter {
public:
  StandardInput() : BufFilter(nullptr, 65536, true) {}
  const char* GetName() const override { return "StandardInput"; }
  void Flush() override {}

protected:
  size_t Process() override {
    const ssize_t n = read(STDIN_FILENO, mp_buf_begin, m_buf_size);
    if (n < 0) QOX_FAIL("%s", std::strerror(errno));
    return n;
  }
};

class StandardOutput : public BufFilter {
public:
  StandardOutput() : BufFilter(nullptr, 65536, false) {}
  const char* GetName() const override { return "StandardOutput"; }
  // Process writes the bytes from the start of the buffer to mp_pos and returns the full size as
  // free room. Then the position goes back, or the same bytes would be written again.
  void Flush() override {
    m_avail = Process();
    mp_pos = mp_buf_begin;
  }

protected:
  size_t Process() override {
    // A pipe may take a part of the bytes, so writing goes on from where it stopped.
    for (const unsigned char* from = mp_buf_begin; from != mp_pos;) {
      const ssize_t n = write(STDOUT_FILENO, from, mp_pos - from);
      if (n < 0) QOX_FAIL("%s", std::strerror(errno));
      from += n;
    }
    return m_buf_size;
  }
};

void Run(const std::string& chain) {
  std::unique_ptr<Filter> source = std::make_unique<StandardInput>();
  std::unique_ptr<Filter> sink = std::make_unique<StandardOutput>();
  const std::vector<Stage> stages = ParseStages(chain.substr(chain.find(':') + 1));
  if (chain.starts_with("dec:")) {
    for (const Stage& stage : stages) source = MakeDecoder(stage, std::move(source));
  } else if (chain.starts_with("enc:")) {
    // Filters are built from the output backwards: for "enc:Flate,A85", A85 is put on the output
    // first and Flate on top, so data pass Flate first.
    for (auto stage = stages.rbegin(); stage != stages.rend(); ++stage) sink = MakeEncoder(*stage, std::move(sink));
  } else {
    QOX_FAIL("filtercat dec:STAGE[:NUMBER..],.. or enc:..");
  }
  CopyToFilter(*source, *sink);
  // Reaches GZIP when it is the first stage named, as that one is the outermost sink. It has to
  // finish before the flush carries its last bytes down the chain.
  if (auto* gzip = dynamic_cast<GZIPEncode*>(sink.get())) gzip->Finish();
  sink->FlushAll();
}

}  // namespace

int main(int argc, char** argv) try {
  // A wrong number of arguments becomes an empty chain, which ends in the message on usage.
  Run(argc == 2 ? argv[1] : "");
  return 0;
} catch (const std::exception& e) {
  const auto* ours = dynamic_cast<const qox::Common::Exception*>(&e);
  std::fprintf(stderr, "filtercat: %s\n", ours ? ours->GetMessage().c_str() : e.what());
  return 1;
}
