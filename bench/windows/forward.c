// The libraries that the bench provides on Windows are built from this file: each of their functions calls `forward`,
// which passes the call on to the bench in `connect-libraries.ts`.
#include <windows.h>

#define EXPORT __declspec(dllexport)

// Wine keeps everything that is passed here below 4 GB, also in a 64-bit process. So all addresses fit into a DWORD.
typedef struct {
  DWORD name;
  DWORD arguments;
  int result;
  DWORD doneEvent;
  DWORD threadId;
} Call;

// The bench's handler. Returns 1 if the result comes later, and `doneEvent` will be set.
static int (*handleCall)(Call *call);

EXPORT void connect_bench(int (*handler)(Call *call)) { handleCall = handler; }

static int forward(const char *name, const DWORD *arguments) {
  // Uses as much of the thread's stack as the real function may, page by page.
  volatile char stack[STACK];
  for (int at = STACK - 1; at > 0; at -= 4096) stack[at] = 0;

  HANDLE doneEvent = CreateEventW(NULL, FALSE, FALSE, NULL);
  Call call = {(size_t)name, (size_t)arguments, 0, (size_t)doneEvent, GetCurrentThreadId()};
  if (handleCall(&call)) WaitForSingleObject(doneEvent, INFINITE);
  CloseHandle(doneEvent);
  return call.result;
}
