import type { JSHandle, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { modelFacts, type ModelName } from '#common/models.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { pagesOf, type PageName } from '#ui/core/tables/pages.ts';
import { waitForDevices } from './support/controllers.ts';
import { findCutTexts } from './support/cut-texts.ts';
import { maxWait } from './support/max-wait.ts';
import { DataFolder, startProgram } from './support/program.ts';

/** How long the test may take, in ms. It needs half a minute, but many times that on a busy machine. */
const TEST_TIMEOUT = 20 * maxWait;

const allModels = Object.keys(modelFacts) as ModelName[];
/** Models without a simulated controller. They are shown with the settings of another model. */
const relatives: Partial<Record<ModelName, [ModelName, edition: string]>> = {
  V7: ['Z9CE', 'White'],
  Solvanta: ['V6', 'Black'],
};
const pagePaths: Partial<Record<PageName, string>> = { overview: 'profileInfo', buttonTest: 'buttonTest' };
/** The buttons that open the dialogs about the controller, its firmware, a reset, a slot and a key. */
const dialogButtons = [
  ...[3, 4, 5].map((place) => `.app-btns > button:nth-child(${place})`),
  '.edit',
  '.mapping .item > .key-icon',
];
const windowSizes = [
  { width: 1000, height: 700 },
  { width: 1280, height: 800 },
];

/** Styles for the test: no transitions, letters as wide as in the theme with the widest, and nothing is painted. */
const testStyles = `
  *, ::before, ::after { transition: none !important; animation: none !important }
  :root { --common-font-weight: 600 !important }
  body { visibility: hidden }
  svg > * { display: none !important }`;

const clickFirst = (window: Page, selector: string): Promise<void> =>
  window.locator(selector).first().dispatchEvent('click');

/** Opens a page, and waits until it has replaced the last one. */
const openPage = (window: Page, path: string): Promise<void> =>
  window.evaluate(async (hash) => {
    if (location.hash === `#${hash}`) return;
    const before = document.querySelector('main > *');
    location.hash = hash;
    while ([null, before].includes(document.querySelector('main > *')))
      await new Promise((resolve) => setTimeout(resolve, 5));
  }, path);

/** Makes the page show a model: with its simulated controller, or with a device record that is based on a relative. */
async function selectModel(window: Page, devices: DeviceRecord[], model: ModelName): Promise<void> {
  await openPage(window, '/');
  const [relative, edition] = relatives[model] ?? [model];
  const device = devices.find(({ productType }) => productType === relative)!;
  const ownProperties = { deviceId: model, productType: model, AssetsFolder: `${model}/${edition}` };
  await window.evaluate(
    async (payload) => {
      const { ask } = globalThis.window.velkora;
      await ask('StoreDispatchPromiseRequest', { action: 'setDevice', payload });
      await ask('StoreDispatchPromiseRequest', { action: 'setCurrentDeviceId', payload: payload.deviceId });
    },
    edition ? { ...device, ...ownProperties } : device,
  );
}

/** Opens the settings, and returns the entries of their list of languages. */
async function openLanguages(window: Page): Promise<JSHandle<HTMLElement[]>> {
  // The pages of the first controller open by themselves, which would close the settings again.
  await window.waitForURL(/#.\w/);
  for (const button of ['.app-btns button', '.chooser']) await clickFirst(window, button);
  await window.locator('.entry').first().waitFor();
  return window.evaluateHandle(() => [...document.querySelectorAll<HTMLElement>('.entry')]);
}

it(
  'shows the player every text in full, on each page of each model and in each language',
  { timeout: TEST_TIMEOUT },
  async () => {
    const simulated = allModels.filter((model) => !relatives[model]);
    const cutTexts: string[] = [];
    /** The texts of all pages that were checked, without their numbers. */
    const checkedContents = new Set<string>();

    async function checkModels(models: Iterable<ModelName>) {
      const program = await startProgram(new DataFolder(), ['--controllers', simulated.join()]);
      const { window } = program;
      const devices = await waitForDevices(program, simulated.length);
      const languages = await openLanguages(window);
      await window.evaluate((style) => {
        const sheet = new CSSStyleSheet();
        sheet.replaceSync(style);
        document.adoptedStyleSheets.push(sheet);
      }, testStyles);

      /** Checks what the page shows now, unless another page had the same texts: that looks the same. */
      async function checkPage(place: string): Promise<void> {
        const content = await window.evaluate(() =>
          document.querySelector('#app')!.textContent.replace(/[\d.]+/g, ''),
        );
        if (checkedContents.has(content)) return;
        checkedContents.add(content);
        // The panel of a settings page has the same width in both window sizes.
        const isPanel = (await window.locator('.panel').count()) > 0;
        for (const size of isPanel ? windowSizes.slice(0, 1) : windowSizes) {
          await window.setViewportSize(size);
          const found = await window.evaluate(findCutTexts, languages);
          cutTexts.push(...found.map((text) => `${place}, ${size.width} px, ${text}`));
        }
      }

      for (const model of models) {
        await selectModel(window, devices, model);
        for (const page of pagesOf(model)) {
          await openPage(window, `/${model}/${pagePaths[page] ?? `profileInfo/${page}`}`);
          await checkPage(`${model} ${page}`);
          for (const more of await window.locator('.panel [role=tab], .panel .advanced').all()) {
            await more.dispatchEvent('click');
            await checkPage(`${model} ${page}`);
          }
        }
      }
      return { window, devices, checkPage };
    }

    // Three windows check the models side by side. Each takes the next model from the same iterator.
    const remainingModels = allModels.values();
    const [{ window, devices, checkPage }] = await Promise.all([
      checkModels(remainingModels),
      checkModels(remainingModels),
      checkModels(remainingModels),
    ]);
    await openPage(window, '/');
    await checkPage('device list');
    await selectModel(window, devices, 'P6S');
    await openPage(window, '/P6S/profileInfo');
    for (const button of dialogButtons) await clickFirst(window, button);
    await checkPage('dialogs');
    expect(cutTexts).toEqual([]);

    // The last language is written from right to left. Titles of tiles must still begin 8 px to the right of their icon.
    const iconDistances = await window.locator('.widget > header').evaluateAll((headers) =>
      headers.map(({ children: [icon, title] }) => {
        const titleText = document.createRange();
        titleText.selectNodeContents(title!);
        return Math.round(titleText.getBoundingClientRect().left - icon!.getBoundingClientRect().right);
      }),
    );
    expect(new Set(iconDistances)).toEqual(new Set([8]));
  },
);
