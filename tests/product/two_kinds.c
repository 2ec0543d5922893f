// A host in plain C, which knows the two interfaces from their binary layout alone. It opens the
// library that it is given, creates an instance of each kind, closes one, and plays through the
// other; then the same the other way round. The exit code is 0 when both sounded.
#include <dlfcn.h>
#include <stdint.h>
#include <stdio.h>
#include <string.h>

enum { FRAMES = 4096 };

static float left[FRAMES], right[FRAMES], outLeft[FRAMES], outRight[FRAMES];
static float* inputs[] = {left, right};
static float* outputs[] = {outLeft, outRight};

static int Sounds(const char* kind) {
  double sum = 0;
  for (int i = 0; i < FRAMES; ++i) sum += outLeft[i] * outLeft[i] + outRight[i] * outRight[i];
  // The cross-overs turn phases, so what was only passed on shows.
  const int sounds = sum > 1 && memcmp(outLeft, left, sizeof left) != 0;
  if (!sounds) fprintf(stderr, "the %s instance doesn't process\n", kind);
  memset(outLeft, 0, sizeof outLeft);
  memset(outRight, 0, sizeof outRight);
  return sounds;
}

// ---- VST 2.4

struct Effect {
  int32_t magic;
  int64_t (*dispatch)(struct Effect*, int32_t opcode, int32_t, int64_t, void*, float);
  void* operations[3];
  int32_t numbers[5];
  char rest[60];
  void (*process)(struct Effect*, float**, float**, int32_t);
};

static int64_t Host(struct Effect* effect, int32_t opcode, int32_t index, int64_t value,
                    void* pointer, float option) {
  (void)effect, (void)index, (void)value, (void)pointer, (void)option;
  return opcode == 1 ? 2400 : 0;
}

// ---- VST 3. An object's first word points to its operations; the first three are the same in all.

struct Object {
  void** operations;
};
#define CALL(object, number, types, ...) \
  ((int32_t(*) types)(object)->operations[number])((object), __VA_ARGS__)

struct Buses {
  int32_t channels;
  uint64_t silence;
  float** buffers;
};
struct Data {
  int32_t mode, sampleSize, frames, inputCount, outputCount;
  struct Buses *inputs, *outputs;
  void* lists[5];
};

static void Release(struct Object* object) {
  ((uint32_t(*)(struct Object*))object->operations[2])(object);
}

/// Creates an instance, switches it on and returns the interface that processes.
static struct Object* Create(struct Object* factory) {
  const char component[] = "\xE8\x31\xFF\x31\xF2\xD5\x43\x01\x92\x8E\xBB\xEE\x25\x69\x78\x02";
  const char processor[] = "\x42\x04\x3F\x99\xB7\xDA\x45\x3C\xA5\x69\xE7\x9D\x9A\xAE\xC3\x3D";
  struct Object *object = NULL, *result = NULL;
  CALL(factory, 6, (struct Object*, const char*, const char*, struct Object**), "hjtyxcbnZV%%ZV%%",
       component, &object);
  if (!object) return NULL;
  CALL(object, 3, (struct Object*, void*), NULL);  // initialize
  CALL(object, 11, (struct Object*, uint8_t), 1);  // setActive
  CALL(object, 0, (struct Object*, const char*, struct Object**), processor, &result);
  Release(object);
  return result;
}

int main(int count, char** arguments) {
  if (count < 2) return 2;
  void* library = dlopen(arguments[1], RTLD_NOW | RTLD_LOCAL);
  if (!library) {
    fprintf(stderr, "%s\n", dlerror());
    return 2;
  }
  struct Effect* (*open2)(void*) = (struct Effect * (*)(void*)) dlsym(library, "VSTPluginMain");
  struct Object* (*open3)(void) = (struct Object * (*)(void)) dlsym(library, "GetPluginFactory");
  struct Object* factory = open3();

  for (int i = 0; i < FRAMES; ++i) left[i] = right[i] = i / 50 % 2 ? 0.5f : -0.5f;
  struct Buses in = {2, 0, inputs}, out = {2, 0, outputs};
  struct Data data = {0, 0, FRAMES, 1, 1, &in, &out, {NULL}};

  int good = 1;
  for (int first = 2; first <= 3; ++first) {
    struct Effect* vst2 = open2(Host);
    struct Object* vst3 = Create(factory);
    if (!vst2 || !vst3) return 1;
    if (first == 2) {
      vst2->dispatch(vst2, 1, 0, 0, NULL, 0);
      CALL(vst3, 9, (struct Object*, struct Data*), &data);
      good &= Sounds("VST 3");
      Release(vst3);
    } else {
      Release(vst3);
      vst2->process(vst2, inputs, outputs, FRAMES);
      good &= Sounds("VST 2.4");
      vst2->dispatch(vst2, 1, 0, 0, NULL, 0);
    }
  }
  Release(factory);
  dlclose(library);
  return !good;
}
