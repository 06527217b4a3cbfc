/*
 * Builds a Landlock ruleset for the file rights of up to version 3, adds a rule for each path that
 * is allowed, and then binds the process to it. What the ruleset handles and no rule grants is
 * refused, so all rules must be in before that last step. When one can't be added, the process
 * stays unconfined and the caller hears of it.
 */
#include "Confinement.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>

namespace qox::os {
namespace {

constexpr uint64_t kTruncate = 1 << 14;  // newer than Debian 12's headers
constexpr uint64_t kRead = LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
constexpr uint64_t kForFiles =
    LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_WRITE_FILE | kTruncate;

bool Allow(int rules, const char* path, uint64_t rights) {
  const int file = open(path, O_PATH | O_CLOEXEC);
  if (file < 0) return errno == ENOENT || errno == ENOTDIR || errno == EACCES;
  struct stat kind;
  // The kernel refuses a rule that gives a single file rights for directories, such as READ_DIR,
  // so these are taken away.
  if (fstat(file, &kind) == 0 && !S_ISDIR(kind.st_mode)) rights &= kForFiles;
  const landlock_path_beneath_attr rule{rights, file};
  const bool is_done = syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &rule, 0) == 0;
  close(file);
  return is_done;
}

}  // namespace

bool ConfineTo(char** rule, char** end) {
  const long version = syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
  if (version < 1) return true;
  // Version 1 gives (1 << 13) - 1, the bits 0 to 12. Bits that the kernel doesn't know would make
  // the call below fail.
  const uint64_t all = (1 << (12 + std::min(version, 3L))) - 1;  // rights: 13 at first, each version has one more
  const landlock_ruleset_attr handled{all};
  const int rules = static_cast<int>(syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0));
  if (rules < 0) return false;
  // Programs of several processes meet at a socket there, whatever TMPDIR says.
  bool is_done = Allow(rules, "/tmp", LANDLOCK_ACCESS_FS_MAKE_SOCK | LANDLOCK_ACCESS_FS_REMOVE_FILE);
  for (; is_done && rule < end; rule += 2) is_done = Allow(rules, rule[1], rule[0][1] == 'w' ? all : kRead);
  // Without privileges, the kernel accepts the ruleset only after PR_SET_NO_NEW_PRIVS.
  is_done =
      is_done && prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && syscall(SYS_landlock_restrict_self, rules, 0) == 0;
  close(rules);
  return is_done;
}

}  // namespace qox::os
