import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterAll, beforeAll, expect, it as test, vi } from 'vitest';
import { NativeLibrary, type NativeCall } from './native-library.ts';

/** The tests compile a library from this source, which needs Linux. */
const it = test.skipIf(process.platform !== 'linux');

vi.mock('koffi', () => createRequire(import.meta.url)('koffi') as object);

const source = `
#define _GNU_SOURCE
#include <pthread.h>
#include <stdint.h>
#include <string.h>
#include <sys/syscall.h>
#include <unistd.h>

struct entry { uint8_t name; uint8_t low; uint8_t high; };
typedef void (*listener)(void *handle, int32_t status, int32_t id, void *context);

static uint8_t kept[3];
static int inside;

int32_t put(void *handle, const struct entry *entry) {
  memcpy(kept, entry, sizeof kept);
  return handle == (void *)0x1234 ? 0 : -10;
}

int32_t get(void *handle, uint8_t name, struct entry *entry) {
  if (inside++) return -1;
  usleep(20000);
  memcpy(entry, kept, sizeof kept);
  entry->name = name;
  inside--;
  return 0;
}

static const int32_t *firmware;
int32_t begin(const int32_t *file) { firmware = file; return 1; }
int32_t go_on(void) { return *firmware; }

uint8_t is_text(const char *text) { return strcmp(text, "ä") == 0; }
int32_t second_letter(const uint16_t *text) { return text[1]; }
int32_t thread(void) { return (int32_t)syscall(SYS_gettid); }

static void *run(void *call) {
  ((listener)call)((void *)0x5678, 1, -7, 0);
  return 0;
}
int32_t announce(listener call) {
  pthread_t thread;
  return pthread_create(&thread, 0, run, call);
}
`;

const folder = mkdtempSync(join(tmpdir(), 'native-'));
let library: NativeLibrary;

/** Calls a function and returns its result. */
const call = async (name: string, types: NativeCall['types'], ...values: NativeCall['values']) =>
  (await library.call({ name, types, values })).result;

beforeAll(async () => {
  writeFileSync(join(folder, 'library.c'), source);
  const output = join(folder, 'library.1.so');
  execFileSync('gcc', ['-shared', '-fPIC', '-pthread', '-o', output, join(folder, 'library.c')]);
  library = await NativeLibrary.open(join(folder, 'library.1'));
});
afterAll(() => rmSync(folder, { recursive: true }));

it('passes records in and out, on another thread and one call at a time', async () => {
  const record = Uint8Array.of(0, 1, 2);
  const writing = call('put', ['void *', 'void *'], 0x1234, record);
  // The waiting call has its own copy of the record, so this doesn't change what it writes.
  record.fill(9);
  const read = (name: number) =>
    library.call({ name: 'get', types: ['void *', 'uint8', 'void *'], values: [1, name, new Uint8Array(3)] });
  let ticks = 0;
  const timer = setInterval(() => ticks++, 1);
  const results = await Promise.all([read(7), read(8)]);
  clearInterval(timer);
  expect(await writing).toBe(0);
  expect(results).toEqual([7, 8].map((name) => ({ result: 0, blocks: [Uint8Array.of(name, 1, 2)] })));
  expect(ticks).toBeGreaterThan(1);
  expect(await call('put', ['void *', 'void *'], null, record)).toBe(-10);
});

it('does not free bytes that a library still reads after the call', async () => {
  await call('begin', ['void *'], new Uint8Array(100_000).fill(7));
  await call('thread', []);
  setFlagsFromString('--expose-gc');
  await (runInNewContext('gc') as (options: object) => Promise<void>)({ execution: 'async' });
  // If the bytes had been freed, the new arrays would overwrite them.
  for (let count = 0; count < 100; count++) new Uint8Array(100_000);
  expect(await call('go_on', [])).toBe(0x07070707);
});

it('passes texts', async () => {
  const textCall: NativeCall = { name: 'is_text', result: 'bool', types: ['str'], values: ['ä'] };
  expect(await library.call(textCall)).toEqual({ result: 1, blocks: [] });
  expect(await call('second_letter', ['void *'], library.keepText('aβ'))).toBe('β'.charCodeAt(0));
});

it('can call a function on the main thread', async () => {
  const callSync = () => library.callSync({ name: 'thread', types: [], values: [] });
  expect(callSync()).toBe(callSync());
  expect(await call('thread', [])).not.toBe(callSync());
});

it('lets the library call a listener from another thread', async () => {
  const listener = vi.fn();
  const address = library.callback(['void *', 'int32', 'int32', 'void *'], listener);
  await call('announce', ['void *'], address);
  await expect.poll(() => listener.mock.calls).toEqual([[0x5678, 1, -7, 0]]);
});

it('names a missing or broken file, or a missing function, in its errors', async () => {
  await expect(NativeLibrary.open(join(folder, 'none'))).rejects.toThrow(join(folder, 'none.so'));
  writeFileSync(join(folder, 'broken.so'), source);
  await expect(NativeLibrary.open(join(folder, 'broken'))).rejects.toThrow('broken.so can');
  await expect(call('none', [])).rejects.toThrow('library.1.so has no none');
  expect(await call('put', ['void *', 'void *'], 0x1234, new Uint8Array(3)), 'after the failure').toBe(0);
});
