import { controllers, portOf, type Port } from '../controllers/ports.ts';
import { checkTypes, status, type Value } from './exported.ts';

const NOT_CONNECTED = 1167;

const functions: Readonly<
  Record<string, readonly [letters: string, run: (port: Port, ...values: number[]) => number]>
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

/** Stands in for the library that knows controllers as the system's gamepads. */
export const xinputLibrary = {
  check: (name: string, given: readonly string[]): void => checkTypes(name, functions[name]?.[0], given),
  async call(name: string, [index, ...values]: readonly Value[]): Promise<number> {
    const port = portOf(controllers()[Number(index)]?.path ?? '');
    return port ? functions[name]![1](port, ...(values as number[])) : NOT_CONNECTED;
  },
};
