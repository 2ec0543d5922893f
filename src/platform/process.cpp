#include "platform/process.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

namespace {

using Spawn = decltype(posix_spawn);

struct Start {
  Spawn* spawn;
  char* const* arguments;
  posix_spawn_file_actions_t actions;
  posix_spawnattr_t attributes;
  bool wait;
  int error;
  int status;
  int waitFlags;
};

/// How long a program gets to say that it doesn't work.
constexpr useconds_t kPause = 10'000;
constexpr int kPauses = 200;

/// Starts the program from a process in between, which ends first: the system then looks after the
/// program, and the host never sees a child that it doesn't know. That process borrows this one's
/// memory, since copying the page tables of a large host would interrupt its sound.
__attribute__((noinline)) void StartFromBetween(Start* start) {
  const pid_t between = vfork();
  if (between == 0) {
    // A host that ignores this signal would never learn the exit code.
    signal(SIGCHLD, SIG_DFL);
    pid_t program = 0;
    start->error = start->spawn(&program, start->arguments[0], &start->actions, &start->attributes,
                                start->arguments, environ);
    if (start->error == 0 && start->wait) {
      for (int i = 0; waitpid(program, &start->status, start->waitFlags) == 0 && i < kPauses; ++i) {
        usleep(kPause);
      }
    }
    _exit(0);
  }
  if (between > 0) waitpid(between, nullptr, 0);
}

bool Run(Spawn* spawn, const std::vector<std::string>& arguments, const std::string& directory,
         int* exitCode, int waitFlags = 0) {
  std::vector<char*> pointers;
  for (const std::string& argument : arguments)
    pointers.push_back(const_cast<char*>(argument.c_str()));
  pointers.push_back(nullptr);

  Start start{spawn, pointers.data(), {}, {}, exitCode != nullptr, -1, 0, waitFlags};
  posix_spawn_file_actions_init(&start.actions);
  if (!directory.empty()) posix_spawn_file_actions_addchdir_np(&start.actions, directory.c_str());
  posix_spawn_file_actions_addclosefrom_np(&start.actions, STDERR_FILENO + 1);

  // The program starts with the usual signals, whatever the host has done to its own.
  sigset_t all;
  sigset_t none;
  sigset_t old;
  sigfillset(&all);
  sigemptyset(&none);
  posix_spawnattr_init(&start.attributes);
  posix_spawnattr_setsigdefault(&start.attributes, &all);
  posix_spawnattr_setsigmask(&start.attributes, &none);
  posix_spawnattr_setflags(&start.attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

  pthread_sigmask(SIG_SETMASK, &all, &old);
  StartFromBetween(&start);
  pthread_sigmask(SIG_SETMASK, &old, nullptr);

  posix_spawn_file_actions_destroy(&start.actions);
  posix_spawnattr_destroy(&start.attributes);
  if (exitCode)
    *exitCode = WIFEXITED(start.status) ? WEXITSTATUS(start.status) : 128 + WTERMSIG(start.status);
  return start.error == 0;
}

}  // namespace

bool StartProgram(const std::vector<std::string>& arguments, const std::string& directory,
                  int* exitCode) {
  return Run(posix_spawn, arguments, directory, exitCode);
}

bool OpenWithDefaultApplication(const std::string& file, const std::string& directory,
                                int* exitCode) {
  return Run(posix_spawnp, {"xdg-open", file}, directory, exitCode) &&
         (!exitCode || *exitCode == 0);
}

bool TryDefaultApplication(const std::string& file) {
  int exitCode = 0;
  return Run(posix_spawnp, {"xdg-open", file}, {}, &exitCode, WNOHANG) && exitCode == 0;
}
