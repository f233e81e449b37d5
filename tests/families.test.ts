import { expect, it } from 'vitest';
import type { NoticeName } from '#common/messages.ts';
import type { KeyProfile } from '#common/records/profile.ts';
import { controllersOf, devices, loaded, send, type Controller } from './support/controllers.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

/** Where a profile image keeps what the A key is mapped to. */
const CRO = 122;
const KB_A = 92;
const mapped: KeyProfile = {
  key: { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: 'KB_A', mapKeys: ['KB_A'] },
};
const NAME_LENGTH = 32;
/** With a light zone of each. */
const MODELS = { Z9CE: 'Panel1', H5ProCE: 'rgbUpperLeft', W4_8K: 'rgbProfileMiddle' };
const ACCEPTED = { success: true, errorCode: '' };
const REFUSED = { success: false, errorCode: 'ProductTypeMismatch' };

/** Resolves with the next notice about a controller. */
const hear = ({ window }: Program, notice: NoticeName, { path }: Controller): Promise<unknown> =>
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

/** Has a driver copy or paste a profile, and gives the result that the page hears. */
async function useClipboard(
  program: Program,
  operation: 'Export' | 'Import',
  controller: Controller,
  profileIndex: 1 | 2,
): Promise<unknown> {
  const result = hear(program, `ProfileClipboard${operation}Result`, controller);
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
])('reads, follows and edits each %smodel, and copies profiles between two of one', async (_, manners) => {
  const all = Object.keys(MODELS).flatMap((model) => [model, model]);
  const program = await startProgram(new DataFolder(), ['--controllers', all.join(), ...manners]);
  await loaded(program, all.length);
  const bench = controllersOf(program);
  const present = await bench.list();

  for (const [index, [model, zone]] of Object.entries(MODELS).entries()) {
    const [source, target, other] = [0, 1, 2].map((next) => present[(2 * index + next) % all.length]!) as [
      Controller,
      Controller,
      Controller,
    ];
    await expect
      .poll(async () => (await devices(program)).find(({ deviceId }) => deviceId === source.path))
      .toMatchObject({
        productType: model,
        state: { batteryLevel: 80 },
        profile3: { ProfileName: 'Profile 3', KeyProfiles: { CRO: { key: { mapKeys: [] } } } },
        profileLight: { Light: { Animation1: {} } },
      });

    expect(await hear(program, 'LedColoursNotice', source)).toHaveProperty(zone);
    const input = hear(program, 'GamepadStateNotice', source);
    // Answered in turn, so the page listens by then.
    await devices(program);
    await bench.input(source.id, { press: ['FL1'] });
    expect(await input).toMatchObject({
      oldState: { Original: { FL1: false } },
      newState: { Mapped: { FL1: true }, Original: { FL1: true } },
    });

    const edited = await bench.image(source.id, 1);
    edited.set([1, KB_A], CRO);
    await send(program, 'ProfileSectionRequest', {
      deviceId: source.path,
      properties: { KeyProfiles: { CRO: mapped } },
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
});
