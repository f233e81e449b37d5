import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import type { NativeResult, NativeCall, NativeType, NativeValue } from '../support/native-library.ts';
import type { Sdk } from './library/sdk.ts';
import { getStateName, INVALID_DEVICE, SUCCESS } from './library/status.ts';

/** Declares a function of the native library. In tables of such functions, the key is the function's name. */
export interface LibraryFunction {
  /** The types of all parameters except for the device's handle. */
  parameters?: readonly NativeType[];
  /** In bytes: the size of the record that the function returns besides its status, or the sizes of several numbers. */
  output?: number | Readonly<Record<string, 1 | 2 | 4>>;
  /** Logged before the status of a failed call. */
  failureText?: string;
  /** Logged before the status of a successful call. Without this text, successful calls aren't logged. */
  successText?: string;
}

type ValueOf<Type> = Type extends 'str' ? string | null : Type extends 'void *' ? Uint8Array | null : number;
type Arguments<Types> = Types extends readonly NativeType[]
  ? { -readonly [Index in keyof Types]: ValueOf<Types[Index]> }
  : [];
type ResultOf<Output> = Output extends number
  ? Uint8Array | null
  : Output extends object
    ? { -readonly [Name in keyof Output]: number } | null
    : number;

/**
 * Calls a function of the library. Resolves to its output, or to null if the call fails. A function that is declared
 * without output resolves to its status.
 */
type Method<Declaration extends LibraryFunction> = (
  handle: number,
  ...values: Arguments<Declaration['parameters']>
) => Promise<ResultOf<Declaration['output']>>;

export interface LibraryAccess {
  sdk: Sdk;
  /** The text at the beginning of log lines, such as `[Z8M2]`. */
  tag: string;
}

/** The failures of each connected controller, which has an `Sdk` object of its own. */
const failureLogs = new WeakMap<Sdk, FailureLog>();

function failureLogOf({ sdk }: LibraryAccess): FailureLog {
  const failures = failureLogs.get(sdk) ?? new FailureLog();
  failureLogs.set(sdk, failures);
  return failures;
}

type LogTexts = Pick<LibraryFunction, 'failureText' | 'successText'>;

/** Calls the library, and logs the result. A failure that repeats itself is logged only once. */
async function callAndLog(
  access: LibraryAccess,
  call: NativeCall,
  { failureText = `${call.name} failed. Status: `, successText }: LogTexts = {},
): Promise<NativeResult> {
  const answer = await access.sdk.call(call);
  const { result: status } = answer;
  const failures = failureLogOf(access);
  const numbers = call.values.filter((value) => typeof value === 'number');
  if (status === INVALID_DEVICE) {
    // This status isn't logged as a failure: a driver can still make calls just after its controller was disconnected.
    log.debug(call.name, getStateName(status));
  } else if (status < SUCCESS) {
    failures.logOnce(call.name, access.tag + failureText + getStateName(status), ...numbers);
  } else {
    failures.noteSuccess(call.name);
    if (successText) log.debug(access.tag + successText + status, ...numbers);
  }
  return answer;
}

/**
 * Calls the library, and resolves to the last byte array in `call.values`, which the library fills. Resolves to null if
 * the call fails.
 */
export async function readOutput(access: LibraryAccess, call: NativeCall): Promise<Uint8Array | null> {
  const { result, blocks } = await callAndLog(access, call);
  return result === SUCCESS ? blocks.at(-1)! : null;
}

function numberIn(block: Uint8Array): number {
  return Buffer.from(block).readUIntLE(0, block.length);
}

type OutputFormat = LibraryFunction['output'];

/** Returns the sizes of the byte arrays that the library fills: one for a record, or one for each number. */
function outputSizesOf(format: OutputFormat): number[] {
  if (!format) return [];
  return typeof format === 'number' ? [format] : Object.values(format);
}

/** Converts the byte arrays that the library has filled. A record is returned as it is, and numbers as an object. */
function parseOutput(
  blocks: readonly Uint8Array[],
  format: NonNullable<OutputFormat>,
): ResultOf<OutputFormat> {
  if (typeof format === 'number') return blocks[0]!;
  const numbers = Object.keys(format).map((name, index) => [name, numberIn(blocks[index]!)]);
  return Object.fromEntries(numbers);
}

/**
 * Returns a function that calls one of the library's. It resolves to the output, or to null if the call fails. Without
 * declared output, it resolves to the status. Its first argument is always a handle, even if the library takes none.
 */
function bindFunction(
  access: LibraryAccess,
  name: string,
  { parameters = [], output: outputFormat, failureText, successText }: LibraryFunction,
  takesHandle: boolean,
) {
  const outputSizes = outputSizesOf(outputFormat);
  const handleTypes: NativeType[] = takesHandle ? ['void *'] : [];
  const outputTypes = outputSizes.map((): NativeType => 'void *');
  const types = [...handleTypes, ...parameters, ...outputTypes];
  return async (handle: number, ...values: NativeValue[]): Promise<ResultOf<OutputFormat>> => {
    const handleValues = takesHandle ? [handle] : [];
    const arraysToFill = outputSizes.map((size) => new Uint8Array(size));
    const call = { name, types, values: [...handleValues, ...values, ...arraysToFill] };
    const { result: status, blocks } = await callAndLog(access, call, { failureText, successText });
    if (!outputFormat) return status;
    // A lower status is an error. A higher one means that something has started, but has no output yet.
    if (status !== SUCCESS) return null;
    // `blocks` has all byte arrays of the call. Those that the library has filled are the last ones.
    const filledArrays = blocks.slice(-outputSizes.length);
    return parseOutput(filledArrays, outputFormat);
  };
}

type Declarations = Record<string, LibraryFunction>;
export type Bound<Functions extends Declarations> = { [Name in keyof Functions]: Method<Functions[Name]> };

/** Makes all functions of a table callable. In the library, their names begin with `prefix`. */
function bindTable<Functions extends Declarations>(
  functions: Functions,
  access: LibraryAccess,
  { prefix, takesHandle }: { prefix: string; takesHandle: boolean },
): Bound<Functions> {
  const boundFunctions = Object.entries(functions).map(([name, declaration]) => [
    name,
    bindFunction(access, prefix + name, declaration, takesHandle),
  ]);
  return Object.fromEntries(boundFunctions);
}

export const bindWithHandle = <Functions extends Declarations>(
  functions: Functions,
  access: LibraryAccess,
): Bound<Functions> => bindTable(functions, access, { prefix: 'TovaniUniDevice_', takesHandle: true });

/** Makes functions callable that take no handle in the library. Callers still pass one, which is ignored. */
export const bindWithoutHandle = <Functions extends Declarations>(
  functions: Functions,
  access: LibraryAccess,
): Bound<Functions> => bindTable(functions, access, { prefix: '', takesHandle: false });
