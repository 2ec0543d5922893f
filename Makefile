# make run    builds the plug-in and the small host, and renders sound through them
# make test   builds everything and runs the tests
# make bench  prints speed beside public libraries
# Each installs what the machine lacks first; see tools/packages.txt.
SHELL := /bin/bash
.DEFAULT_GOAL := run
.PHONY: run test bench clean

define build
	@tools/setup.sh $(2)
	@tools/build.sh $(1)
endef

run:
	$(call build,release,build)
	@tools/run.sh

test:
	$(call build,release,build test)
	@ctest --test-dir build/release --output-on-failure --timeout 300 -j $$(nproc)

bench:
	$(call build,bench,build test bench)
	@tools/bench.sh

clean:
	rm -rf build
