import type { LibraryHandle } from 'koffi';
import { noteControllerReply, trackLibraryWork } from './before-quit.ts';
import { getDfuPath } from './dfu-path.ts';
import { log } from './log.ts';
import { TaskQueue } from './task-queue.ts';

type Koffi = typeof import('koffi');
type NativeFunction = ReturnType<LibraryHandle['func']>;

/** The type of an argument. A `void *` is an address, or a byte array that the function reads or fills. */
export type NativeType = 'uint8' | 'uint16' | 'int32' | 'uint32' | 'str' | 'str16' | 'void *';
export type NativeValue = number | string | Uint8Array | null;

export type Numbers<Types extends readonly unknown[]> = { -readonly [Index in keyof Types]: number };

export interface NativeCall {
  name: string;
  /** The type of the result. By default, it's a status number. With `bool`, it's 1 for true and 0 for false. */
  result?: 'bool';
  types: readonly NativeType[];
  values: readonly NativeValue[];
}

/** How functions of 32-bit libraries receive their arguments. Those of Windows use `__stdcall`, others `__cdecl`. */
export type CallingConvention = '__cdecl' | '__stdcall';

export interface NativeResult {
  result: number;
  /** Copies of the byte arrays among the arguments, with what the function has written to them. */
  blocks: Uint8Array[];
}

/** The stack of each thread that calls native functions, in bytes. 1 MB is usual on Windows. `koffi` would use less. */
const STACK_SIZE = 1024 * 1024;

/** Loads and prepares `koffi`, the package that calls native libraries. */
async function loadKoffi(): Promise<Koffi> {
  const koffi = await import('koffi');
  koffi.config({ async_stack_size: STACK_SIZE });
  const isWindows = koffi.extension === '.dll';
  if (isWindows) {
    // A native library may need others from the same folder. Windows only finds them if it already knows the folder.
    // The `W` stands for UTF-16, as the path can contain the user's name in any script.
    const kernel = koffi.load('kernel32.dll');
    const setLibraryFolder = kernel.func('int __stdcall SetDllDirectoryW(str16 folder)');
    const libraryFolder = getDfuPath('');
    setLibraryFolder(libraryFolder);
  }
  return koffi;
}

let loadedKoffi: Promise<Koffi> | undefined;

/**
 * Prepares this process for calls of native libraries, once. The main thread calls this before it starts a worker that
 * loads libraries, as all threads share the folder that Windows searches.
 */
export const prepareNativeCalls = (): Promise<Koffi> => (loadedKoffi ??= loadKoffi());

const isBytes = (value: unknown): value is Uint8Array => value instanceof Uint8Array;

/** A DLL of Windows or of the controllers' maker. All native calls go through this class. */
export class NativeLibrary {
  readonly #functions = new Map<string, NativeFunction>();
  readonly #callQueue = new TaskQueue();
  /** The arguments of each function's last call, by the function's name. See `#keepUntilNextCall`. */
  readonly #keptValues = new Map<string, readonly NativeValue[]>();

  private constructor(
    private readonly koffi: Koffi,
    private readonly file: string,
    private readonly handle: LibraryHandle,
    private readonly convention: CallingConvention,
  ) {}

  /** Loads the library at this path. The path must have no extension, as that depends on the system. */
  static async open(path: string, convention: CallingConvention = '__cdecl'): Promise<NativeLibrary> {
    const koffi = await prepareNativeCalls();
    const file = path + koffi.extension;
    try {
      return new NativeLibrary(koffi, file, koffi.load(file), convention);
    } catch (cause) {
      throw new Error(`${file} can't be loaded: ${(cause as Error).message}`, { cause });
    }
  }

  /**
   * Calls a function of the library on another thread. The call waits for all earlier ones, as the libraries don't
   * support several at a time. The function writes to copies of the byte arrays, which are the `blocks` of the result.
   */
  call(nativeCall: NativeCall): Promise<NativeResult> {
    // The caller may change its own byte arrays while the call waits for its turn.
    const copiedValues: NativeValue[] = nativeCall.values.map((value) =>
      isBytes(value) ? Uint8Array.from(value) : value,
    );
    return this.#callQueue.run(async () => {
      this.#keepUntilNextCall(nativeCall.name, copiedValues);
      const result = await trackLibraryWork(this.#callOnOtherThread(nativeCall, copiedValues));
      // Negative results are error codes. Any other one counts as a sign that a controller still replies.
      if (result >= 0) noteControllerReply();
      return { result, blocks: copiedValues.filter(isBytes) };
    });
  }

  /**
   * Calls a function on this thread, with the caller's own byte arrays. Use this only for functions that return at
   * once, or that need the thread that receives the system's messages.
   */
  callSync(call: NativeCall): number {
    this.#keepUntilNextCall(call.name, call.values);
    const nativeFunction = this.#findFunction(call);
    return Number(nativeFunction(...call.values));
  }

  /** Makes `listener` a function that the library can call from any thread, and returns its permanent address. */
  callback<const Types extends readonly NativeType[]>(
    types: Types,
    listener: (...values: Numbers<Types>) => void,
  ): number {
    const callListener = (...values: unknown[]): number => {
      try {
        listener(...(values.map(Number) as Numbers<Types>));
      } catch (error) {
        // If the error weren't caught here, the next call of any native function would throw it.
        log.error('callback of', this.file, error);
      }
      // Windows expects a status from its callbacks, and 0 means success.
      return 0;
    };
    const prototype = this.koffi.proto(this.convention, 'int32', [...types]);
    return Number(this.koffi.register(callListener, this.koffi.pointer(prototype)));
  }

  /** Stores a text in UTF-16 until the program ends, and returns its address. */
  keepText(text: string): number {
    const lengthWithNul = text.length + 1;
    const address = this.koffi.alloc('char16', lengthWithNul);
    this.koffi.encode(address, 'char16', text, lengthWithNul);
    return Number(address);
  }

  /** Reads the text in UTF-16 at an address. */
  textAt(address: number): string {
    return this.koffi.decode.string16(BigInt(address));
  }

  /** Keeps JavaScript from freeing a call's arguments, as some functions still read them after they have returned. */
  #keepUntilNextCall(functionName: string, values: readonly NativeValue[]): void {
    this.#keptValues.set(functionName, values);
  }

  #callOnOtherThread(call: NativeCall, values: readonly NativeValue[]): Promise<number> {
    return new Promise((resolve, reject) => {
      const nativeFunction = this.#findFunction(call);
      nativeFunction.async(...values, (error: unknown, result: unknown) => {
        if (error) reject(error);
        else resolve(Number(result));
      });
    });
  }

  /** Returns a native function. It's remembered by its name, so it must have the same types in all calls. */
  #findFunction({ name, result, types }: NativeCall): NativeFunction {
    const knownFunction = this.#functions.get(name);
    if (knownFunction) return knownFunction;
    try {
      const nativeFunction = this.handle.func(this.convention, name, result ?? 'int32', [...types]);
      this.#functions.set(name, nativeFunction);
      return nativeFunction;
    } catch (cause) {
      throw new Error(`${this.file} has no ${name}`, { cause });
    }
  }
}
