#pragma once

#include <signal.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

/// A program that talks to us, until it ends or the test does.
class Program {
 public:
  explicit Program(const std::string& command)
      : output_(popen(("echo $$; exec " + command).c_str(), "r")), pid_(std::stoi(ReadLine())) {}
  ~Program() {
    kill(pid_, SIGTERM);
    pclose(output_);
  }
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;

  /// Empty once the program has ended.
  std::string ReadLine() {
    char line[256] = {};
    return std::fgets(line, sizeof line, output_) ? line : "";
  }

 private:
  std::FILE* output_;
  pid_t pid_;
};

/// A bare display. Whoever opens one from now on finds it.
class TestServer {
  Program server_{"Xvfb -displayfd 1 -screen 0 1920x1080x24 -nolisten tcp -noreset 2>/dev/null"};
  const std::string name_ = std::string(":").append(std::to_string(std::stoi(server_.ReadLine())));
  const int isSet_ = setenv("DISPLAY", name_.c_str(), true);
};

/// A display with a window manager, as users have it, on which real programs can do what a user
/// does.
class TestDisplay {
 public:
  TestDisplay() {
    for (std::string line; line != "ready\n";) {
      line = manager_.ReadLine();
      if (line.empty()) throw std::runtime_error("The window manager has ended.");
    }
  }

 private:
  const TestServer server_;
  // Tests may have data folders of their own, without the themes that it needs.
  Program manager_{"env -u XDG_DATA_DIRS openbox --startup 'echo ready' 2>/dev/null"};
};
