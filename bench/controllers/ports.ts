import { EventEmitter } from 'node:events';
import type { Device } from 'node-hid';
import { Connection } from './connection.ts';
import { Controller } from './controller.ts';
import {
  configurationPath,
  findConnectable,
  firmwareOf,
  hidInterfaces,
  usbDescription,
  type Connectable,
  type UsbDescription,
  type Wish,
} from './identity.ts';
import { models } from './models.ts';

export interface PlugRequest extends Wish {
  /** Input reports a second, in place of what the profile says. */
  reportRate?: number;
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
/** All that were ever plugged in. */
const known: Controller[] = [];

/** Emits "connect" and "disconnect" with the device's description. */
export const usbEvents = new EventEmitter();

const occupied = (): Port[] => [...ports.values()];
export const controllers = (): ControllerEntry[] => occupied().map(({ entry }) => entry);
export const usbDevices = (): UsbDescription[] => occupied().map(({ usb }) => usb);
export const presentInterfaces = (): Device[] => occupied().flatMap(({ interfaces }) => interfaces);

/** What the native library finds. */
export const nativeControllers = (): readonly Port[] =>
  occupied().filter(({ connection, interfaces }) => connection.controller.native && interfaces.length);

/** Also one that was unplugged. */
export const controllerOf = (id: string): Controller | undefined =>
  known.find((controller) => controller.id === id);

const connectionOf = (id: string): Connection | undefined =>
  occupied().find(({ entry }) => entry.id === id)?.connection;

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

export function plugIn({ reportRate, ...request }: PlugRequest): ControllerEntry {
  const connectable = findConnectable(request);
  return attach(takeController(request.model, connectable.mode.AssetsFolder), connectable, reportRate);
}

function attach(controller: Controller, connectable: Connectable, reportRate?: number): ControllerEntry {
  const { Mode: mode, AssetsFolder: assetsFolder } = connectable.mode;
  const { id } = controller;
  controller.connect(firmwareOf(connectable));
  const number = freePort();
  const restart = (): void => {
    if (connectionOf(id) !== port.connection) return;
    unplug(id);
    setTimeout(() => {
      if (known.includes(controller) && !connectionOf(id)) attach(controller, connectable);
    }, RESTART);
  };
  const hidPath = configurationPath(connectable, number);
  const port: Port = {
    entry: {
      id,
      model: connectable.row.Model,
      mode,
      assetsFolder,
      // The native library has numbers of its own for them.
      path: controller.native ? String(NATIVE_ID + number) : hidPath,
    },
    connection: new Connection(controller, reportRate, { unplug: () => unplug(id), restart }),
    usb: usbDescription(connectable, number),
    ...{ hidPath, connectable },
    interfaces: [],
  };
  ports.set(number, port);
  setImmediate(() => usbEvents.emit('connect', port.usb));
  setTimeout(() => (port.interfaces = hidInterfaces(connectable, number)), INTERFACES_AFTER);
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

/** Unplugs all and forgets them, so that the next ones are new. */
export function forgetControllers(): void {
  for (const { id } of controllers()) unplug(id);
  known.length = 0;
}
