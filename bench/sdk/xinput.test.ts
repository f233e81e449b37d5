import { expect, it } from 'vitest';
import { xinputHelper } from '#main/devices/xinput-helper.ts';
import { log } from '#main/support/log.ts';
import { ask } from '../controllers/bench.fixture.ts';
import { plugIn } from '../controllers/index.ts';

log.transports.console.level = false;

it('finds controllers as games do, and fails quietly without the library', async () => {
  plugIn({ model: 'V6' });
  const rumble = (gamepadIndex: number) => xinputHelper.rumble({ gamepadIndex, left: 40, right: 70 });
  expect(await xinputHelper.listConnected()).toEqual([false, false, false, false]);
  expect(await rumble(0)).toBe(-1);
  await xinputHelper.init();
  expect(await xinputHelper.listConnected()).toEqual([true, false, false, false]);
  expect(await xinputHelper.queryXInputDevicePid(0)).toBe(4125);
  expect(await rumble(0)).toBe(0);
  expect(ask('GET /controllers/ID/log')).toMatchObject({ vibration: [{ left: 40, right: 70 }] });
});
