import { FailureLog } from '../support/failure-log.ts';
import { log } from '../support/log.ts';
import type { NativeAnswer, NativeCall, NativeType, NativeValue } from '../support/native-library.ts';
import type { Sdk } from './library/sdk.ts';
import { getStateName, INVALID_DEVICE, SUCCESS } from './library/status.ts';

/** A function of the library. A table has it under the library's name. */
export interface Row {
  /** What it takes after the device's handle. */
  takes?: readonly NativeType[];
  /** How many bytes the record has that it fills, or each number. Without any, it only gives a status. */
  gives?: number | Readonly<Record<string, 1 | 2 | 4>>;
  /** What the log says before the status. Few functions tell of a success. */
  failure?: string;
  success?: string;
}

type ValueOf<Type> = Type extends 'str' ? string | null : Type extends 'void *' ? Uint8Array | null : number;
type Taken<Types> = Types extends readonly NativeType[]
  ? { -readonly [Place in keyof Types]: ValueOf<Types[Place]> }
  : [];
type Given<Gives> = Gives extends number
  ? Uint8Array | null
  : Gives extends object
    ? { -readonly [Name in keyof Gives]: number } | null
    : number;

/** Gives null, or a status below 0, when the library refuses. */
type Method<Of extends Row> = (handle: number, ...values: Taken<Of['takes']>) => Promise<Given<Of['gives']>>;

export interface Access {
  sdk: Sdk;
  /** Begins the lines in the log. */
  tag: string;
}

/** By controller, as each has its own way to the library. */
const failures = new WeakMap<Sdk, FailureLog>();

function failuresOf({ sdk }: Access): FailureLog {
  const known = failures.get(sdk) ?? new FailureLog();
  failures.set(sdk, known);
  return known;
}

/** Calls a function and logs what becomes of it. */
async function callLogged(
  access: Access,
  call: NativeCall,
  { failure = `${call.name} failed. Status: `, success }: Pick<Row, 'failure' | 'success'> = {},
): Promise<NativeAnswer> {
  const answer = await access.sdk.call(call);
  const selectors = call.values.filter((value) => typeof value === 'number');
  // That a controller has left is no fault.
  if (answer.result === INVALID_DEVICE) log.debug(call.name, getStateName(answer.result));
  else if (answer.result < SUCCESS)
    failuresOf(access).tell(call.name, access.tag + failure + getStateName(answer.result), ...selectors);
  else {
    failuresOf(access).end(call.name);
    if (success) log.debug(access.tag + success + answer.result, ...selectors);
  }
  return answer;
}

/** Gives the last block that was passed, as the function has filled it. */
export async function readBlock(access: Access, call: NativeCall): Promise<Uint8Array | null> {
  const { result, blocks } = await callLogged(access, call);
  return result === SUCCESS ? blocks.at(-1)! : null;
}

/** The library has the low byte first. */
const numberIn = (block: Uint8Array): number => Buffer.from(block).readUIntLE(0, block.length);

function method(access: Access, name: string, { takes = [], gives, ...texts }: Row, isOfDevice: boolean) {
  const sizes = typeof gives === 'object' ? Object.values(gives) : gives ? [gives] : [];
  const device = isOfDevice ? (['void *'] as const) : [];
  const types: NativeType[] = [...device, ...takes, ...sizes.map(() => 'void *' as const)];
  return async (handle: number, ...taken: NativeValue[]): Promise<Given<Row['gives']>> => {
    const blocks = sizes.map((size) => new Uint8Array(size));
    const values = [...device.map(() => handle), ...taken, ...blocks];
    const answer = await callLogged(access, { name, types, values }, texts);
    if (!gives) return answer.result;
    if (answer.result !== SUCCESS) return null;
    const filled = answer.blocks.slice(-sizes.length);
    if (typeof gives === 'number') return filled[0]!;
    return Object.fromEntries(Object.keys(gives).map((key, index) => [key, numberIn(filled[index]!)]));
  };
}

export type Bound<Rows extends Record<string, Row>> = { [Name in keyof Rows]: Method<Rows[Name]> };

const bindTable = <Rows extends Record<string, Row>>(rows: Rows, access: Access, prefix: string) =>
  Object.fromEntries(
    Object.entries(rows).map(([name, row]) => [name, method(access, prefix + name, row, prefix !== '')]),
  ) as unknown as Bound<Rows>;

/** Makes the functions of a table callable. */
export const bindDevice = <Rows extends Record<string, Row>>(rows: Rows, access: Access): Bound<Rows> =>
  bindTable(rows, access, 'TovaniUniDevice_');

/** The same for functions that don't ask which device is meant. Here, too, the handle comes first. */
export const bindCommon = <Rows extends Record<string, Row>>(rows: Rows, access: Access): Bound<Rows> =>
  bindTable(rows, access, '');
