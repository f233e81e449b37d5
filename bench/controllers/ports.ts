import { EventEmitter } from 'node:events';
import { deserialize, serialize } from 'node:v8';
import type { Device } from 'node-hid';
import { Connection } from './connection.ts';
import { Controller, type ControllerState, type Firmware } from './controller.ts';
import type { DeviceVariant } from './devices.ts';
import {
  settingsPath,
  findVariant,
  newestFirmware,
  hidInterfaces,
  usbDescription,
  type UsbDescription,
  type VariantRequest,
} from './identity.ts';
import { models } from './models.ts';

export interface PlugRequest extends VariantRequest {
  /** Input reports a second. Overrides the profile's report rate. */
  reportRate?: number;
  /**
   * A plain controller only sends the replies and reports that the program may rely on. By default, the controller
   * keeps its previous setting.
   */
  isPlain?: boolean;
}

/** A connected controller, as the control port returns it. */
interface ControllerEntry {
  id: string;
  model: string;
  mode: string;
  assetsFolder: string;
  path: string;
}

/** A USB port with the controller that is connected to it. */
export interface Port {
  entry: ControllerEntry;
  connection: Connection;
  usb: UsbDescription;
  /** The path of the HID interface for settings. */
  hidPath: string;
  interfaces: Device[];
  variant: DeviceVariant;
}

/** How much later than a new USB device the system reports its HID interfaces, in ms. */
const INTERFACES_DELAY = 100;
/** How long a controller is disconnected when it restarts, in ms. */
const RESTART_TIME = 500;
const FIRST_NATIVE_ID = 1000;

const ports = new Map<number, Port>();
/** USB devices without HID interfaces, such as drives and headsets. */
const otherUsbDevices = new Set<UsbDescription>();
/** All controllers that were ever plugged in. An unplugged one keeps its memory. */
const knownControllers: Controller[] = [];

/** Emits "connect" and "disconnect" with the `UsbDescription` of the device. */
export const usbEvents = new EventEmitter();

type UpdateModeEvent = [port: Port, reconnect: () => void];

/**
 * Emits "drive" or "loader" when a controller has disconnected to take firmware: as a removable drive, or as a loader,
 * which is no drive. Call `reconnect` when the firmware has been installed.
 */
export const updateModeEvents = new EventEmitter<{ drive: UpdateModeEvent; loader: UpdateModeEvent }>();

const connectedPorts = (): Port[] => [...ports.values()];
export const controllers = (): ControllerEntry[] => connectedPorts().map(({ entry }) => entry);
export const usbDevices = (): UsbDescription[] => [
  ...connectedPorts().map(({ usb }) => usb),
  ...otherUsbDevices,
];
export const presentInterfaces = (): Device[] => connectedPorts().flatMap(({ interfaces }) => interfaces);

/** The controllers that the native library can find. */
export const nativeControllers = (): readonly Port[] =>
  connectedPorts().filter(({ connection, interfaces }) => connection.controller.native && interfaces.length);

/** Finds a controller by its id, also if it is unplugged. */
export const controllerOf = (id: string): Controller | undefined =>
  knownControllers.find((controller) => controller.id === id);

const connectionOf = (id: string): Connection | undefined =>
  connectedPorts().find(({ entry }) => entry.id === id)?.connection;

/** The port of the controller with this path, as the program knows it. */
export const portOf = (path: string): Port | undefined =>
  connectedPorts().find(({ entry }) => entry.path === path);

/**
 * The connection behind a HID path. Undefined if the controller is not connected, or if the path is not that of its
 * interface for settings.
 */
export const connectionAt = (path: string): Connection | undefined =>
  connectedPorts().find(({ hidPath, interfaces }) => interfaces.length && hidPath === path)?.connection;

/** Returns an unplugged controller of this edition, with its memory, or else creates a new one. */
function reuseOrCreate(model: string, assetsFolder: string): Controller {
  const unplugged = knownControllers.find(({ id, edition }) => edition === assetsFolder && !connectionOf(id));
  if (unplugged) return unplugged;
  const sameModel = knownControllers.filter(({ id }) => id.startsWith(`${model}-`));
  const controller = new Controller(`${model}-${sameModel.length + 1}`, assetsFolder, models[model]!);
  knownControllers.push(controller);
  return controller;
}

function freePort(): number {
  let number = 1;
  while (ports.has(number)) number++;
  return number;
}

/** Plugs in a controller of the requested model. An unplugged one of the same edition is used again. */
export function plugIn({ reportRate, isPlain, ...request }: PlugRequest): ControllerEntry {
  const { firmware } = request;
  const variant = findVariant(request);
  const controller = reuseOrCreate(request.model, variant.assetsFolder);
  if (firmware) controller.outdated[updatablePart(variant)] = firmware;
  controller.isPlain = isPlain ?? controller.isPlain;
  return connect(controller, variant, reportRate);
}

const updatablePart = ({ receiver }: DeviceVariant): keyof Firmware => (receiver ? 'dongle' : 'controller');

/** The firmware versions that the controller reports. On a cable, it doesn't know that of its receiver. */
function installedFirmware({ outdated }: Controller, variant: DeviceVariant): Firmware {
  const newest = newestFirmware(variant);
  const controller = outdated.controller ?? newest.controller;
  return newest.dongle ? { controller, dongle: outdated.dongle ?? newest.dongle } : { controller };
}

/** Connects a controller to the lowest free port. */
function connect(controller: Controller, variant: DeviceVariant, reportRate?: number): ControllerEntry {
  const { model, mode, assetsFolder } = variant;
  const { id } = controller;
  controller.connect(installedFirmware(controller, variant));
  if (mode === 'Wired') controller.isAsleep = false;
  const number = freePort();
  const reconnect = (): void => {
    if (knownControllers.includes(controller) && !connectionOf(id)) connect(controller, variant);
  };
  const restart = (): void => {
    if (connectionOf(id) !== port.connection) return;
    unplug(id);
    setTimeout(reconnect, RESTART_TIME);
  };
  const installNewestFirmware = (): void => void delete controller.outdated[updatablePart(variant)];
  const enterUpdateMode = (updateMode: 'drive' | 'loader' = 'drive'): void => {
    unplug(id);
    updateModeEvents.emit(updateMode, port, () => {
      installNewestFirmware();
      reconnect();
    });
  };
  const hidPath = settingsPath(variant, number);
  const port: Port = {
    entry: {
      id,
      model,
      mode,
      assetsFolder,
      // The native library knows its controllers by numbers.
      path: controller.native ? String(FIRST_NATIVE_ID + number) : hidPath,
    },
    connection: new Connection(controller, reportRate, { restart, installNewestFirmware, enterUpdateMode }),
    usb: usbDescription(variant, number),
    hidPath,
    variant,
    interfaces: [],
  };
  ports.set(number, port);
  setImmediate(() => usbEvents.emit('connect', port.usb));
  setTimeout(() => (port.interfaces = hidInterfaces(variant, number, controller.firmware)), INTERFACES_DELAY);
  return port.entry;
}

/** Disconnects a controller immediately, even during a transfer. */
export function unplug(id: string): void {
  const [number, port] = [...ports].find(([, { entry }]) => entry.id === id) ?? [];
  if (!number || !port) return;
  ports.delete(number);
  port.connection.disconnect();
  setImmediate(() => usbEvents.emit('disconnect', port.usb));
}

/**
 * Simulates that the computer has slept. All controllers have disconnected, and are back at the same ports before the
 * program can react.
 */
export function sleepAndWake(): void {
  for (const port of connectedPorts()) {
    port.connection = port.connection.replace();
    setImmediate(() => {
      usbEvents.emit('disconnect', port.usb);
      usbEvents.emit('connect', port.usb);
    });
  }
}

/** Returns all connected controllers with their state, for the next process. */
export const saveControllers = (): Buffer =>
  serialize(
    connectedPorts().map(({ variant: { model, mode, assetsFolder, productId }, connection }) => ({
      request: { model, mode, assetsFolder, productId },
      state: connection.controller.state,
    })),
  );

export function restoreControllers(bytes: Buffer): void {
  const saved = deserialize(bytes) as { request: PlugRequest; state: ControllerState }[];
  for (const { request, state } of saved) controllerOf(plugIn(request).id)!.state = state;
}

export function attachUsb(usb: UsbDescription): void {
  otherUsbDevices.add(usb);
  setImmediate(() => usbEvents.emit('connect', usb));
}

export function detachUsb(usb: UsbDescription): void {
  otherUsbDevices.delete(usb);
  setImmediate(() => usbEvents.emit('disconnect', usb));
}

/** Unplugs all controllers and deletes their memory. */
export function forgetControllers(): void {
  for (const { id } of controllers()) unplug(id);
  knownControllers.length = 0;
}
