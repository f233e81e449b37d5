import type { Device } from 'node-hid';
import { modelTable } from '#main/devices/catalogue/model-table.ts';
import { ControlError } from '../control/route.ts';
import type { Firmware } from './controller.ts';
import { models } from './models.ts';

type Row = (typeof modelTable)[number];
type Mode = NonNullable<Row['Modes']>[number];

/** A way to connect a model, as the catalogue knows it. */
export interface Connectable {
  row: Row;
  mode: Mode;
}

/** Which controller is to be plugged in, and how. */
export interface Wish {
  model: string;
  /** "Wired" or "Wireless". */
  mode?: string;
  assetsFolder?: string;
  /** Tells apart what has the same mode and folder. */
  productId?: number;
}

export interface UsbDescription {
  vendorId: number;
  productId: number;
  address: number;
  productName: string;
}

const GAMEPAD = { usagePage: 1, usage: 5 };

/** What is not asked for can be anything; the model's first one fits then. */
export function findConnectable({ model, mode, assetsFolder, productId }: Wish): Connectable {
  const row = models[model] && modelTable.find(({ Model }) => Model === model);
  if (!row?.Modes)
    throw new ControlError(400, `No model "${model}"; there are ${Object.keys(models).join(', ')}`);
  const found = row.Modes.find(
    ({ Mode, AssetsFolder, ConfigModePid }) =>
      Mode === (mode ?? Mode) &&
      AssetsFolder === (assetsFolder ?? AssetsFolder) &&
      ConfigModePid === (productId ?? ConfigModePid),
  );
  if (found) return { row, mode: found };
  const known = row.Modes.map(
    ({ Mode, AssetsFolder, ConfigModePid }) => `${Mode} ${AssetsFolder} (${ConfigModePid})`,
  );
  throw new ControlError(400, `${model} has only ${known.join(', ')}`);
}

const versionOf = ({ PackedFirmware }: Row | Mode): string | undefined => [PackedFirmware].flat()[0]?.Version;

/** The newest that the program knows. A wireless mode's own firmware is the dongle's. */
export function firmwareOf({ row, mode }: Connectable): Firmware {
  const [own, common = ''] = [versionOf(mode), versionOf(row)];
  return mode.Mode === 'Wireless' ? { controller: common, dongle: own } : { controller: own ?? common };
}

export const usbDescription = ({ row, mode }: Connectable, port: number): UsbDescription => ({
  vendorId: mode.ConfigModeVid,
  productId: mode.ConfigModePid,
  address: port,
  productName: row.ProductName,
});

/** The system makes this of the port, as the controllers have no serial number. */
const instanceAt = (port: number): string => ((port * 0x9e3779b1) >>> 0).toString(16).padStart(8, '0');

function pathOf({ mode }: Connectable, port: number, part: string): string {
  const [vid, pid] = [mode.ConfigModeVid, mode.ConfigModePid].map((id) => id.toString(16).padStart(4, '0'));
  const instance = instanceAt(port);
  return `\\\\?\\hid#vid_${vid}&pid_${pid}&${part}#8&${instance}&0&0000#{4d1e55b2-f16f-11cf-88cb-001111000030}`;
}

/** The interface for settings, or what is beside the native library. */
const vendorInterface = ({ row, mode }: Connectable): { usagePage: number; interface: number } =>
  models[row.Model]?.native ?? { usagePage: mode.UsagePage, interface: 1 };

export const configurationPath = (connectable: Connectable, port: number): string =>
  pathOf(connectable, port, `mi_0${vendorInterface(connectable).interface}&col01`);

/** The interface for games, which the program leaves alone, and the one for settings. */
export function hidInterfaces(connectable: Connectable, port: number, firmware: Firmware): Device[] {
  const { row, mode } = connectable;
  const common = {
    vendorId: mode.ConfigModeVid,
    productId: mode.ConfigModePid,
    serialNumber: '',
    manufacturer: 'Velkora',
    product: row.ProductName,
    release: parseInt(firmware.controller.replaceAll('.', ''), 16),
  };
  const { usagePage, interface: number } = vendorInterface(connectable);
  const path = configurationPath(connectable, port);
  const settings = { ...common, path, usagePage, interface: number, usage: 1 };
  // Beside the native library, the interface has a part that nobody uses.
  const unused = { ...settings, path: path.replace('col01', 'col02'), usage: 2 };
  return [
    { ...common, ...GAMEPAD, path: pathOf(connectable, port, 'ig_00'), interface: 0 },
    ...(models[row.Model]?.native ? [unused] : []),
    settings,
  ];
}
