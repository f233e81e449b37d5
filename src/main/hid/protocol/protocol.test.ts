import type { Slot } from '#common/records/profile.ts';
import { describe, expect, it } from 'vitest';
import { KeyNames } from '#common/key-names.ts';
import { rawHidCommandBuilder as builder } from './commands.ts';
import { keyCodecs } from './key-codes.ts';
import { legacyProtocolValues, protocols } from './protocol.ts';
import { changedRange, getCommandType, imagePart, resolveFwVersion } from './replies.ts';

const families = ['V6', 'Z9CE', 'H5ProCE', 'W4_8K'] as const;
const codes = [...Array(256).keys()];

describe('key codes', () => {
  it.each([
    ['V6', 144],
    ['Z9CE', 165],
    ['H5ProCE', 158],
    ['W4_8K', 160],
  ] as const)('%s has %i keys of the vocabulary, each with one code', (family, count) => {
    const { getButtonKey, getKeyMapValue } = keyCodecs[family];
    const known = codes.filter(getButtonKey);
    expect(known).toHaveLength(count);
    expect(known.map((code) => getKeyMapValue(getButtonKey(code)))).toEqual(known);
    const vocabulary: string[] = Object.values(KeyNames.Button);
    expect(known.map(getButtonKey).filter((name) => !vocabulary.includes(name))).toEqual([]);
  });

  it.each([
    ['CRO', 9, 9, 9, 9],
    ['RSRight', 28, 28, 28, 28],
    ['RSUnderLeft', 0, 29, 29, 29],
    ['Ext1', 0, 31, 0, 0],
    ['FL2', 0, 0, 31, 31],
    ['FR3', 0, 0, 0, 34],
    ['DownLeft', 0, 42, 42, 42],
    ['RSUpRight', 0, 49, 49, 49],
    ['KB_0', 73, 73, 73, 73],
    ['KB_A', 92, 92, 92, 92],
    ['KB_NUM_INSERT', 122, 122, 122, 122],
    ['KB_NUM_MUTE', 155, 155, 155, 155],
    ['MS_BUTTON4', 204, 204, 204, 204],
    ['NC', 255, 255, 255, 255],
    ['UnderLeft', 0, 0, 0, 0],
    [undefined, 0, 0, 0, 0],
  ])('%s', (name, ...expected) => {
    expect(families.map((family) => keyCodecs[family].getKeyMapValue(name))).toEqual(expected);
  });
});

describe('commands', () => {
  it.each([
    ['V6', 1, 12, [15, 4, 1, 2, 126, 42]],
    ['V6', 'Light', 11, [15, 4, 32, 2, 68, 55]],
    ['Z9CE', 'Shift', 34, [15, 4, 5, 7, 122, 21]],
    ['Z9CE', 'Light', 2, [15, 4, 32, 0, 58, 44]],
    ['H5ProCE', 2, 19, [15, 4, 2, 4, 20, 26]],
    ['H5ProCE', 'Light', 3, [15, 4, 32, 0, 116, 49]],
    ['W4_8K', 3, 25, [15, 4, 3, 5, 112, 16]],
    ['W4_8K', 'Light', 4, [15, 4, 32, 0, 174, 55]],
  ] as const)('read the %s image %s in %i reports', (family, slot, count, last) => {
    const reads = builder.getReadProfileCommand(protocols[family], slot);
    expect(reads).toHaveLength(count);
    expect(reads.at(-1)).toEqual(last);
  });

  it('read announced ranges again', () => {
    expect(builder.getRefreshProfileCommandByOffset(2, 256, 100)).toEqual([
      [15, 16, 2, 1, 0, 58, 0, 0],
      [15, 16, 2, 1, 58, 42, 0, 0],
    ]);
    expect(builder.getRefreshProfileCommandByOffset(2, 256, 0)).toEqual([]);
  });

  it('write a range in parts', () => {
    const bytes = Array.from({ length: 71 }, (_, index) => index);
    expect(builder.getWriteProfileCommand('Shift', 250, bytes)).toEqual([
      [15, 3, 5, 0, 250, 58, ...bytes.slice(0, 58)],
      [15, 3, 5, 1, 52, 13, ...bytes.slice(58), ...Array(45).fill(0)],
    ]);
  });

  it.each([
    ['enter the profiles', builder.getEnterProfileConfigCommand(), [15, 1]],
    ['leave and save them', builder.getExitProfileConfigCommand(true), [15, 2, 1]],
    ['sound settings', builder.getReadAudioCommand(2), [15, 4, 2, 0, 40, 5]],
    ['device info', builder.getReadDeviceInfoCommand(1), [15, 4, 1, 3, 157, 7]],
    [
      'device id',
      builder.getSetDeviceIdCommand(1, 'AB12cd?'),
      [15, 3, 1, 3, 158, 6, 65, 66, 49, 50, 99, 100],
    ],
    ['firmware version', builder.getReadFWVersionCommand(), [15, 9]],
    ['current profile', builder.getReadCurrentProfileCommand(), [15, 11]],
    ['colours', builder.getReadRGBCommand(), [15, 13]],
    ['held frame', builder.getSetLightStatusCommand(false, 3), [15, 13, 0, 3]],
    ['drive for firmware', builder.getQuickUpdateCommand(), [15, 23, 85, 136]],
    ['vibration', builder.getVibrationCommand(7, 9), [15, 32, 102, 85, 7, 9]],
    ['upgrade mode', builder.getEnterUpgradeModeCommand(), [15, 252]],
    ['calibration state', builder.getSetCalibrationStateCommand(2), [15, 253, 2]],
    ['switch to Shift', builder.getSwitchProfileCommand('Shift'), [15, 7, 5]],
    ['macro of FR1', builder.getSetMacroStatusCommand(protocols.V6, 'FR1', 1), [15, 22, 2, 1]],
    ['macro of FL1', builder.getSetMacroStatusCommand(protocols.V6, 'FL1', 2), [15, 22, 1, 2]],
    ['macro by key code', builder.getSetMacroStatusCommand(protocols.W4_8K, 'FR3', 1), [15, 22, 34, 1]],
    ['stick centre', builder.getStickCenterCommand(1, 3, 32), [15, 226, 1, 3, 0, 32, ...Array(58).fill(0)]],
    [
      'stick centre by the default amount',
      builder.getStickCenterCommand(0, 2),
      [15, 226, 0, 2, 0, 16, ...Array(58).fill(0)],
    ],
    ['calibration', builder.getCalibrateCommand(1, 'triggers_sticks'), [15, 254, 1, 15]],
  ])('%s', (_, report, expected) => expect(report).toEqual(expected));
});

describe('replies', () => {
  it.each([
    [[18, 5, 1, 2, 126, 42], 'ReadProfileComplete', 'ReadProfileAck'],
    [[18, 5, 32, 2, 126, 42], 'ReadProfileAck', 'ReadProfileAck'],
    [[18, 5, 32, 0, 174, 55, 0, 40, 5], 'ReadProfileAck', 'ReadProfileComplete'],
    [[18, 5, 1, 0, 40, 5], 'ReadAudioAck', 'ReadAudioAck'],
    [[0, 6, 1], 'AckWithBusy', 'AckWithBusy'],
    [[0, 6, 0], 'Ack', 'Ack'],
    [[0, 23], 'Unknow', 'MacroStatusAck'],
    [[0, 24], 'Unknow', 'ReadRGBAck'],
    [[0, 224], 'Unknow', 'UsbModeChange'],
    [[0, 227], 'Unknow', 'Unknow'],
    [[], 'Unknow', 'Unknow'],
  ])('%o is %s to a V6 and %s to a W4_8K', (reply, ofV6, ofW4) => {
    expect(getCommandType(reply, protocols.V6)).toBe(ofV6);
    expect(getCommandType(reply, protocols.W4_8K)).toBe(ofW4);
  });

  it('end the light images of the first controllers, which are shorter', () => {
    expect(getCommandType([0, 5, 32, 0, 116, 13], legacyProtocolValues)).toBe('ReadProfileComplete');
    expect(getCommandType([0, 5, 1, 4, 20, 26], legacyProtocolValues)).toBe('ReadProfileComplete');
    expect(getCommandType([0, 224], legacyProtocolValues)).toBe('Unknow');
  });

  it('hold at most the image bytes that they announce', () => {
    expect(imagePart([0, 5, 5, 1, 2, 3, 7, 8, 9, 10])).toEqual({
      slot: 'Shift',
      offset: 258,
      bytes: [7, 8, 9],
    });
    expect(imagePart([0, 5, 9, 0, 0, 58, 7])).toEqual({ slot: undefined, offset: 0, bytes: [7] });
  });

  it.each<[number[], { slot: Slot; offset: number; length: number } | undefined]>([
    [[0, 15, 3, 0, 16, 1, 0], { slot: 3, offset: 16, length: 256 }],
    [[0, 15, 32, 2, 0, 255, 255], { slot: 'Light', offset: 512, length: 123 }],
    [[0, 15, 1, 255, 0, 0, 9], { slot: 1, offset: 65_280, length: 0 }],
    [[0, 15, 48, 0, 0, 0, 1], undefined],
  ])('%o announces %o', (reply, range) => expect(changedRange(reply, protocols.V6)).toEqual(range));

  it('tell the firmware versions', () => {
    const reply = Uint8Array.from('\0\0\0\x00123\0\0\0\0\0 1 05', (character) => character.charCodeAt(0));
    expect(resolveFwVersion(reply)).toEqual({ fwVersion: '1.2.3', dongleVersion: '1.0.5' });
  });
});
