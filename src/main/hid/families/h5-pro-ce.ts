import { byte, sameFieldFor } from '../../drivers/encoding/fields.ts';
import { dualInput, secondBackKeys } from '../../drivers/input/dual-input.ts';
import { type InputModel, batteryStatus, withRecording } from '../../drivers/input/input-model.ts';
import { addControllerFirmware } from '../controller-firmware.ts';
import type { RawHidFamily } from './family.ts';
import { createDefaultLights, defaultProfileGetter } from '../images/default-lights.ts';
import { createDefaultProfile, almostStraightPoints } from '../images/default-profile.ts';
import { effectSettings, createLightResolver } from '../images/light-image.ts';
import { createProfileResolver } from '../images/profile-image.ts';
import { rulesWithJitterFilter } from '../images/profile-rules.ts';
import { resetsOfNewerModels, allMotorsStrong, createResets } from '../images/resets.ts';
import { keyCodecs } from '../protocol/key-codes.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverH5ProCE = createProfileResolver(protocols.H5ProCE, {
  ...rulesWithJitterFilter,
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'],
});

export const lightProfileResolverH5ProCE = createLightResolver(protocols.H5ProCE, {
  animationSettings: ['mode', ...effectSettings, 'phantomHue', 'rainbowHue'],
  zones: ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight', 'home'],
  controllerSettings: sameFieldFor(['DockLedMode', 'DockLedBrightness', 'ReportRate'], byte),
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
  status: withRecording(batteryStatus(35, 36), 53, keyCodecs.H5ProCE),
  calibrationAt: 31,
  colours: {
    configIndexAt: 37,
    at: 38,
    zones: ['rgbHome', 'rgbLowerLeft', 'rgbLowerRight', 'rgbUpperLeft', 'rgbUpperRight'],
  },
};

export const resetsH5ProCE = createResets(rulesWithJitterFilter, {
  beginDeadzone: resetsOfNewerModels.beginDeadzone,
  gyroOutput: { Aim: 2, Tilt: 2 },
  furtherChanges: { ...resetsOfNewerModels.furtherChanges, Motors: allMotorsStrong },
});

export const getDefaultProfileH5ProCE = defaultProfileGetter(
  () => createDefaultProfile(protocols.H5ProCE, profileResolverH5ProCE, resetsH5ProCE, almostStraightPoints),
  () => createDefaultLights(),
);

export const familyH5ProCE: RawHidFamily = {
  name: 'proxyH5ProCE',
  protocol: protocols.H5ProCE,
  profiles: profileResolverH5ProCE,
  lights: lightProfileResolverH5ProCE,
  input: inputH5ProCE,
  resets: resetsH5ProCE,
  restartsForReportRate: true,
  completeRecord: addControllerFirmware,
  clipboard: { productType: 'H5ProCE', getDefaultProfile: getDefaultProfileH5ProCE },
};
