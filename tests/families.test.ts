import { expect, it } from 'vitest';
import type { NoticeName } from '#common/messages.ts';
import type { KeyProfile } from '#common/records/profile.ts';
import { controllersOf, devices, waitForDevices, send, type Controller } from './support/controllers.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

/** Where a profile image stores the mapping of the A key. */
const CRO_OFFSET = 122;
const KB_A_CODE = 92;
const mappingToKeyA: KeyProfile = {
  key: { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: 'KB_A', mapKeys: ['KB_A'] },
};
/** How many bytes of an image are the profile's name, which isn't copied. */
const NAME_LENGTH = 32;
/** The models, each with the name of one of its light zones. */
const MODELS = { Z9CE: 'Panel1', H5ProCE: 'rgbUpperLeft', W4_8K: 'rgbProfileMiddle' };
const ACCEPTED = { success: true, errorCode: '' };
const REFUSED = { success: false, errorCode: 'ProductTypeMismatch' };

/** Resolves to the next notice about a controller that the page receives. */
const nextNotice = ({ window }: Program, notice: NoticeName, { path }: Controller): Promise<unknown> =>
  window.evaluate(
    ([name, wanted]) =>
      new Promise((resolve) => {
        const stop = globalThis.window.velkora.on(name as 'LedColoursNotice', (payload) => {
          if (payload.deviceId !== wanted && payload.path !== wanted) return;
          stop();
          resolve(payload);
        });
      }),
    [notice, path] as const,
  );

/** Copies a profile from a controller, or pastes one into it. Returns the result that the page receives. */
async function useClipboard(
  program: Program,
  operation: 'Export' | 'Import',
  controller: Controller,
  profileIndex: 1 | 2,
): Promise<unknown> {
  const result = nextNotice(program, `ProfileClipboard${operation}Result`, controller);
  await send(program, 'DeviceRequest', {
    requestType: `req${operation}ProfileClipboard`,
    deviceId: controller.path,
    payload: { profileIndex },
  });
  return ((await result) as { payload: unknown }).payload;
}

it.each([
  ['', []],
  ['plain ', ['--plain']],
])(
  'reads and edits each %smodel, shows its input, and copies profiles between two controllers of the same model',
  async (_, options) => {
    const pluggedModels = Object.keys(MODELS).flatMap((model) => [model, model]);
    const program = await startProgram(new DataFolder(), ['--controllers', pluggedModels.join(), ...options]);
    await waitForDevices(program, pluggedModels.length);
    const bench = controllersOf(program);
    const controllers = await bench.list();

    for (const [index, [model, zone]] of Object.entries(MODELS).entries()) {
      const [source, target, other] = [0, 1, 2].map(
        (next) => controllers[(2 * index + next) % pluggedModels.length]!,
      ) as [Controller, Controller, Controller];
      await expect
        .poll(async () => (await devices(program)).find(({ deviceId }) => deviceId === source.path))
        .toMatchObject({
          productType: model,
          state: { batteryLevel: 80 },
          profile3: { ProfileName: 'Profile 3', KeyProfiles: { CRO: { key: { mapKeys: [] } } } },
          profileLight: { Light: { Animation1: {} } },
        });

      expect(await nextNotice(program, 'LedColoursNotice', source)).toHaveProperty(zone);
      const input = nextNotice(program, 'GamepadStateNotice', source);
      // The page answers requests in turn, so after this one it listens for the notice.
      await devices(program);
      await bench.input(source.id, { press: ['FL1'] });
      expect(await input).toMatchObject({
        oldState: { Original: { FL1: false } },
        newState: { Mapped: { FL1: true }, Original: { FL1: true } },
      });

      const edited = await bench.image(source.id, 1);
      edited.set([1, KB_A_CODE], CRO_OFFSET);
      await send(program, 'ProfileSectionRequest', {
        deviceId: source.path,
        properties: { KeyProfiles: { CRO: mappingToKeyA } },
      });
      await expect.poll(() => bench.image(source.id, 1)).toEqual(edited);

      expect(await useClipboard(program, 'Export', source, 1)).toEqual(ACCEPTED);
      expect(await useClipboard(program, 'Import', target, 2)).toEqual(ACCEPTED);
      edited.set((await bench.image(target.id, 2)).subarray(0, NAME_LENGTH));
      await expect.poll(() => bench.image(target.id, 2)).toEqual(edited);

      const untouched = await bench.image(other.id, 1);
      expect(await useClipboard(program, 'Import', other, 1)).toEqual(REFUSED);
      expect(await bench.image(other.id, 1)).toEqual(untouched);
    }
  },
);
