import { byte, list, sameFieldFor } from '../../drivers/encoding/fields.ts';
import { dualInput, secondBackKeys } from '../../drivers/input/dual-input.ts';
import { type InputModel, batteryStatus } from '../../drivers/input/input-model.ts';
import { addControllerFirmware } from '../controller-firmware.ts';
import type { RawHidFamily } from './family.ts';
import { createDefaultLights, defaultProfileGetter } from '../images/default-lights.ts';
import { createDefaultProfile, almostStraightPoints } from '../images/default-profile.ts';
import { effectSettings, createLightResolver } from '../images/light-image.ts';
import { createProfileResolver } from '../images/profile-image.ts';
import { rulesWithJitterFilter } from '../images/profile-rules.ts';
import { resetsOfNewerModels, allMotorsStrong, createResets } from '../images/resets.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverW4_8K = createProfileResolver(protocols.W4_8K, {
  ...rulesWithJitterFilter,
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2', 'FL3', 'FR3'],
});

export const lightProfileResolverW4_8K = createLightResolver(protocols.W4_8K, {
  animationSettings: [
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
  controllerSettings: {
    ...sameFieldFor(['DockLedMode', 'DockLedBrightness', 'ReportRate'], byte),
    DeviceId: list(byte, 4),
  },
});

export const inputW4_8K: InputModel = {
  controls: dualInput({ axes: [[54], [55], [56], [57]], triggers: [61, 62] }, secondBackKeys),
  status: batteryStatus(35, 36),
  calibrationAt: 31,
  hasColoursInReplies: true,
  hasRecordingInReplies: true,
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
    numberedNames: [5, 4, 3, 6, 7, 8, 9, 10, 1, 2].map((number) => `rgb${number}`),
  },
};

export const resetsW4_8K = createResets(rulesWithJitterFilter, {
  beginDeadzone: resetsOfNewerModels.beginDeadzone,
  gyroOutput: { Aim: 1, Tilt: 2 },
  furtherChanges: { ...resetsOfNewerModels.furtherChanges, Motors: allMotorsStrong },
});

/** Default light settings that only this family has. The lights of the zones `home` and `profileNum` don't move. */
const stillLights = {
  homeRgbEffectIndex: 1,
  profileNumRgbEffectIndex: 1,
  homeRgbPhantomSpeed: 0,
  profileNumRgbPhantomSpeed: 0,
};

export const getDefaultProfileW4_8K = defaultProfileGetter(
  () => createDefaultProfile(protocols.W4_8K, profileResolverW4_8K, resetsW4_8K, almostStraightPoints),
  () =>
    createDefaultLights({
      stripColour: { h: 60, s: 100, v: 100 },
      furtherSettings: stillLights,
      furtherZones: ['profileNum', 'homeButton'],
    }),
);

export const familyW4_8K: RawHidFamily = {
  name: 'proxyW4_8K',
  protocol: protocols.W4_8K,
  profiles: profileResolverW4_8K,
  lights: lightProfileResolverW4_8K,
  input: inputW4_8K,
  resets: resetsW4_8K,
  restartsForReportRate: true,
  completeRecord: addControllerFirmware,
  clipboard: { productType: 'W4_8K', getDefaultProfile: getDefaultProfileW4_8K },
};
