import { dualInput } from '../../drivers/input/dual-input.ts';
import { type InputModel, batteryStatus, withRecording } from '../../drivers/input/input-model.ts';
import type { RawHidFamily } from './family.ts';
import { createDefaultLights, defaultProfileGetter } from '../images/default-lights.ts';
import { createDefaultProfile } from '../images/default-profile.ts';
import { effectSettings, createLightResolver } from '../images/light-image.ts';
import { createProfileResolver } from '../images/profile-image.ts';
import { rulesZ9CE } from '../images/profile-rules.ts';
import { resetsOfNewerModels, createResets } from '../images/resets.ts';
import { keyCodecs } from '../protocol/key-codes.ts';
import { protocols } from '../protocol/protocol.ts';

export const profileResolverZ9CE = createProfileResolver(protocols.Z9CE, {
  ...rulesZ9CE,
  functionKeys: ['FL1', 'FR1', 'Ext1', 'Ext2', 'Ext3', 'Ext4', 'Ext5', 'Ext6', 'Ext7'],
  touchKeys: { Ext8: [180, 1080], Ext9: [1800, 3000] },
});

export const lightProfileResolverZ9CE = createLightResolver(protocols.Z9CE, {
  animationSettings: ['mode', ...effectSettings, 'phantomHueOffset', 'rainbowHueOffset'],
  zones: ['panel', 'home'],
});

export const inputZ9CE: InputModel = {
  controls: dualInput(
    {
      axes: [
        [54, 50],
        [55, 51],
        [56, 52],
        [57, 53],
      ],
      triggers: [62, 63],
    },
    {
      Ext1: [61, 1],
      Ext2: [61, 2],
      Ext3: [61, 4],
      Ext4: [61, 8],
      Ext5: [61, 16],
      Ext6: [61, 32],
      Ext7: [61, 64],
    },
  ),
  status: withRecording(batteryStatus(27, 28), 29, keyCodecs.Z9CE),
  calibrationAt: 25,
  colours: {
    configIndexAt: 30,
    at: 31,
    zones: ['Panel1', 'Panel2', 'Panel3', 'Panel4', 'Panel5', 'Home'],
  },
};

const { beginDeadzone, furtherChanges } = resetsOfNewerModels;

export const resetsZ9CE = createResets(rulesZ9CE, {
  beginDeadzone,
  gyroOutput: { Aim: 2, Tilt: 2 },
  furtherChanges: {
    ...furtherChanges,
    Mapping: {
      ...furtherChanges.Mapping,
      KeyProfiles: { Ext8: { sensitivity: 60, triggerMode: 0 }, Ext9: { sensitivity: 50, triggerMode: 0 } },
    },
    Motors: { BasicInfo: { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 0, rtMotor: 0 } } },
    Motion: { BasicInfo: { extend: { motionControlPrecision: 0 } } },
  },
});

export const getDefaultProfileZ9CE = defaultProfileGetter(
  () => createDefaultProfile(protocols.Z9CE, profileResolverZ9CE, resetsZ9CE),
  () => createDefaultLights(),
);

export const familyZ9CE: RawHidFamily = {
  name: 'proxyZ9CE',
  protocol: protocols.Z9CE,
  profiles: profileResolverZ9CE,
  lights: lightProfileResolverZ9CE,
  input: inputZ9CE,
  resets: resetsZ9CE,
  restartsForReportRate: true,
  clipboard: { productType: 'Z9CE', getDefaultProfile: getDefaultProfileZ9CE },
};
