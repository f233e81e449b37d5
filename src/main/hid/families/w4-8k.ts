import { byte, each, list } from '../../drivers/encoding/fields.ts';
import { dualInput, secondBackKeys } from '../../drivers/input/dual-input.ts';
import { type InputModel, batteryStatus } from '../../drivers/input/input-model.ts';
import { addControllerFirmware } from '../controller-firmware.ts';
import type { RawHidFamily } from './family.ts';
import { defaultLights, defaultProfiles } from '../images/default-lights.ts';
import { defaultProfile, softPoints } from '../images/default-profile.ts';
import { effectSettings, lightImages } from '../images/light-image.ts';
import { profileImages } from '../images/profile-image.ts';
import { filteredRules } from '../images/profile-rules.ts';
import { fineResets, fullMotors, profileResets } from '../images/resets.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverW4_8K = profileImages(protocols.W4_8K, {
  ...filteredRules,
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2', 'FL3', 'FR3'],
});

export const lightProfileResolverW4_8K = lightImages(protocols.W4_8K, {
  settings: [
    'mode',
    'homeRgbEffectIndex',
    'profileNumRgbEffectIndex',
    'homeRgbPhantomSpeed',
    'profileNumRgbPhantomSpeed',
    ...effectSettings,
    'phantomHue',
    'rainbowHue',
  ],
  zones: ['lowerLeft', 'lowerRight', 'upperLeft', 'upperRight', 'home', 'profileNum', 'homeButton'],
  device: { ...each(['DockLedMode', 'DockLedBrightness', 'ReportRate'], byte), DeviceId: list(byte, 4) },
});

export const inputW4_8K: InputModel = {
  controls: dualInput({ axes: [[54], [55], [56], [57]], triggers: [61, 62] }, secondBackKeys),
  status: batteryStatus(35, 36),
  calibrationAt: 31,
  usesReplies: true,
  colours: {
    configIndexAt: 2,
    at: 3,
    zones: [
      'rgbHome',
      'rgbUpperLeft',
      'rgbUpperRight',
      'rgbProfileSideLeft',
      'rgbProfileMiddleLeft',
      'rgbProfileMiddle',
      'rgbProfileMiddleRight',
      'rgbProfileSideRight',
      'rgbLowerLeft',
      'rgbLowerRight',
    ],
    numbers: [5, 4, 3, 6, 7, 8, 9, 10, 1, 2].map((number) => `rgb${number}`),
  },
};

export const resetsW4_8K = profileResets(filteredRules, {
  beginDeadzone: fineResets.beginDeadzone,
  gyroOutput: { Aim: 1, Tilt: 2 },
  further: { ...fineResets.further, Motors: fullMotors },
});

/** By default, the lights of the home button and of the slot's number don't move. */
const stillLights = {
  homeRgbEffectIndex: 1,
  profileNumRgbEffectIndex: 1,
  homeRgbPhantomSpeed: 0,
  profileNumRgbPhantomSpeed: 0,
};

export const getDefaultProfileW4_8K = defaultProfiles(
  () => defaultProfile(protocols.W4_8K, profileResolverW4_8K, resetsW4_8K, softPoints),
  () => defaultLights({ h: 60, s: 100, v: 100 }, stillLights, 'profileNum', 'homeButton'),
);

export const familyW4_8K: RawHidFamily = {
  name: 'proxyW4_8K',
  protocol: protocols.W4_8K,
  profiles: profileResolverW4_8K,
  lights: lightProfileResolverW4_8K,
  input: inputW4_8K,
  resets: resetsW4_8K,
  restartsForReportRate: true,
  complete: addControllerFirmware,
  clipboard: { productType: 'W4_8K', getDefaultProfile: getDefaultProfileW4_8K },
};
