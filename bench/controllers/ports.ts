import { EventEmitter } from 'node:events';
import { deserialize, serialize } from 'node:v8';
import type { Device } from 'node-hid';
import { Connection } from './connection.ts';
import { Controller, type ControllerState, type Firmware } from './controller.ts';
import type { Connectable } from './devices.ts';
import {
  configurationPath,
  findConnectable,
  firmwareOf,
  hidInterfaces,
  usbDescription,
  type UsbDescription,
  type Wish,
} from './identity.ts';
import { models } from './models.ts';

export interface PlugRequest extends Wish {
  /** Input reports a second, in place of what the profile says. */
  reportRate?: number;
  /** It obeys, but answers and tells no more than it must. Stays so until it is said otherwise. */
  isPlain?: boolean;
}

/** A controller that is plugged in, as the control port shows it. */
interface ControllerEntry {
  id: string;
  model: string;
  mode: string;
  assetsFolder: string;
  path: string;
}

export interface Port {
  entry: ControllerEntry;
  connection: Connection;
  usb: UsbDescription;
  /** Of the interface for settings. */
  hidPath: string;
  interfaces: Device[];
  connectable: Connectable;
}

/** The system tells of a new device so much earlier than of its HID interfaces. */
const INTERFACES_AFTER = 100;
/** So long a controller is gone when it restarts. */
const RESTART = 500;
const NATIVE_ID = 1000;

const ports = new Map<number, Port>();
/** What is plugged in and speaks no HID. */
const others = new Set<UsbDescription>();
/** All that were ever plugged in. */
const known: Controller[] = [];

/** Emits "connect" and "disconnect" with the device's description. */
export const usbEvents = new EventEmitter();

type Leaving = [port: Port, comeBack: () => void];

/** Controllers that left to take firmware, as a drive or as they are, and how each comes back with it. */
export const updateModes = new EventEmitter<{ drive: Leaving; loader: Leaving }>();

const occupied = (): Port[] => [...ports.values()];
export const controllers = (): ControllerEntry[] => occupied().map(({ entry }) => entry);
export const usbDevices = (): UsbDescription[] => [...occupied().map(({ usb }) => usb), ...others];
export const presentInterfaces = (): Device[] => occupied().flatMap(({ interfaces }) => interfaces);

/** What the native library finds. */
export const nativeControllers = (): readonly Port[] =>
  occupied().filter(({ connection, interfaces }) => connection.controller.native && interfaces.length);

/** Also one that was unplugged. */
export const controllerOf = (id: string): Controller | undefined =>
  known.find((controller) => controller.id === id);

const connectionOf = (id: string): Connection | undefined =>
  occupied().find(({ entry }) => entry.id === id)?.connection;

/** Of a controller that the program knows by this path. */
export const portOf = (path: string): Port | undefined => occupied().find(({ entry }) => entry.path === path);

/** Undefined for an interface that is not there, or that is not for settings. */
export const connectionAt = (path: string): Connection | undefined =>
  occupied().find(({ hidPath, interfaces }) => interfaces.length && hidPath === path)?.connection;

/** One that was unplugged before comes back, with its memory. */
function takeController(model: string, assetsFolder: string): Controller {
  const unplugged = known.find(({ id, edition }) => edition === assetsFolder && !connectionOf(id));
  if (unplugged) return unplugged;
  const alike = known.filter(({ id }) => id.startsWith(`${model}-`));
  const controller = new Controller(`${model}-${alike.length + 1}`, assetsFolder, models[model]!);
  known.push(controller);
  return controller;
}

function freePort(): number {
  let number = 1;
  while (ports.has(number)) number++;
  return number;
}

export function plugIn({ reportRate, isPlain, ...request }: PlugRequest): ControllerEntry {
  const { firmware } = request;
  const connectable = findConnectable(request);
  const controller = takeController(request.model, connectable.assetsFolder);
  if (firmware) controller.outdated[updatedPart(connectable)] = firmware;
  controller.isPlain = isPlain ?? controller.isPlain;
  return attach(controller, connectable, reportRate);
}

const updatedPart = ({ receiver }: Connectable): keyof Firmware => (receiver ? 'dongle' : 'controller');

/** By cable, a controller knows nothing of its receiver. */
function heldFirmware({ outdated }: Controller, connectable: Connectable): Firmware {
  const newest = firmwareOf(connectable);
  const controller = outdated.controller ?? newest.controller;
  return newest.dongle ? { controller, dongle: outdated.dongle ?? newest.dongle } : { controller };
}

function attach(controller: Controller, connectable: Connectable, reportRate?: number): ControllerEntry {
  const { model, mode, assetsFolder } = connectable;
  const { id } = controller;
  controller.connect(heldFirmware(controller, connectable));
  if (mode === 'Wired') controller.isAsleep = false;
  const number = freePort();
  const comeBack = (): void => {
    if (known.includes(controller) && !connectionOf(id)) attach(controller, connectable);
  };
  const restart = (): void => {
    if (connectionOf(id) !== port.connection) return;
    unplug(id);
    setTimeout(comeBack, RESTART);
  };
  const renew = (): void => void delete controller.outdated[updatedPart(connectable)];
  const takeFirmware = (mode: 'drive' | 'loader' = 'drive'): void => {
    unplug(id);
    updateModes.emit(mode, port, () => {
      renew();
      comeBack();
    });
  };
  const hidPath = configurationPath(connectable, number);
  const port: Port = {
    entry: {
      id,
      model,
      mode,
      assetsFolder,
      // The native library has numbers of its own for them.
      path: controller.native ? String(NATIVE_ID + number) : hidPath,
    },
    connection: new Connection(controller, reportRate, { restart, renew, takeFirmware }),
    usb: usbDescription(connectable, number),
    hidPath,
    connectable,
    interfaces: [],
  };
  ports.set(number, port);
  setImmediate(() => usbEvents.emit('connect', port.usb));
  setTimeout(
    () => (port.interfaces = hidInterfaces(connectable, number, controller.firmware)),
    INTERFACES_AFTER,
  );
  return port.entry;
}

/** Pulls the cable, whatever is under way. */
export function unplug(id: string): void {
  const [number, port] = [...ports].find(([, { entry }]) => entry.id === id) ?? [];
  if (!number || !port) return;
  ports.delete(number);
  port.connection.lose();
  setImmediate(() => usbEvents.emit('disconnect', port.usb));
}

/** The computer has slept: all were gone, and are back at the same ports before anybody can look. */
export function sleepAndWake(): void {
  for (const port of occupied()) {
    port.connection = port.connection.renewed();
    setImmediate(() => {
      usbEvents.emit('disconnect', port.usb);
      usbEvents.emit('connect', port.usb);
    });
  }
}

/** All that is plugged in, for the next process. */
export const packUp = (): Buffer =>
  serialize(
    occupied().map(({ connectable: { model, mode, assetsFolder, productId }, connection }) => ({
      request: { model, mode, assetsFolder, productId },
      state: connection.controller.state,
    })),
  );

export function unpack(bytes: Buffer): void {
  const all = deserialize(bytes) as { request: PlugRequest; state: ControllerState }[];
  for (const { request, state } of all) controllerOf(plugIn(request).id)!.state = state;
}

export function attachUsb(usb: UsbDescription): void {
  others.add(usb);
  setImmediate(() => usbEvents.emit('connect', usb));
}

export function detachUsb(usb: UsbDescription): void {
  others.delete(usb);
  setImmediate(() => usbEvents.emit('disconnect', usb));
}

/** Unplugs all and forgets them, so that the next ones are new. */
export function forgetControllers(): void {
  for (const { id } of controllers()) unplug(id);
  known.length = 0;
}
