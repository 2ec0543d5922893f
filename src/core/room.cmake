# An event's raise stands on the stack and takes itself out of the list of all before it ends, which GCC
# doesn't see.
target_compile_options(core PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-dangling-pointer>)
