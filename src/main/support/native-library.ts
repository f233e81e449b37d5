import type { LibraryHandle } from 'koffi';
import { noteReply, trackLibraryWork } from './before-quit.ts';
import { getDfuPath } from './dfu-path.ts';
import { log } from './log.ts';
import { Turns } from './turns.ts';

type Koffi = typeof import('koffi');
type NativeFunction = ReturnType<LibraryHandle['func']>;

/** Types of C. The value of a pointer is an address, or the bytes that the function reads or fills. */
export type NativeType = 'uint8' | 'uint16' | 'int32' | 'uint32' | 'str' | 'str16' | 'void *';
export type NativeValue = number | string | Uint8Array | null;

/** A tuple with a number for each of the types. */
export type Numbers<Types extends readonly unknown[]> = { -readonly [Index in keyof Types]: number };

export interface NativeCall {
  name: string;
  /** `bool` if the function returns a flag, which becomes 0 or 1. By default, it returns a status. */
  result?: 'bool';
  types: readonly NativeType[];
  values: readonly NativeValue[];
}

/** How 32-bit functions are called. The system's own libraries use `__stdcall`, all others `__cdecl`. */
export type CallingConvention = '__cdecl' | '__stdcall';

export interface NativeAnswer {
  result: number;
  /** All byte arrays that were passed, with what the function has written to them. */
  blocks: Uint8Array[];
}

/** The stack of the threads that call libraries, in bytes. It's as large as that of other Windows threads. */
const STACK_SIZE = 1024 * 1024;

async function prepare(): Promise<Koffi> {
  const koffi = await import('koffi');
  koffi.config({ async_stack_size: STACK_SIZE });
  // Lets libraries find each other. The function for UTF-16 is needed: the path can contain any user's name.
  if (koffi.extension === '.dll')
    koffi.load('kernel32.dll').func('int __stdcall SetDllDirectoryW(str16 folder)')(getDfuPath(''));
  return koffi;
}

let prepared: Promise<Koffi> | undefined;

/** Prepares calls of native libraries. Has to be called here before a worker thread that uses them is started. */
export const prepareNativeCalls = (): Promise<Koffi> => (prepared ??= prepare());

const isBytes = (value: unknown): value is Uint8Array => value instanceof Uint8Array;

/** A native library with functions in C. Each function is looked up when it's first called. */
export class NativeLibrary {
  readonly #functions = new Map<string, NativeFunction>();
  readonly #turns = new Turns();
  /** The last values passed to each function. They must not be freed, as some functions read them after the call. */
  readonly #lastValues = new Map<string, readonly NativeValue[]>();

  private constructor(
    private readonly koffi: Koffi,
    private readonly file: string,
    private readonly handle: LibraryHandle,
    private readonly convention: CallingConvention,
  ) {}

  /** The path has no extension, as that depends on the system. */
  static async open(path: string, convention: CallingConvention = '__cdecl'): Promise<NativeLibrary> {
    const koffi = await prepareNativeCalls();
    const file = path + koffi.extension;
    try {
      return new NativeLibrary(koffi, file, koffi.load(file), convention);
    } catch (cause) {
      throw new Error(`${file} can't be loaded: ${(cause as Error).message}`, { cause });
    }
  }

  /** Calls a function on another thread. Only one call runs at a time, as the libraries don't support more. */
  call(call: NativeCall): Promise<NativeAnswer> {
    // The caller may change its bytes while the call waits for its turn.
    const values: NativeValue[] = call.values.map((value) =>
      isBytes(value) ? Uint8Array.from(value) : value,
    );
    return this.#turns.take(async () => {
      this.#lastValues.set(call.name, values);
      const result = await trackLibraryWork(this.#run(call, values));
      if (result >= 0) noteReply();
      return { result, blocks: values.filter(isBytes) };
    });
  }

  /**
   * Calls a function on this thread, which is blocked meanwhile. For functions that return at once, and for those that
   * need the thread that receives the system's messages.
   */
  callHere(call: NativeCall): number {
    this.#lastValues.set(call.name, call.values);
    return Number(this.#findFunction(call)(...call.values));
  }

  /**
   * Returns an address at which the library can call the listener. That is possible from any thread, until the program
   * ends.
   */
  callback<const Types extends readonly NativeType[]>(
    types: Types,
    listener: (...values: Numbers<Types>) => void,
  ): number {
    // The system's own libraries expect a status, and 0 means success. All others ignore the result.
    const prototype = this.koffi.proto(this.convention, 'int32', [...types]);
    const call = (...values: unknown[]): number => {
      try {
        listener(...(values.map(Number) as Numbers<Types>));
      } catch (error) {
        // Otherwise, the error would be thrown by the next call of any native function.
        log.error('callback of', this.file, error);
      }
      return 0;
    };
    return Number(this.koffi.register(call, this.koffi.pointer(prototype)));
  }

  /** Stores a text in UTF-16 until the program ends, and returns its address. */
  keepText(text: string): number {
    const address = this.koffi.alloc('char16', text.length + 1);
    this.koffi.encode(address, 'char16', text, text.length + 1);
    return Number(address);
  }

  /** Reads a text in UTF-16 from an address that the library has returned. */
  textAt(address: number): string {
    return this.koffi.decode.string16(BigInt(address));
  }

  #run(call: NativeCall, values: readonly NativeValue[]): Promise<number> {
    return new Promise((resolve, reject) => {
      this.#findFunction(call).async(...values, (error: unknown, result: unknown) =>
        error ? reject(error) : resolve(Number(result)),
      );
    });
  }

  #findFunction({ name, result, types }: NativeCall): NativeFunction {
    const existing = this.#functions.get(name);
    if (existing) return existing;
    try {
      const nativeFunction = this.handle.func(this.convention, name, result ?? 'int32', [...types]);
      this.#functions.set(name, nativeFunction);
      return nativeFunction;
    } catch (cause) {
      throw new Error(`${this.file} has no ${name}`, { cause });
    }
  }
}
