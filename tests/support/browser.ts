import { chromium, type Browser } from 'playwright-core';
import { ensureChromium } from '../../tools/programs/chromium.ts';

/** This list takes the place of the one that Playwright would give. */
const disabledFeatures = [
  // Each window would load two pages for its address bar's suggestions, and begin a process for a page to come.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'SpareRendererForSitePerProcess',
  // They would ask the network for something, or change how a page loads.
  'AimEnabled',
  'HttpsUpgrades',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
];

let browser: Promise<Browser> | undefined;

async function launch(): Promise<Browser> {
  const args = [`--disable-features=${disabledFeatures.join()}`];
  return chromium.launch({ executablePath: await ensureChromium(), args });
}

/** The one that shows all windows. It ends with the process that runs the tests. */
export const openBrowser = (): Promise<Browser> => (browser ??= launch());
