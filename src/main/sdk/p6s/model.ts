import { createProfileClipboardService } from '../../drivers/clipboard/profile-clipboard-service.ts';
import { calibration } from '../build2/calibration.ts';
import { firmwareFile } from '../build2/firmware-file.ts';
import type { Library } from '../build2/places.ts';
import { recording } from '../build2/recording.ts';
import { firmwareIn, inputV2 } from '../build2/reports.ts';
import { becomeDrive } from '../build2/updates.ts';
import { hex } from '../device-info.ts';
import type { NativeModel, Served } from '../native-model.ts';
import { heartbeat, stickCentre } from './abilities.ts';
import { reportsP6S } from './reports.ts';
import { sectionsP6S, slotNameP6S, slotSectionsP6S } from './sections.ts';
import { commonResets, getDefaultProfile, resets } from './settings.ts';
import { findOpenSlot, reach, slotsP6S, slotSwitching } from './slots.ts';
import { lastWallpaper, wallpaper } from './wallpaper.ts';

const clipboard = ({ deviceId, editor }: Served<Library>) => ({
  requests: createProfileClipboardService(deviceId, editor, { productType: 'P6S', getDefaultProfile }),
});

const sectionsOf = (index: number) => ({ ...slotSectionsP6S, ProfileName: slotNameP6S(index) });

/** By cable, and in the input, the low byte comes first. */
const reversedHex = (bytes: Iterable<number> = []): string => hex([...bytes].reverse());

export const p6s: NativeModel<Library> = {
  name: 'proxyP6S',
  input: inputV2,
  reports: reportsP6S((slot) => [
    [slotsP6S[slot - 1] ?? 1, Object.keys(sectionsOf(0))],
    [1, Object.keys(sectionsP6S)],
  ]),
  slots: {
    ...Object.fromEntries(slotsP6S.map((slot, index) => [slot, sectionsOf(index)])),
    1: { ...sectionsOf(0), ...sectionsP6S },
  },
  reach,
  findOpenSlot,
  resets,
  commonResets,
  hasRichCharging: true,
  isAddressedByModel: true,
  firmwareType: (_, { deviceTypeId }) => deviceTypeId,
  versions: async ({ info, isWireless, report }) =>
    isWireless
      ? { fwVersion: reversedHex(firmwareIn(report)), dongleVersion: hex(info.firmware) }
      : { fwVersion: reversedHex(info.firmware), dongleVersion: '' },
  complete(record, { info }) {
    record.wallpaper = lastWallpaper(info.mac);
  },
  startUpdate: becomeDrive,
  keepAwake: heartbeat,
  abilities: [slotSwitching, clipboard, recording, calibration, firmwareFile, stickCentre, wallpaper],
};
