// The libraries that the bench provides on Windows are built from this file: each of their functions calls `forward`,
// which passes the call on to the bench in `connect-libraries.ts`.
#include <windows.h>

#define EXPORT __declspec(dllexport)

// A call of a function. Wine keeps everything that is passed here below 4 GB, also in a 64-bit process. So all
// addresses fit into a DWORD.
typedef struct {
  // The addresses of the function's name and of its arguments.
  DWORD name;
  DWORD arguments;
  int result;
  // The handle of an event that the bench sets when a late result is there.
  DWORD doneEvent;
  DWORD threadId;
} Call;

// The bench's handler of all calls. Returns 1 if the result comes later.
static int (*handleCall)(Call *call);

// The bench calls this function once, right after it has loaded the library.
EXPORT void connect_bench(int (*handler)(Call *call)) { handleCall = handler; }

// Passes a call on to the bench, and waits for its result.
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
