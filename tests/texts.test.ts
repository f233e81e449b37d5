import type { JSHandle, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { models, type ModelName } from '#common/models.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { pagesOf, type PageName } from '#ui/core/tables/pages.ts';
import { loaded } from './support/controllers.ts';
import { cutTexts } from './support/cut-texts.ts';
import { patience } from './support/patience.ts';
import { DataFolder, startProgram } from './support/program.ts';

/** It takes half a minute, and many times that beside other work. */
const BUSY = 20 * patience;

const all = Object.keys(models) as ModelName[];
/** Without a simulated controller they have the settings of another one. */
const relatives: Partial<Record<ModelName, [ModelName, edition: string]>> = {
  V7: ['Z9CE', 'White'],
  Solvanta: ['V6', 'Black'],
};
const paths: Partial<Record<PageName, string>> = { overview: 'profileInfo', buttonTest: 'buttonTest' };
/** Open the dialogs about the controller, its firmware, a reset, a slot and a key. */
const dialogs = [
  ...[3, 4, 5].map((place) => `.app-btns > button:nth-child(${place})`),
  '.edit',
  '.mapping .item > .key-icon',
];
const sizes = [
  { width: 1000, height: 700 },
  { width: 1280, height: 800 },
];

/** Nothing moves, letters are as wide as in any theme, and no time goes into drawing. */
const still = `
  *, ::before, ::after { transition: none !important; animation: none !important }
  :root { --common-font-weight: 600 !important }
  body { visibility: hidden }
  svg > * { display: none !important }`;

const press = (window: Page, selector: string): Promise<void> =>
  window.locator(selector).first().dispatchEvent('click');

/** Opens a page, and waits until it has taken the place of the one before. */
const open = (window: Page, path: string): Promise<void> =>
  window.evaluate(async (hash) => {
    if (location.hash === `#${hash}`) return;
    const before = document.querySelector('main > *');
    location.hash = hash;
    while ([null, before].includes(document.querySelector('main > *')))
      await new Promise((resolve) => setTimeout(resolve, 5));
  }, path);

async function choose(window: Page, devices: DeviceRecord[], model: ModelName): Promise<void> {
  await open(window, '/');
  const [relative, edition] = relatives[model] ?? [model];
  const device = devices.find(({ productType }) => productType === relative)!;
  const itself = { deviceId: model, productType: model, AssetsFolder: `${model}/${edition}` };
  await window.evaluate(
    async (payload) => {
      const { ask } = globalThis.window.velkora;
      await ask('StoreDispatchPromiseRequest', { action: 'setDevice', payload });
      await ask('StoreDispatchPromiseRequest', { action: 'setCurrentDeviceId', payload: payload.deviceId });
    },
    edition ? { ...device, ...itself } : device,
  );
}

/** Opens the settings, and gives the entries of their list of languages. */
async function openLanguages(window: Page): Promise<JSHandle<HTMLElement[]>> {
  // The first controller opens by itself.
  await window.waitForURL(/#.\w/);
  for (const button of ['.app-btns button', '.chooser']) await press(window, button);
  await window.locator('.entry').first().waitFor();
  return window.evaluateHandle(() => [...document.querySelectorAll<HTMLElement>('.entry')]);
}

it('shows every text whole, on each page of each model and in each language', { timeout: BUSY }, async () => {
  const simulated = all.filter((model) => !relatives[model]);
  const cut: string[] = [];
  const seen = new Set<string>();

  async function lookThrough(models: Iterable<ModelName>) {
    const program = await startProgram(new DataFolder(), ['--controllers', simulated.join()]);
    const { window } = program;
    const devices = await loaded(program, simulated.length);
    const languages = await openLanguages(window);
    await window.evaluate((style) => {
      const sheet = new CSSStyleSheet();
      sheet.replaceSync(style);
      document.adoptedStyleSheets.push(sheet);
    }, still);

    /** What says the same as something before it looks the same, too. */
    async function look(place: string): Promise<void> {
      const said = await window.evaluate(() =>
        document.querySelector('#app')!.textContent.replace(/[\d.]+/g, ''),
      );
      if (seen.has(said)) return;
      seen.add(said);
      // The panel of a settings page is as wide in both.
      const isPanel = (await window.locator('.panel').count()) > 0;
      for (const size of isPanel ? sizes.slice(0, 1) : sizes) {
        await window.setViewportSize(size);
        const found = await window.evaluate(cutTexts, languages);
        cut.push(...found.map((text) => `${place}, ${size.width} px, ${text}`));
      }
    }

    for (const model of models) {
      await choose(window, devices, model);
      for (const page of pagesOf(model)) {
        await open(window, `/${model}/${paths[page] ?? `profileInfo/${page}`}`);
        await look(`${model} ${page}`);
        for (const more of await window.locator('.panel [role=tab], .panel .advanced').all()) {
          await more.dispatchEvent('click');
          await look(`${model} ${page}`);
        }
      }
    }
    return { window, devices, look };
  }

  // Each window takes the next model that none has looked at.
  const left = all.values();
  const [{ window, devices, look }] = await Promise.all([
    lookThrough(left),
    lookThrough(left),
    lookThrough(left),
  ]);
  await open(window, '/');
  await look('device list');
  await choose(window, devices, 'P6S');
  await open(window, '/P6S/profileInfo');
  for (const button of dialogs) await press(window, button);
  await look('dialogs');
  expect(cut).toEqual([]);

  // The last language is written from right to left.
  const fromIcon = await window.locator('.widget > header').evaluateAll((headers) =>
    headers.map(({ children: [icon, title] }) => {
      const words = document.createRange();
      words.selectNodeContents(title!);
      return Math.round(words.getBoundingClientRect().left - icon!.getBoundingClientRect().right);
    }),
  );
  expect(new Set(fromIcon)).toEqual(new Set([8]));
});
