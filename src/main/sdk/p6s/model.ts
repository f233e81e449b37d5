import { createProfileClipboardService } from '../../drivers/clipboard/profile-clipboard-service.ts';
import { calibration } from '../build2/calibration.ts';
import { firmwareFile } from '../build2/firmware-file.ts';
import { recording } from '../build2/recording.ts';
import { firmwareIn, inputBuild2 } from '../build2/reports.ts';
import type { Library } from '../build2/stored-records.ts';
import { updateAsDrive } from '../build2/updates.ts';
import { hex } from '../device-info.ts';
import type { AbilityContext, NativeModel } from '../native-model.ts';
import { keepAwake, stickCentring } from './abilities.ts';
import { reportsP6S } from './reports.ts';
import { sectionsP6S, slotNameP6S, slotSectionsP6S } from './sections.ts';
import { commonResets, getDefaultProfile, resets } from './settings.ts';
import { leaveShiftLayer, runInSlot, slotsP6S, slotSwitching } from './slots.ts';
import { lastWallpaper, wallpaper } from './wallpaper.ts';

/** Copies profiles as text, and pastes them into other slots. */
const clipboard = ({ deviceId, editor }: AbilityContext<Library>) => ({
  requests: createProfileClipboardService(deviceId, editor, { productType: 'P6S', getDefaultProfile }),
});

/** Returns the sections of a slot. `slotIndex` is its index in `slotsP6S`. */
const sectionsOf = (slotIndex: number) => ({ ...slotSectionsP6S, ProfileName: slotNameP6S(slotIndex) });
const slotSectionNames = Object.keys(sectionsOf(0));

/** This slot also holds the settings of the whole controller. */
const FIRST_SLOT = 1;

/** Returns the controller's firmware version as text. Its low byte comes first, unlike in the receiver's version. */
const controllerVersion = (bytes: Iterable<number> = []): string => hex([...bytes].reverse());

export const p6s: NativeModel<Library> = {
  name: 'proxyP6S',
  input: inputBuild2,
  reports: reportsP6S((slot) => [
    [slot, slotSectionNames],
    // Settings of the whole controller belong to the first slot. The player may have changed them, too.
    [FIRST_SLOT, Object.keys(sectionsP6S)],
  ]),
  slots: {
    ...Object.fromEntries(slotsP6S.map((slot, slotIndex) => [slot, sectionsOf(slotIndex)])),
    [FIRST_SLOT]: { ...sectionsOf(0), ...sectionsP6S },
  },
  runInSlot,
  leaveShiftLayer,
  resets,
  commonResets,
  hasLevelWhileCharging: true,
  canServeOnlyOne: true,
  firmwareType: (_, { deviceTypeId }) => deviceTypeId,
  versions: async ({ info, isWireless, inputReport }) =>
    isWireless
      ? { fwVersion: controllerVersion(firmwareIn(inputReport)), dongleVersion: hex(info.firmware) }
      : { fwVersion: controllerVersion(info.firmware), dongleVersion: '' },
  completeRecord(deviceRecord, { info }) {
    deviceRecord.wallpaper = lastWallpaper(info.mac);
  },
  startUpdate: updateAsDrive,
  keepAwake,
  abilities: [slotSwitching, clipboard, recording, calibration, firmwareFile, stickCentring, wallpaper],
};
