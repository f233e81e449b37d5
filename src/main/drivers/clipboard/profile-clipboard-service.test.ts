import { gzipSync } from 'node:zlib';
import { clipboard } from 'electron';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { getDefaultProfileW4_8K } from '../../hid/families/w4-8k.ts';
import { log } from '../../support/log.ts';
import { encryptWithPassword } from '../../support/password-cipher.ts';
import type { ProfileEditor } from '../profile-editor.ts';
import { createProfileClipboardService } from './profile-clipboard-service.ts';

const defaults = { ...getDefaultProfileW4_8K(), GlobalSetting: { reportRate: 1000 } } as PlainObject;
const profileWith = (changes: PlainObject): PlainObject => deepAssign(structuredClone(defaults), changes);

const profile = vi.fn<ProfileEditor['profile']>();
const change = vi.fn<ProfileEditor['change']>();
const format = { productType: 'P6S', getDefaultProfile: () => structuredClone(defaults) } as const;
const { reqExportProfileClipboard: copy, reqImportProfileClipboard: paste } = createProfileClipboardService(
  'pad',
  { slot: 3, profile, change },
  format,
);
const results: unknown[] = [];
deviceEventEmitter.on('deviceEventForward', ({ eventName, payload }) => results.push([eventName, payload]));

const resultOf = (operation: 'Export' | 'Import', errorCode = ''): unknown[] => [
  [`ProfileClipboard${operation}Result`, { success: !errorCode, errorCode }],
];

/** Pastes the text into slot 2, and returns the change that the editor gets, if any. */
async function pasteText(text: string): Promise<PlainObject | undefined> {
  clipboard.writeText(text);
  await paste!({ profileIndex: 2 });
  return change.mock.lastCall?.[1];
}

const encodedText = (json: string, password = 'WOLBT'): string => {
  const encrypted = encryptWithPassword(gzipSync(json).toString('base64'), password);
  return `VELKORA:${Buffer.from(encrypted, 'hex').toString('base64')}`;
};

/** The default profile, as another installation has copied it. */
const copiedDefault =
  'VELKORA:lgqRthHYUYWahhFhvxzowzEqUpdEBz+4+RlrgyeFFJ3uV/oBXQ2/Q5scrv3aJclVl6fHnql9xkSpIa+IRQKiRWtt0+c2' +
  'rVp4GjNSQXmiA3Vpvd1Er+R8vSsQ9j3tY0PScUevvYjkoaWYgiaPfwjEGQ==';

beforeAll(() => void (log.transports.console.level = false));
beforeEach(() => {
  vi.resetAllMocks();
  results.length = 0;
  profile.mockReturnValue(profileWith({ ProfileName: 'Mine' }));
  change.mockResolvedValue(true);
});

it('pastes what was copied over the defaults, but no name', async () => {
  const edits = {
    BasicInfo: { motor: { leftMotor: 1 } },
    Sticks: { Left: { curve: { type: 3, points: [11, 22, 33, 44, 55].map((x) => ({ x, y: x })) } } },
    KeyProfiles: { FL1: { macro: { steps: [{ key: 'CRO', hold: 50, delay: 20 }] } } },
  };
  profile.mockReturnValue(profileWith({ ProfileName: 'Mine', ...edits }));
  await copy!({ profileIndex: 'Shift' });
  expect(profile).toHaveBeenCalledWith(3);
  expect(results).toEqual(resultOf('Export'));
  const text = clipboard.readText();
  expect(text).toMatch(/^VELKORA:[\w+/]+=*$/);

  expect(await pasteText(text)).toEqual(profileWith(edits));
  expect(change.mock.lastCall?.[0]).toBe(2);
  expect(results.slice(1)).toEqual(resultOf('Import'));
});

it('does not change settings that the copied controller has not reported', async () => {
  const { Left } = defaults.Sticks as PlainObject;
  const held = { ...defaults, Sticks: { Left }, BasicInfo: null };
  profile.mockReturnValue(held);
  await copy!({});
  expect({ BasicInfo: null, ...(await pasteText(clipboard.readText())) }).toEqual(held);
});

it.each([
  ['as it was written', copiedDefault],
  ['quoted', `\uFEFF "${copiedDefault} "\r\n`],
  ['as plain JSON', '{"v":1,"diff":{}}'],
])('accepts a text from elsewhere, %s', async (_, text) => {
  expect(await pasteText(text)).toEqual(defaults);
});

it('drops what the model does not know, and limits all values', async () => {
  const warn = vi.spyOn(log, 'warn');
  const step = { key: 'CRO', hold: 99_999, delay: -1 };
  const text = `{
    "ProfileName": "Yours", "extra": 1, "constructor": {"prototype": {"hit": 1}}, "__proto__": {"hit": 1},
    "BasicInfo": {
      "motor": {"leftMotor": 9, "rightMotor": null, "__proto__": {"hit": 1}}, "extend": {"reportRate": 77}
    },
    "GlobalSetting": {"reportRate": 333},
    "Sticks": {"Left": {
      "deadzone": {"beginDeadzone": 60000, "endDeadzone": 12.4},
      "curve": {"points": [{"x": 101, "y": -1, "hit": 1}]}
    }},
    "KeyProfiles": {"CRO": {"key": {"mapKeys": ["KB_A", "KB_HIT", "L1", "R1", "L3"], "keyName": "toString"}},
      "CIR": {"key": {"mapKeys": ["KB_NUM_VOLUP", "InnerLStick"]}},
      "FL1": {"macro": {"steps": ${JSON.stringify([{ ...step, key: 'KB_WIN' }, ...Array(99).fill(step)])}}},
      "Hit": {}}
  }`;
  const { points } = (defaults as { Sticks: { Left: { curve: { points: unknown[] } } } }).Sticks.Left.curve;
  expect(await pasteText(text)).toStrictEqual(
    profileWith({
      BasicInfo: { motor: { leftMotor: 4 }, extend: { reportRate: 5 } },
      GlobalSetting: { reportRate: 250 },
      Sticks: {
        Left: {
          deadzone: { beginDeadzone: 12, endDeadzone: 1000 },
          curve: { points: points.with(0, { x: 100, y: 0 }) },
        },
      },
      KeyProfiles: {
        CRO: { key: { mapKeys: ['KB_A', 'L1'], keyName: 'toString' } },
        CIR: { key: { mapKeys: ['KB_NUM_VOL_UP'] } },
        FL1: { macro: { steps: Array(11).fill({ key: 'CRO', hold: 65_535, delay: 0 }) } },
      },
    }),
  );
  const dropped = ['ProfileName', 'extra', 'constructor', 'Sticks.Left.curve.points.hit', 'KeyProfiles.Hit'];
  expect(warn.mock.lastCall?.[1]).toEqual(dropped);
});

it.each([
  ['nothing', 'ClipboardEmpty', ' \n'],
  ['any text', 'ClipboardPrefixInvalid', 'any text'],
  ['only a prefix', 'ClipboardCipherEmpty', 'VELKORA:  '],
  ['half a text', 'DecodeFailed', copiedDefault.slice(0, -30)],
  ['JSON behind the prefix', 'DecodeFailed', 'VELKORA:{}'],
  ['another password', 'DecodeFailed', encodedText('{}', 'another')],
  ['a small text that unpacks to a large one', 'DecodeFailed', encodedText(`{}${' '.repeat(2 ** 20)}`)],
  ['a large text', 'DecodeFailed', `{}${' '.repeat(2 ** 20)}{}`],
  ['a deep list', 'DecodeFailed', `{"BasicInfo":${'['.repeat(40)}${']'.repeat(40)}}`],
  ['a list deeper than the stack', 'DecodeFailed', '['.repeat(100_000) + ']'.repeat(100_000)],
  ['a list', 'DecodeFailed', '[]'],
  ['a version as text', 'SchemaVersionInvalid', '{"v":"1","diff":{}}'],
  ['no version', 'SchemaVersionInvalid', '{"v":null}'],
  ['another model', 'ProductTypeMismatch', '{"v":1,"productType":"Z9CE","diff":{}}'],
  ['a list as difference', 'DiffMissing', '{"v":1,"productType":"","diff":[]}'],
  ['an empty object', 'DiffMissing', '{}'],
  ['any object', 'DiffUnknownField', '{"name":"anything","BasicInfo":{"motors":4}}'],
  ['empty sections', 'DiffUnknownField', '{"BasicInfo":{"motor":{}}}'],
  ['text for a number', 'DiffTypeMismatch', '{"BasicInfo":{"motor":{"leftMotor":"3"}}}'],
  ['an object for a list', 'DiffTypeMismatch', '{"Sticks":{"Left":{"curve":{"points":{}}}}}'],
  ['a text for a step', 'DiffTypeMismatch', '{"KeyProfiles":{"FL1":{"macro":{"steps":["CRO"]}}}}'],
  ['null for an object', 'DiffTypeMismatch', '{"BasicInfo":null}'],
])('refuses %s: %s', async (_, code, text) => {
  await pasteText(text);
  expect(results).toEqual(resultOf('Import', code));
  expect(change).not.toHaveBeenCalled();
});

it('reports that the controller has not accepted the profile', async () => {
  change.mockResolvedValue(false);
  await pasteText(copiedDefault);
  expect(results).toEqual(resultOf('Import', 'ApplyImportFailed'));
});

it('leaves the clipboard alone when there is nothing to copy', async () => {
  clipboard.writeText('mine');
  profile.mockReturnValue(undefined);
  await copy!({});
  expect(results).toEqual(resultOf('Export', 'ProfileNotFound'));
  expect(clipboard.readText()).toBe('mine');
});
