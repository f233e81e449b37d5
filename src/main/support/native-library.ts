import type { LibraryHandle } from 'koffi';
import { noteAnswer, noteInLibrary } from './before-quit.ts';
import { getDfuPath } from './dfu-path.ts';
import { log } from './log.ts';
import { Turns } from './turns.ts';

type Koffi = typeof import('koffi');
type NativeFunction = ReturnType<LibraryHandle['func']>;

/** Types of C. A pointer is an address, or the bytes that the function reads or fills. */
export type NativeType = 'uint8' | 'uint16' | 'int32' | 'uint32' | 'str' | 'str16' | 'void *';
export type NativeValue = number | string | Uint8Array | null;

/** A number for each of the types. */
export type Numbers<Types extends readonly unknown[]> = { -readonly [Place in keyof Types]: number };

export interface NativeCall {
  name: string;
  /** A status unless it is said to be a flag, which comes as 0 or 1. */
  result?: 'bool';
  types: readonly NativeType[];
  values: readonly NativeValue[];
}

/** Who clears up after a call of a 32-bit program: the caller, or the function, as in the system's own libraries. */
export type Convention = '__cdecl' | '__stdcall';

export interface NativeAnswer {
  result: number;
  /** All bytes that were passed, as the function left them. */
  blocks: Uint8Array[];
}

/** As much as every thread of Windows has. */
const STACK = 1024 * 1024;

async function prepare(): Promise<Koffi> {
  const koffi = await import('koffi');
  koffi.config({ async_stack_size: STACK });
  // So that libraries find each other. In the system's old encoding, the path could not hold every user's name.
  if (koffi.extension === '.dll')
    koffi.load('kernel32.dll').func('int __stdcall SetDllDirectoryW(str16 folder)')(getDfuPath(''));
  return koffi;
}

let prepared: Promise<Koffi> | undefined;

/** Also for threads of their own that call libraries: these need it to be loaded here first. */
export const prepareNativeCalls = (): Promise<Koffi> => (prepared ??= prepare());

const isBlock = (value: unknown): value is Uint8Array => value instanceof Uint8Array;

/** A library written in C. Its functions are looked up when they are first called. */
export class NativeLibrary {
  readonly #functions = new Map<string, NativeFunction>();
  readonly #turns = new Turns();
  /** What each function was last given: some go on reading it after the call. */
  readonly #given = new Map<string, readonly NativeValue[]>();

  private constructor(
    private readonly koffi: Koffi,
    private readonly file: string,
    private readonly handle: LibraryHandle,
    private readonly convention: Convention,
  ) {}

  /** The path comes without the system's extension. */
  static async open(path: string, convention: Convention = '__cdecl'): Promise<NativeLibrary> {
    const koffi = await prepareNativeCalls();
    const file = path + koffi.extension;
    try {
      return new NativeLibrary(koffi, file, koffi.load(file), convention);
    } catch (cause) {
      throw new Error(`${file} can't be loaded: ${(cause as Error).message}`, { cause });
    }
  }

  /** Calls run beside the main loop, one after the other: the libraries are not made for more. */
  call(call: NativeCall): Promise<NativeAnswer> {
    const values: NativeValue[] = call.values.map((value) =>
      isBlock(value) ? Uint8Array.from(value) : value,
    );
    return this.#turns.take(async () => {
      this.#given.set(call.name, values);
      const result = await noteInLibrary(this.#run(call, values));
      if (result >= 0) noteAnswer();
      return { result, blocks: values.filter(isBlock) };
    });
  }

  /**
   * Gives the status, and keeps the main loop waiting for it. For what takes no time, or needs the thread that serves
   * the system's messages.
   */
  callHere(call: NativeCall): number {
    this.#given.set(call.name, call.values);
    return Number(this.#find(call)(...call.values));
  }

  /** The address of a function that the library may call at any time, from any thread, until the program ends. */
  callback<const Types extends readonly NativeType[]>(
    types: Types,
    listener: (...values: Numbers<Types>) => void,
  ): number {
    // The system's own libraries ask whether all went well. All others don't look.
    const prototype = this.koffi.proto(this.convention, 'int32', [...types]);
    const call = (...values: unknown[]): number => {
      try {
        listener(...(values.map(Number) as Numbers<Types>));
      } catch (error) {
        // It would come up in whatever is called next.
        log.error('callback of', this.file, error);
      }
      return 0;
    };
    return Number(this.koffi.register(call, this.koffi.pointer(prototype)));
  }

  /** The address of a UTF-16 text that stays there until the program ends. */
  keepText(text: string): number {
    const address = this.koffi.alloc('char16', text.length + 1);
    this.koffi.encode(address, 'char16', text, text.length + 1);
    return Number(address);
  }

  /** The UTF-16 text at an address that the library gave. */
  textAt(address: number): string {
    return this.koffi.decode.string16(BigInt(address));
  }

  #run(call: NativeCall, values: readonly NativeValue[]): Promise<number> {
    return new Promise((resolve, reject) => {
      this.#find(call).async(...values, (error: unknown, result: unknown) =>
        error ? reject(error) : resolve(Number(result)),
      );
    });
  }

  #find({ name, result, types }: NativeCall): NativeFunction {
    const known = this.#functions.get(name);
    if (known) return known;
    try {
      const found = this.handle.func(this.convention, name, result ?? 'int32', [...types]);
      this.#functions.set(name, found);
      return found;
    } catch (cause) {
      throw new Error(`${this.file} has no ${name}`, { cause });
    }
  }
}
