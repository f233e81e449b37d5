import { effectSettings, lightImages } from '../common/light-image.ts';
import { profileImages } from '../common/profile-image.ts';
import { fineRules } from '../common/profile-rules.ts';
import { protocols } from '../common/protocol.ts';

export const profileResolverZ9CE = profileImages(protocols.Z9CE, {
  ...fineRules,
  functionKeys: ['FL1', 'FR1', 'Ext1', 'Ext2', 'Ext3', 'Ext4', 'Ext5', 'Ext6', 'Ext7'],
  touchKeys: { Ext8: [180, 1080], Ext9: [1800, 3000] },
});

export const lightProfileResolverZ9CE = lightImages(protocols.Z9CE, {
  settings: ['mode', ...effectSettings, 'phantomHueOffset', 'rainbowHueOffset'],
  zones: ['panel', 'home'],
});
