import { expect, it } from 'vitest';
import { i18n, packs, t, type MessageKey } from './i18n.ts';
import { en_US } from './packs/en_US.ts';

const keys = Object.keys(en_US) as MessageKey[];

/** Texts whose question marks are replaced by pictures. */
const textsWithPictures: MessageKey[] = [
  'TestModeExitTips',
  'CalibrateTips',
  'HoldMToTestMappingKey',
  'HoldMToTestOrginalKey',
  'Repair_Tips_Wired',
];

/** Texts that are followed by a number. */
const textsBeforeNumber: MessageKey[] = [
  'CurrentFirmware',
  'CurrentDongleFirmware',
  'LastestFirmware',
  'CurvePoint',
  'StickResolutionStepPrefix',
];

/** The placeholders, pictures and line breaks in each text of a language. */
const marksIn = (pack: Record<MessageKey, string>) =>
  keys.map((key) => [
    key,
    ...(pack[key].match(/\{\d\}|<@\w+\/>|\r?\n/g) ?? []),
    textsWithPictures.includes(key) && pack[key].split('?').length,
  ]);

it.each(Object.entries(packs))('%s has every text, with the marks that callers rely on', async (_, load) => {
  const pack = await load();
  expect(Object.keys(pack)).toEqual(keys);
  expect(Object.values(pack)).not.toContain('');
  expect(marksIn(pack)).toEqual(marksIn(en_US));
  // Only Chinese and Japanese let a number follow a word directly.
  for (const key of textsBeforeNumber) expect(pack[key]).toMatch(/[\s：\p{scx=Han}\p{scx=Katakana}]$/u);
  expect(pack.ExternalUpdateTips).toContain(pack.Confirm);
});

it('fills placeholders only if there are values for them', async () => {
  await i18n.use('en_US');
  expect(t('ConfirmToDefault')).toBe('Reset Profile {0} to default?');
  expect(t('ConfirmToDefault', { 0: 'Shift' })).toBe('Reset Profile Shift to default?');
  expect(t('AppUpdateDownloading', [0])).toBe('Updating  Total progress 0%');
  expect(t('AppUpdateVersionInfo', ['$&{1}'])).toBe('Current version: V$&{1}\r\nLatest version: V');
  expect(t('DeviceInfoDiscordTips', [])).toBe(en_US.DeviceInfoDiscordTips);
});

it.each(['', 'Velkora V6', 'toString'])('returns %j as it is, since no text has this key', (text) => {
  expect(i18n.has(text)).toBe(false);
  expect(i18n.translate(text)).toBe(text);
});
