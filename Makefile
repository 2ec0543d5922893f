# make run      builds the plug-in and the small host, and renders a tune through them, or your own
#               recording: make run IN=song.wav OUT=wide.wav
# make install  builds the plug-in and puts it where your host finds it
# make test     builds everything and runs the tests
# make bench    prints speed beside public libraries; ALL=1 measures everything, for a quarter of an hour
# Each installs what the machine lacks first; see tools/packages.txt.
SHELL := /bin/bash
.DEFAULT_GOAL := run
.PHONY: run install test bench clean

define build
	@tools/setup.sh $(2)
	@tools/build.sh $(1)
endef

run:
	$(call build,release host YCorvane,build)
	@tools/run.sh

install:
	$(call build,release host YCorvane,build)
	@tools/install.sh

test:
	$(call build,release,build test)
	@ctest --test-dir build/release --output-on-failure --timeout 300 -j $$(nproc)

bench:
	@grep -qs '^12' /etc/debian_version || { \
	  echo "The benchmarks compare us with the libraries of Debian 12, and run only there."; exit 1; }
	$(call build,bench bench/all,build test bench)
	@tools/bench.sh $(if $(ALL),--all)

clean:
	rm -rf build
