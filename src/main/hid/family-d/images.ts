import { byte, each, list } from '../common/fields.ts';
import { effectSettings, lightImages } from '../common/light-image.ts';
import { profileImages } from '../common/profile-image.ts';
import { filteredRules } from '../common/profile-rules.ts';
import { protocols } from '../common/protocol.ts';

export const profileResolverW4_8K = profileImages(protocols.W4_8K, {
  ...filteredRules,
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2', 'FL3', 'FR3'],
});

export const lightProfileResolverW4_8K = lightImages(protocols.W4_8K, {
  settings: [
    ...['mode', 'homeRgbEffectIndex', 'profileNumRgbEffectIndex'],
    ...['homeRgbPhantomSpeed', 'profileNumRgbPhantomSpeed'],
    ...[...effectSettings, 'phantomHue', 'rainbowHue'],
  ],
  zones: ['lowerLeft', 'lowerRight', 'upperLeft', 'upperRight', 'home', 'profileNum', 'homeButton'],
  device: { ...each(['DockLedMode', 'DockLedBrightness', 'ReportRate'], byte), DeviceId: list(byte, 4) },
});
