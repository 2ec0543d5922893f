#!/usr/bin/env bash
# What `make run` starts once everything is built.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
build/release/host
