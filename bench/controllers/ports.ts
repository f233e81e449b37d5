import { EventEmitter } from 'node:events';
import { deserialize, serialize } from 'node:v8';
import type { Device } from 'node-hid';
import { Connection, type PortActions } from './connection.ts';
import { Controller, type ControllerState, type Firmware } from './controller.ts';
import type { DeviceVariant } from './devices.ts';
import {
  programInterfacePath,
  findVariant,
  newestFirmware,
  hidInterfaces,
  usbDescription,
  type UsbDescription,
  type VariantRequest,
} from './identity.ts';
import { models } from './models.ts';

export interface PlugRequest extends VariantRequest {
  /** In input reports a second. Overrides the rate in the profile. */
  reportRate?: number;
  /** Whether the controller is plain. By default, it keeps its previous setting. */
  isPlain?: boolean;
}

/** A connected controller, as the control port returns it. */
interface ControllerEntry {
  /** The model and a number, such as V6-1. */
  id: string;
  model: string;
  /** "Wired" or "Wireless". */
  mode: string;
  assetsFolder: string;
  /** The HID path by which the program knows the controller, or a number if the native library configures it. */
  path: string;
}

export interface Port {
  /** The controller as the control port returns it. */
  entry: ControllerEntry;
  connection: Connection;
  usb: UsbDescription;
  /** The path of the HID interface that the program opens. */
  hidPath: string;
  /** The controller's HID interfaces. Empty until the system has found them, shortly after plugging in. */
  interfaces: Device[];
  variant: DeviceVariant;
}

/** How long the system takes to find the HID interfaces of a new controller, and how long a restart takes, in ms. */
const INTERFACES_DELAY = 100;
const RESTART_TIME = 500;
/** The native library's number for a controller is this plus the number of the port. */
const FIRST_NATIVE_ID = 1000;

const ports = new Map<number, Port>();
/** The connected USB devices that are no controllers, such as drives and headsets. */
const otherUsbDevices = new Set<UsbDescription>();
/** All controllers that were ever plugged in. They keep their memory. */
const knownControllers: Controller[] = [];

/** Emits "connect" and "disconnect" with a `UsbDescription`, as the system notices the device. */
export const usbEvents = new EventEmitter();

type UpdateModeEvent = [port: Port, restartWithFirmware: () => void];

/** Emitted when a controller waits for firmware. The listener flashes it, and then calls `restartWithFirmware`. */
export const updateModeEvents = new EventEmitter<{ drive: UpdateModeEvent; loader: UpdateModeEvent }>();

const connectedPorts = (): Port[] => [...ports.values()];
export const controllers = (): ControllerEntry[] => connectedPorts().map(({ entry }) => entry);
export const usbDevices = (): UsbDescription[] => [
  ...connectedPorts().map(({ usb }) => usb),
  ...otherUsbDevices,
];
export const presentInterfaces = (): Device[] => connectedPorts().flatMap(({ interfaces }) => interfaces);

/** Whether the system has already found the controller's HID interfaces. */
const hasInterfaces = ({ interfaces }: Port): boolean => interfaces.length > 0;

export const nativeLibraryPorts = (): readonly Port[] =>
  connectedPorts().filter((port) => port.connection.controller.nativeMemory && hasInterfaces(port));

/** Finds a controller by its id, even if it's unplugged. */
export const controllerById = (id: string): Controller | undefined =>
  knownControllers.find((controller) => controller.id === id);

/** Finds the connection of a controller by the controller's id. Undefined if the controller is unplugged. */
const connectionById = (id: string): Connection | undefined =>
  connectedPorts().find(({ entry }) => entry.id === id)?.connection;

/** Finds the port of a controller that the program knows by this path: the `path` in its entry. */
export const portByEntryPath = (path: string): Port | undefined =>
  connectedPorts().find(({ entry }) => entry.path === path);

/** Finds a connection by the path of its HID interface. Undefined until the system has found the interface. */
export const connectionByHidPath = (hidPath: string): Connection | undefined =>
  connectedPorts().find((port) => port.hidPath === hidPath && hasInterfaces(port))?.connection;

/** Returns the unplugged controller of this edition, which still has its settings, or else a new one. */
function findOrCreateController(model: string, edition: string): Controller {
  const isUnplugged = ({ id }: Controller): boolean => !connectionById(id);
  const unpluggedController = knownControllers.find(
    (controller) => controller.edition === edition && isUnplugged(controller),
  );
  if (unpluggedController) return unpluggedController;
  const countOfModel = knownControllers.filter(({ id }) => id.startsWith(`${model}-`)).length;
  const newId = `${model}-${countOfModel + 1}`;
  const controller = new Controller(newId, edition, models[model]!);
  knownControllers.push(controller);
  return controller;
}

function freePort(): number {
  let number = 1;
  while (ports.has(number)) number++;
  return number;
}

/**
 * Plugs in a controller. If there is an unplugged one of the same edition, it's used again. `firmware` in the request is
 * an outdated version for the controller or its receiver.
 */
export function plugIn({ reportRate, isPlain, ...request }: PlugRequest): ControllerEntry {
  const { model, firmware } = request;
  const variant = findVariant(request);
  const controller = findOrCreateController(model, variant.assetsFolder);
  if (firmware) controller.outdatedFirmware[deviceToUpdate(variant)] = firmware;
  controller.isPlain = isPlain ?? controller.isPlain;
  return connect(controller, variant, reportRate);
}

/** Returns which device takes new firmware: the receiver if that can be updated, and otherwise the controller. */
const deviceToUpdate = ({ receiver }: DeviceVariant): keyof Firmware =>
  receiver ? 'receiver' : 'controller';

/** Returns the versions that the controller reports: the newest ones, except for devices with outdated firmware. */
function installedFirmware({ outdatedFirmware }: Controller, variant: DeviceVariant): Firmware {
  const newest = newestFirmware(variant);
  const controller = outdatedFirmware.controller ?? newest.controller;
  // The receiver's version is missing on a cable, or if its firmware can't be updated.
  if (!newest.receiver) return { controller };
  return { controller, receiver: outdatedFirmware.receiver ?? newest.receiver };
}

/** Connects a controller to the first free port. `reportRate` overrides the rate in its profile. */
function connect(controller: Controller, variant: DeviceVariant, reportRate?: number): ControllerEntry {
  const { model, mode, assetsFolder } = variant;
  const { id } = controller;
  controller.prepareConnection(installedFirmware(controller, variant));
  // Plugging in the cable wakes a controller.
  if (mode === 'Wired') controller.isAsleep = false;
  const number = freePort();
  const hidPath = programInterfacePath(variant, number);
  const port: Port = {
    entry: {
      id,
      model,
      mode,
      assetsFolder,
      path: controller.nativeMemory ? String(FIRST_NATIVE_ID + number) : hidPath,
    },
    connection: new Connection(
      controller,
      reportRate,
      actionsAt(() => port),
    ),
    usb: usbDescription(variant, number),
    hidPath,
    variant,
    interfaces: [],
  };
  ports.set(number, port);
  setImmediate(() => usbEvents.emit('connect', port.usb));
  setTimeout(() => {
    port.interfaces = hidInterfaces(variant, number, controller.firmware);
  }, INTERFACES_DELAY);
  return port.entry;
}

/** Returns what can be done at a port. `getPort` is only called later, as the port is still being created. */
function actionsAt(getPort: () => Port): PortActions {
  const installNewestFirmware = (): void => {
    const { variant, connection } = getPort();
    // Firmware that isn't listed as outdated has the newest version.
    delete connection.controller.outdatedFirmware[deviceToUpdate(variant)];
  };
  /** Connects the controller again, unless the tester has meanwhile done that, or deleted all controllers. */
  const reconnect = (): void => {
    const { variant, connection } = getPort();
    const { controller } = connection;
    const isUnplugged = knownControllers.includes(controller) && !connectionById(controller.id);
    if (isUnplugged) connect(controller, variant, connection.fixedRate);
  };
  return {
    installNewestFirmware,
    restartController() {
      const { entry, connection } = getPort();
      const wasUnplugged = connectionById(entry.id) !== connection;
      if (wasUnplugged) return;
      unplug(entry.id);
      setTimeout(reconnect, RESTART_TIME);
    },
    enterUpdateMode(mode = 'drive') {
      const port = getPort();
      unplug(port.entry.id);
      const restartWithFirmware = (): void => {
        installNewestFirmware();
        reconnect();
      };
      updateModeEvents.emit(mode, port, restartWithFirmware);
    },
  };
}

export function unplug(id: string): void {
  const [number, port] = [...ports].find(([, { entry }]) => entry.id === id) ?? [];
  if (!number || !port) return;
  ports.delete(number);
  port.connection.disconnect();
  setImmediate(() => usbEvents.emit('disconnect', port.usb));
}

/** Simulates that the computer sleeps and wakes up: all controllers disconnect, and connect again to the same ports. */
export function sleepAndWake(): void {
  const wakingPorts = connectedPorts();
  for (const port of wakingPorts) port.connection = port.connection.reconnect();
  // The program only learns of it now that all controllers are back.
  for (const { usb } of wakingPorts) {
    setImmediate(() => {
      usbEvents.emit('disconnect', usb);
      usbEvents.emit('connect', usb);
    });
  }
}

interface SavedController {
  request: PlugRequest;
  state: ControllerState;
}

/** Saves all connected controllers as bytes, from which `restoreControllers` creates them again in the same state. */
export function serializeControllers(): Buffer {
  const savedControllers = connectedPorts().map(({ variant, connection }): SavedController => {
    const { model, mode, assetsFolder, productId } = variant;
    return { request: { model, mode, assetsFolder, productId }, state: connection.controller.state };
  });
  return serialize(savedControllers);
}

/** Plugs in the controllers from `serializeControllers` of another process. */
export function restoreControllers(bytes: Buffer): void {
  const savedControllers = deserialize(bytes) as SavedController[];
  for (const { request, state } of savedControllers) {
    const { id } = plugIn(request);
    controllerById(id)!.state = state;
  }
}

/** Connects a USB device that is no controller. */
export function attachUsb(usb: UsbDescription): void {
  otherUsbDevices.add(usb);
  setImmediate(() => usbEvents.emit('connect', usb));
}

export function detachUsb(usb: UsbDescription): void {
  otherUsbDevices.delete(usb);
  setImmediate(() => usbEvents.emit('disconnect', usb));
}

export function forgetControllers(): void {
  for (const { id } of controllers()) unplug(id);
  knownControllers.length = 0;
}
