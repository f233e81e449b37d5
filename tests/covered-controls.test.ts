import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { pagesOf } from '#ui/core/tables/pages.ts';
import { waitForDevices, send } from './support/controllers.ts';
import { DataFolder, startProgram, type Program } from './support/program.ts';

/** Points where a click must reach a control, as shares of its width and height. */
const clickPoints = [
  [0.5, 0.5],
  [0.25, 0.5],
  [0.75, 0.5],
  [0.5, 0.25],
  [0.5, 0.75],
] as const;

/** Finds controls that are covered by another element, and names both. */
const findCoveredControls = ({ window }: Program): Promise<string[]> =>
  window.evaluate((shares) => {
    const nameOf = (element: Element | null) =>
      `${element?.getAttribute('class')} ${element?.ariaLabel ?? element?.textContent?.trim()}`;
    const controls = document.querySelectorAll('.focusable, [role=slider], .scroll-container > .bar');
    const shown = [...controls].filter((control) => control.checkVisibility({ visibilityProperty: true }));
    return shown.flatMap((control) => {
      control.scrollIntoView({ block: 'nearest', behavior: 'instant' });
      const { left, top, width, height } = control.getBoundingClientRect();
      const topElements = shares.map(([x, y]) =>
        document.elementFromPoint(left + x * width, top + y * height),
      );
      const cover = topElements.find(
        (element) => !control.contains(element) && element !== control.closest('label'),
      );
      return cover === undefined ? [] : `${nameOf(control)} < ${nameOf(cover)}`;
    });
  }, clickPoints);

it('lets the player click every control in the smallest window, also beside long texts', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'W4_8K', '--locale', 'de']);
  const { window } = program;
  await window.waitForURL(/profileInfo$/);
  // Mapped to "Shift", each key shows the longest text that it can have.
  const [{ deviceId, profile1 }] = (await waitForDevices(program, 1)) as [DeviceRecord];
  const KeyProfiles = Object.entries(profile1!.KeyProfiles!).map(([name, { key }]) => [
    name,
    { key: { ...key, mapKeys: ['Shift'] } },
  ]);
  const properties = { KeyProfiles: Object.fromEntries(KeyProfiles) };
  await send(program, 'ProfileSectionRequest', { deviceId, profileIndex: 1, properties });

  for (const name of pagesOf('W4_8K')) {
    if (name === 'buttonTest') continue;
    const before = await window.locator('main > *').first().elementHandle();
    const page = name === 'overview' ? '' : `/${name}`;
    await window.evaluate((hash) => void (location.hash = hash), `#/W4_8K/profileInfo${page}`);
    if (page) await before!.waitForElementState('hidden');
    const tabs = await window.getByRole('main').getByRole('tab').all();
    for (const tab of tabs.length ? tabs : [undefined]) {
      await tab?.click();
      await expect.poll(() => findCoveredControls(program), { message: name }).toEqual([]);
    }
  }
});
