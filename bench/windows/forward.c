// Every function of the libraries that the bench brings to Windows hands its values to the bench.
#include <windows.h>

#define EXPORT __declspec(dllexport)

// Wine puts all that is passed here below 4 GB, also in a 64-bit process.
typedef struct {
  DWORD name;
  DWORD values;
  int result;
  DWORD answered;
  DWORD thread;
} Question;

// Says whether the answer comes later.
static int (*ask)(Question *question);

EXPORT void connect_bench(int (*bench)(Question *question)) { ask = bench; }

static int forward(const char *name, const DWORD *values) {
  // As much as a function may take of what every thread has, page by page.
  volatile char stack[STACK];
  for (int at = STACK - 1; at > 0; at -= 4096) stack[at] = 0;

  HANDLE answered = CreateEventW(NULL, FALSE, FALSE, NULL);
  Question question = {(size_t)name, (size_t)values, 0, (size_t)answered, GetCurrentThreadId()};
  if (ask(&question)) WaitForSingleObject(answered, INFINITE);
  CloseHandle(answered);
  return question.result;
}
