import { byte, each } from '../common/fields.ts';
import { effectSettings, lightImages } from '../common/light-image.ts';
import { profileImages } from '../common/profile-image.ts';
import { filteredRules } from '../common/profile-rules.ts';
import { protocols } from '../common/protocol.ts';

export const profileResolverH5ProCE = profileImages(protocols.H5ProCE, {
  ...filteredRules,
  functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'],
});

export const lightProfileResolverH5ProCE = lightImages(protocols.H5ProCE, {
  settings: ['mode', ...effectSettings, 'phantomHue', 'rainbowHue'],
  zones: ['lowerLeft', 'upperLeft', 'upperRight', 'lowerRight', 'home'],
  device: each(['DockLedMode', 'DockLedBrightness', 'ReportRate'], byte),
});
