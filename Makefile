# The doors to the build: `make run` and `make test` do everything on a fresh machine.

PREFIX ?= /opt/gorv
RELEASE := build/release
CHECK   := build/check

export CCACHE_BASEDIR    := $(CURDIR)
export CCACHE_NOHASHDIR  := 1

SOURCES = git ls-files -z --cached --others --exclude-standard '*.cpp' '*.h' '*.c'

# Begins a recipe that ends at its first error. What root builds in another's sources belongs to that
# one, who has to go on with it.
BUILD = set -e; trap 'exit 130' INT TERM HUP; trap '$(HAND_BACK)' EXIT; $(OWN_HOME);
HAND_BACK = [ "$$(id -u)" != 0 ] || { chown -h --reference=. build; \
            chown -hR --reference=. build/gorv $(RELEASE) $(CHECK); } 2>/dev/null || true
# Nor shall root leave files of the compiler cache in another's home.
OWN_HOME = [ "$$(id -u)" != 0 ] || [ -O "$$HOME" ] || HOME=~root

.PHONY: all run test format install packages test-packages clean
.NOTPARALLEL: # the tools that it calls use all processors by themselves

# The installation tree in build/gorv, ready to run or to be moved. What the sources no longer
# have leaves it too: the analysis loads every class that it finds there. DESTDIR is for "install".
all: packages
	@[ -w . ] || { echo "You may not write here: make a clone of your own." >&2; exit 1; }
	@$(BUILD) \
	cmake -S . -B $(RELEASE) -G Ninja -DCMAKE_BUILD_TYPE=Release --log-level=WARNING; \
	cmake --build $(RELEASE); \
	env -u DESTDIR cmake --install $(RELEASE) --prefix "$(CURDIR)/build/gorv" >$(RELEASE)/install.log; \
	sed 's,/\./,/,' $(RELEASE)/install_manifest.txt >$(RELEASE)/installed.txt; \
	find "$(CURDIR)/build/gorv" ! -type d | grep -vxFf $(RELEASE)/installed.txt | xargs -rd '\n' rm

# The main job: checks this very machine and prints what is wrong. Each user has results of his own.
run: all
	@mkdir -p build/run-$$(id -u)
	@cd build/run-$$(id -u) && hostname >nodes && \
	    GORV_SHARED_TEMP_DIR="$$PWD/shared" ../gorv/bin/gorv -f nodes -D gorv.db

# Unit tests run under the address and undefined-behaviour sanitizers, whole runs use the
# installation tree. The format is checked where there is the version that made it.
test: test-packages all
	@! command -v clang-format-14 >/dev/null || \
	    $(SOURCES) | xargs -0 -n 50 -P $$(nproc) clang-format-14 --dry-run --Werror || \
	    { echo '"make format" mends these lines.' >&2; exit 1; }
	@$(BUILD) \
	cmake -S . -B $(CHECK) -G Ninja -DCMAKE_BUILD_TYPE=Debug -DGORV_CHECK=ON --log-level=WARNING; \
	cmake --build $(CHECK); \
	status=0; ctest --test-dir $(CHECK) --output-on-failure --parallel $$(nproc) || status=$$?; \
	skipped=$$(grep -c "^cluster: can't make nodes" $(CHECK)/Testing/Temporary/LastTest.log) && \
	    echo "$$skipped whole runs were skipped, as they make nodes on this machine. They want root with the" \
	         "rights to make namespaces, mounts and network devices; only a privileged container has these." >&2; \
	exit $$status

format:
	@cmake/packages test/packages.txt .ci/packages.txt
	@$(SOURCES) | xargs -0 -n 50 -P $$(nproc) clang-format-14 -i

install: all
	@cmake/install build/gorv "$(patsubst ~/%,$(HOME)/%,$(patsubst ~,$(HOME),$(PREFIX)))"

packages:
	@cmake/packages packages.txt

test-packages:
	@cmake/packages packages.txt test/packages.txt

clean:
	rm -rf build
