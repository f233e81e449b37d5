// Every function of the libraries that the bench brings to Windows hands its values to the bench.
#include <windows.h>

#define EXPORT __declspec(dllexport)

typedef struct {
  const char *name;
  const int *values;
  int result;
  HANDLE answered;
  DWORD thread;
} Question;

// Says whether the answer comes later.
static int (*ask)(Question *question);

EXPORT void connect_bench(int (*bench)(Question *question)) { ask = bench; }

static int forward(const char *name, const int *values) {
  // As much as a function may take of what every thread has, page by page.
  volatile char stack[STACK];
  for (int at = STACK - 1; at > 0; at -= 4096) stack[at] = 0;

  Question question = {name, values, 0, CreateEventW(NULL, FALSE, FALSE, NULL), GetCurrentThreadId()};
  if (ask(&question)) WaitForSingleObject(question.answered, INFINITE);
  CloseHandle(question.answered);
  return question.result;
}
