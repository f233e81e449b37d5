import { byte, each } from '../../drivers/encoding/fields.ts';
import { dualInput, secondBackKeys } from '../../drivers/input/dual-input.ts';
import { type InputModel, batteryStatus, recordingStatus } from '../../drivers/input/input-model.ts';
import { addControllerFirmware } from '../controller-firmware.ts';
import type { RawHidFamily } from './family.ts';
import { defaultLights, defaultProfiles } from '../images/default-lights.ts';
import { defaultProfile, softPoints } from '../images/default-profile.ts';
import { effectSettings, lightImages } from '../images/light-image.ts';
import { profileImages } from '../images/profile-image.ts';
import { filteredRules } from '../images/profile-rules.ts';
import { fineResets, fullMotors, profileResets } from '../images/resets.ts';
import { keyCodecs } from '../protocol/key-codes.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverH5ProCE = profileImages(protocols.H5ProCE, {
  ...filteredRules,
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'],
});

export const lightProfileResolverH5ProCE = lightImages(protocols.H5ProCE, {
  settings: ['mode', ...effectSettings, 'phantomHue', 'rainbowHue'],
  zones: ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight', 'home'],
  device: each(['DockLedMode', 'DockLedBrightness', 'ReportRate'], byte),
});

export const inputH5ProCE: InputModel = {
  controls: dualInput(
    {
      axes: [
        [54, 26],
        [55, 27],
        [56, 28],
        [57, 29],
      ],
      triggers: [61, 62],
    },
    secondBackKeys,
  ),
  status: recordingStatus(batteryStatus(35, 36), 53, keyCodecs.H5ProCE),
  calibrationAt: 31,
  colours: {
    configIndexAt: 37,
    at: 38,
    zones: ['rgbHome', 'rgbLowerLeft', 'rgbLowerRight', 'rgbUpperLeft', 'rgbUpperRight'],
  },
};

export const resetsH5ProCE = profileResets(filteredRules, {
  beginDeadzone: fineResets.beginDeadzone,
  gyroOutput: { Aim: 2, Tilt: 2 },
  further: { ...fineResets.further, Motors: fullMotors },
});

export const getDefaultProfileH5ProCE = defaultProfiles(
  () => defaultProfile(protocols.H5ProCE, profileResolverH5ProCE, resetsH5ProCE, softPoints),
  () => defaultLights(),
);

export const familyH5ProCE: RawHidFamily = {
  name: 'proxyH5ProCE',
  protocol: protocols.H5ProCE,
  profiles: profileResolverH5ProCE,
  lights: lightProfileResolverH5ProCE,
  input: inputH5ProCE,
  resets: resetsH5ProCE,
  restartsForReportRate: true,
  complete: addControllerFirmware,
  clipboard: { productType: 'H5ProCE', getDefaultProfile: getDefaultProfileH5ProCE },
};
