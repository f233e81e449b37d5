import { controllers, portByEntryPath, type Port } from '../controllers/ports.ts';
import { status, type Library, type Value } from './exported.ts';

/** The status if there is no gamepad with the requested index. */
const NOT_CONNECTED = 1167;

/** All functions of the library. Their first argument is the index of a gamepad. `run` gets its port instead. */
const functions: Readonly<
  Record<string, readonly [types: string, run: (port: Port, ...values: number[]) => number]>
> = {
  XInputGetCaps: ['i', ({ usb }) => usb.productId],
  IsConnected: ['i', () => status.success],
  Rumble: [
    'iii',
    ({ connection }, left = 0, right = 0) => {
      connection.controller.vibrations.add({ left, right });
      return status.success;
    },
  ],
};

/** Simulates the library that reaches controllers as games do. The first gamepad is the first connected controller. */
export const xinputLibrary: Library = {
  names: Object.keys(functions),
  typesOf: (name) => functions[name]?.[0],
  callSync(name) {
    throw new Error(`${name} takes too long for the main thread`);
  },
  async call(name, [index, ...values]: readonly Value[]) {
    const controller = controllers()[Number(index)];
    const port = controller && portByEntryPath(controller.path);
    if (!port) return NOT_CONNECTED;
    const [, run] = functions[name]!;
    return run(port, ...(values as number[]));
  },
};
