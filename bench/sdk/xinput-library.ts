import { controllers, portOf, type Port } from '../controllers/ports.ts';
import { status, type Library, type Value } from './exported.ts';

const NOT_CONNECTED = 1167;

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

/** Simulates the library that finds controllers as the system's gamepads. */
export const xinputLibrary: Library = {
  names: Object.keys(functions),
  typesOf: (name) => functions[name]?.[0],
  async call(name, [index, ...values]: readonly Value[]) {
    const port = portOf(controllers()[Number(index)]?.path ?? '');
    return port ? functions[name]![1](port, ...(values as number[])) : NOT_CONNECTED;
  },
};
