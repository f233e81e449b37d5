import { createProfileClipboardService } from '../../drivers/clipboard/profile-clipboard-service.ts';
import { calibration } from '../build2/calibration.ts';
import { firmwareFile } from '../build2/firmware-file.ts';
import { recording } from '../build2/recording.ts';
import { firmwareIn, inputBuild2 } from '../build2/reports.ts';
import type { Library } from '../build2/stored-records.ts';
import { updateAsDrive } from '../build2/updates.ts';
import { hex } from '../device-info.ts';
import type { AbilityContext, NativeModel } from '../native-model.ts';
import { startHeartbeat, stickCentring } from './abilities.ts';
import { reportsP6S } from './reports.ts';
import { sectionsP6S, slotNameP6S, slotSectionsP6S } from './sections.ts';
import { commonResets, getDefaultProfile, resets } from './settings.ts';
import { findOpenSlot, runInSlot, slotsP6S, slotSwitching } from './slots.ts';
import { lastWallpaper, wallpaper } from './wallpaper.ts';

const clipboard = ({ deviceId, editor }: AbilityContext<Library>) => ({
  requests: createProfileClipboardService(deviceId, editor, { productType: 'P6S', getDefaultProfile }),
});

/** The sections that each slot has, by the slot's number from 0 to 4. */
const sectionsOf = (index: number) => ({ ...slotSectionsP6S, ProfileName: slotNameP6S(index) });

/** For the controller's own version, whose low byte comes first. In the version of its receiver, the high byte does. */
const reversedHex = (bytes: Iterable<number> = []): string => hex([...bytes].reverse());

export const p6s: NativeModel<Library> = {
  name: 'proxyP6S',
  input: inputBuild2,
  reports: reportsP6S((slot) => [
    [slotsP6S[slot - 1] ?? 1, Object.keys(sectionsOf(0))],
    [1, Object.keys(sectionsP6S)],
  ]),
  slots: {
    ...Object.fromEntries(slotsP6S.map((slot, index) => [slot, sectionsOf(index)])),
    1: { ...sectionsOf(0), ...sectionsP6S },
  },
  runInSlot,
  findOpenSlot,
  resets,
  commonResets,
  hasLevelWhileCharging: true,
  canServeOnlyOne: true,
  firmwareType: (_, { deviceTypeId }) => deviceTypeId,
  versions: async ({ info, isWireless, report }) =>
    isWireless
      ? { fwVersion: reversedHex(firmwareIn(report)), dongleVersion: hex(info.firmware) }
      : { fwVersion: reversedHex(info.firmware), dongleVersion: '' },
  completeRecord(record, { info }) {
    record.wallpaper = lastWallpaper(info.mac);
  },
  startUpdate: updateAsDrive,
  startHeartbeat,
  abilities: [slotSwitching, clipboard, recording, calibration, firmwareFile, stickCentring, wallpaper],
};
