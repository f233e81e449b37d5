import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import type { NativeAnswer, NativeCall, NativeType, NativeValue } from '../support/native-library.ts';
import type { Sdk } from './library/sdk.ts';
import { getStateName, INVALID_DEVICE, SUCCESS } from './library/status.ts';

/** The declaration of a function of the native library. Tables have it under the function's name. */
export interface LibraryFunction {
  /** The types of its parameters, without the device's handle. */
  parameters?: readonly NativeType[];
  /**
   * What the function returns besides its status, in bytes: the size of a record, or the size of each of several
   * numbers by name.
   */
  output?: number | Readonly<Record<string, 1 | 2 | 4>>;
  /** Text in the log before the status of a failed call. */
  failure?: string;
  /** The same for a successful call. Without this text, success isn't logged. */
  success?: string;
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

/** Resolves to the function's output, or null if the call fails. A function without output resolves to its status. */
type Method<Declaration extends LibraryFunction> = (
  handle: number,
  ...values: Arguments<Declaration['parameters']>
) => Promise<ResultOf<Declaration['output']>>;

export interface LibraryAccess {
  sdk: Sdk;
  /** Begins the lines in the log. */
  tag: string;
}

/** By the `Sdk` object, of which each connected controller has its own. */
const failureLogs = new WeakMap<Sdk, FailureLog>();

function failureLogOf({ sdk }: LibraryAccess): FailureLog {
  const failures = failureLogs.get(sdk) ?? new FailureLog();
  failureLogs.set(sdk, failures);
  return failures;
}

async function callAndLog(
  access: LibraryAccess,
  call: NativeCall,
  { failure = `${call.name} failed. Status: `, success }: Pick<LibraryFunction, 'failure' | 'success'> = {},
): Promise<NativeAnswer> {
  const answer = await access.sdk.call(call);
  const numbers = call.values.filter((value) => typeof value === 'number');
  // This status means that the controller is disconnected, which is no error.
  if (answer.result === INVALID_DEVICE) log.debug(call.name, getStateName(answer.result));
  else if (answer.result < SUCCESS)
    failureLogOf(access).tell(call.name, access.tag + failure + getStateName(answer.result), ...numbers);
  else {
    failureLogOf(access).end(call.name);
    if (success) log.debug(access.tag + success + answer.result, ...numbers);
  }
  return answer;
}

/** Calls a function that fills its last block, and returns that block. Resolves to null if the call fails. */
export async function readOutput(access: LibraryAccess, call: NativeCall): Promise<Uint8Array | null> {
  const { result, blocks } = await callAndLog(access, call);
  return result === SUCCESS ? blocks.at(-1)! : null;
}

const littleEndianNumber = (block: Uint8Array): number => Buffer.from(block).readUIntLE(0, block.length);

function bindFunction(
  access: LibraryAccess,
  name: string,
  { parameters = [], output, ...texts }: LibraryFunction,
  takesHandle: boolean,
) {
  const outputSizes = typeof output === 'object' ? Object.values(output) : output ? [output] : [];
  const handleTypes = takesHandle ? (['void *'] as const) : [];
  const types: NativeType[] = [...handleTypes, ...parameters, ...outputSizes.map(() => 'void *' as const)];
  return async (handle: number, ...values: NativeValue[]): Promise<ResultOf<LibraryFunction['output']>> => {
    const blocks = outputSizes.map((size) => new Uint8Array(size));
    const allValues = [...handleTypes.map(() => handle), ...values, ...blocks];
    const answer = await callAndLog(access, { name, types, values: allValues }, texts);
    if (!output) return answer.result;
    if (answer.result !== SUCCESS) return null;
    const filled = answer.blocks.slice(-outputSizes.length);
    if (typeof output === 'number') return filled[0]!;
    const numbers = Object.keys(output).map((key, index) => [key, littleEndianNumber(filled[index]!)]);
    return Object.fromEntries(numbers);
  };
}

type Declarations = Record<string, LibraryFunction>;
export type Bound<Functions extends Declarations> = { [Name in keyof Functions]: Method<Functions[Name]> };

const bindTable = <Functions extends Declarations>(
  functions: Functions,
  access: LibraryAccess,
  prefix: string,
  takesHandle: boolean,
) =>
  Object.fromEntries(
    Object.entries(functions).map(([name, declaration]) => [
      name,
      bindFunction(access, prefix + name, declaration, takesHandle),
    ]),
  ) as unknown as Bound<Functions>;

/** Makes the functions of a table callable that take a device's handle. */
export const bindDevice = <Functions extends Declarations>(
  functions: Functions,
  access: LibraryAccess,
): Bound<Functions> => bindTable(functions, access, 'TovaniUniDevice_', true);

/** The same for functions that take no handle. The caller passes one all the same, so that all are called alike. */
export const bindCommon = <Functions extends Declarations>(
  functions: Functions,
  access: LibraryAccess,
): Bound<Functions> => bindTable(functions, access, '', false);
